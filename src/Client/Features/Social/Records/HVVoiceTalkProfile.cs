using HalvernS;
using Larkfield;
using Session = Larkfield.Session;

namespace rk;

/// <summary>A row of the voice panel: a player in the room.</summary>
public class HVVoiceTalkProfile
{
    public VoiceTalkProfile? VoiceTalkProfile { get; set; }
    public bool IS_OTHER_USER { get; set; }
    public VoiceTalkType TALK_TYPE { get; set; }

    string? Seq => VoiceTalkProfile?.NickName;

    /// <summary>The name of this player in the voice room, or a placeholder if the player isn't in the party or
    /// guild.</summary>
    public string? USER_NAME => Find() ?? L.T("알 수 없는 사용자");

    string? Find()
    {
        var own = Session.vsession?.userInfo?.USER_NAME;
        switch (TALK_TYPE)
        {
            case VoiceTalkType.Guild:
                var members = MainDataManager.getGuildDataManager()?.getMemberList();
                return !IS_OTHER_USER ? own : members?.Find(member => $"{member.USER_INFO?.USER_SEQ}" == Seq)?.USER_INFO?.USER_NAME;
            case VoiceTalkType.Party or VoiceTalkType.Mode when MainDataManager.partyMgr?.getPartyMemberList() is { } party:
                return !IS_OTHER_USER ? own : party.Find(member => $"{member.Seq}" == Seq)?.USER_INFO?.USER_NAME;
            default:
                return null;
        }
    }

    /// <summary>For the player: whether the microphone is on. For other members: whether they aren't muted.</summary>
    public bool TALK_STATE => VoiceTalkProfile != null && MainDataManager.getVoiceTalkDataManager() is { } voices
        && (IS_OTHER_USER ? !voices.isLocalMutedVoiceTalkProfile(Seq) : voices.getUserSpeakVoiceTalk());
}
