namespace Larkfield;

/// <summary>The messenger. Conversations aren't supported; only friends, whispers and invitations work.</summary>
public partial class TalkDataManager : DataManager
{
    public rk.Talk getTalkInfo() => new();
}
