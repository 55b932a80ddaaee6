namespace Larkfield;

/// <summary>The manager for conversations in the messenger. They aren't supported, so it has no data.</summary>
public class TalkDataManager : DataManager
{
    public rk.Talk getTalkInfo() => new();
}
