namespace Larkfield;

/// <summary>Manages dungeons, including those that open only at certain hours.</summary>
public partial class DungeonDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Stage);
}
