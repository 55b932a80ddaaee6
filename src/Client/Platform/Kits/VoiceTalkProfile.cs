using System.Text.Json.Serialization;

namespace HalvernS;

/// <summary>A player in a voice chat room. The game stores the player's USER_SEQ in `NickName`.</summary>
public sealed class VoiceTalkProfile(string? nickname, string? playerID, bool speak = true, bool listen = true,
    int talkState = VoiceTalkProfile.VoiceTalkState.PASSIVE)
{
    public static class VoiceTalkState
    {
        public const int PASSIVE = 0, TALKING = 1;
    }

    public static class Type
    {
        public const int MEMBER = 0, SPEAKER = 1, ADMIN = 2;
    }

    [JsonConstructor]
    public VoiceTalkProfile() : this(null, null) { }

    public string? NickName { get; set; } = nickname;
    public string? PlayerID { get; set; } = playerID;

    /// <summary>Whether the player's microphone is on. `Listen`: whether the player hears the room.</summary>
    public bool Speak { get; set; } = speak;
    public bool Listen { get; set; } = listen;
    public int TalkState { get; set; } = talkState;
    public int UserType { get; set; } = Type.MEMBER;

    public override string ToString()
    {
        var state = TalkState == VoiceTalkState.PASSIVE ? "PASSIVE" : "TALKING";
        var type = UserType switch { Type.SPEAKER => "Speaker", Type.ADMIN => "Admin", _ => "Member" };
        return $"[VoiceTalkProfile] NickName({NickName}), PlayerId({PlayerID}), Speak({Speak}), Listen({Listen}), "
            + $"TalkState({state}), UserType({type})\n";
    }
}
