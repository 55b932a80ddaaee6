namespace Larkfield;

/// Raids.
public partial class RaidDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Raid);
}
