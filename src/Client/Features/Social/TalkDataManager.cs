namespace Larkfield;

/// <summary>The messenger. It has no conversations: what works of it are friends, whispers and invitations.</summary>
public partial class TalkDataManager : DataManager
{
    public rk.Talk getTalkInfo() => new();
}
