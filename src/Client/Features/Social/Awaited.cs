namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: ItemProvPopup_E, ItemProvPopup_C

public enum VoiceTalkType { None, Party, Mode, Guild }

public partial class VoiceTalkDataManager
{
    public void LeaveTalkRoom() { }
    public void LeaveTalkRoom(VoiceTalkType type) { }
    public void JoinVoiceTalkRoom_WithRoomtag(VoiceTalkType type) { }
    public void JoinVoiceTalkRoom(VoiceTalkType type, string tag, bool isAuto, bool asks) { }
    public rk.HVVoiceTalkProfile? getVoiceTalkProfile(string nickname) => null;
    public bool isPartyUserJoinedVoicetalk(string nickname) => false;
    public bool isLocalMutedVoiceTalkProfile(rk.HVVoiceTalkProfile profile) => false;
    public void LeaveAfterSoftClosing() { }
    public void CheckLeavedVoiceTalkRoom() { }
    public void SetProfile() { }
}

public static class HVVoiceTalkRoom
{
    public static void Clear() { }
}
