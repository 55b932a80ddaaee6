namespace Larkfield;

/// The messenger. It has no conversations: what works of it are friends, whispers and invitations.
public partial class TalkDataManager : DataManager
{
    public rk.Talk getTalkInfo() => new();
}
