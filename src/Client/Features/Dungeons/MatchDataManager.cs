namespace Larkfield;

/// Waiting for others to play a mode with, and what comes of it.
public partial class MatchDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Mode);
}
