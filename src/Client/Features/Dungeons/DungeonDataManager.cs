namespace Larkfield;

/// <summary>Dungeons, and those that are open at certain hours.</summary>
public partial class DungeonDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Stage);
}
