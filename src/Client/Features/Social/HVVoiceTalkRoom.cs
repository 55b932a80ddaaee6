namespace Larkfield;

public enum VoiceTalkType { None, Party, Mode, Guild }

/// <summary>A voice room, identified by its kind and tag. `isRequest` only affects the log.</summary>
public struct HVVoiceTalkRoom(bool isRequest)
{
    public VoiceTalkType talkType;
    public string roomTag = "";
    public readonly bool isRequest = isRequest;

    /// <summary>Whether to tell the player, after joining, how much data voice chat uses.</summary>
    public bool isShowPopup;

    public void Set(VoiceTalkType type, string tag, bool isShowPopup)
    {
        (talkType, roomTag, this.isShowPopup) = (type, tag, isShowPopup);
        Log.Info($"[HVVoiceTalkRoom] {isRequest} SET {type} {tag} {isShowPopup}");
    }

    public void Set(HVVoiceTalkRoom hvTalkRoom) => Set(hvTalkRoom.talkType, hvTalkRoom.roomTag, false);

    public readonly bool IsShowPopup() => isShowPopup;

    public void Clear()
    {
        (talkType, roomTag, isShowPopup) = (VoiceTalkType.None, "", false);
        Log.Info($"[HVVoiceTalkRoom] {isRequest} CLEAR");
    }

    internal readonly bool IsSameAs(HVVoiceTalkRoom other) => talkType == other.talkType && roomTag == other.roomTag;

    public override readonly string ToString() => $"{talkType} {roomTag} {isShowPopup}";
}
