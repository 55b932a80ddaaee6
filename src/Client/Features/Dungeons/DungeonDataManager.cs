namespace Larkfield;

/// Dungeons, and those that are open at certain hours.
public partial class DungeonDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Stage);
}
