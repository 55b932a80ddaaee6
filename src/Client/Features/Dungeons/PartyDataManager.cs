namespace Larkfield;

/// The player's party, and that of the mode that is played.
public partial class PartyDataManager : DataManager
{
    public rk.PartyInfo? CURRENT_PARTY { get; set; }

    public override Type getDataType() => typeof(rk.PartyInfo);

    public void GetMemberPosition(Action<List<rk.UserPos>> cb)
        => RC.party.get_member_pos(Server, OnReply<RC.party.get_member_pos_res>(reply => cb([.. reply.posList ?? []])));

    /// The tutorial is played alone, whatever party there is.
    public bool InParty(bool includeMode)
        => MainDataManager.areaNpcMgr?.IsTutoStage() != true
            && (includeMode ? CURRENT_PARTY?.MEMBERS?.Length > 0 : CURRENT_PARTY != null);
}
