using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

/// <summary>Voice chat rooms. Requests return at once; their results arrive later as events (see
/// `VoiceTalkEvent.cs`).</summary>
public static partial class VoiceTalk
{
    public const string VERSION = "1.2.0.4100.2";

    public static class TalkSessionState
    {
        public const int NONE = 0, SOCKET_CONNECTED = 1, SOCKET_DISCONNECTED = 2, RECONNECTING = 3;
    }

    public static class Mode
    {
        public const int VOICE_ACTIVITY = 0, PUSH_TO_TALK = 1, CONTINUOUS = 2;
    }

    public static class Quality
    {
        public const int LOW = 0, MID = 1, HIGH = 2;
    }

    public static class ActionType
    {
        public const int SET_AUTHORITY = 0, REQUEST_GOOGLE_SPEECH_TO_TEXT = 1;
    }

    public sealed class VoiceTalkRoom(string? gameCode, string? roomTag)
    {
        public static class Type
        {
            public const int FREE_ROOM = 0, BROADCAST_ROOM = 1;
        }

        /// <summary>
        /// Makes the serializer create an empty room and then fill it through the setters, so
        /// `RoomType` stays `FREE_ROOM` if the JSON lacks it.
        /// </summary>
        [System.Text.Json.Serialization.JsonConstructor]
        public VoiceTalkRoom() : this(null, null) { }

        public string? GameCode { get; set; } = gameCode;
        public string? RoomTag { get; set; } = roomTag;
        /// <summary>
        /// The constructor doesn't take the type, so a new room is a `FREE_ROOM` (0) until this is
        /// set. `CreateBroadcastRoom` doesn't change it either, but sends the room as it is.
        /// </summary>
        public int RoomType { get; set; }

        /// <summary>
        /// Any type other than 0 prints as BroadcastRoom, so 2 would too.
        /// </summary>
        public override string ToString() => $"[VoiceTalkRoom] GameCode({GameCode}), RoomTag({RoomTag}), "
            + $"RoomType({(RoomType == Type.FREE_ROOM ? "FreeRoom" : "BroadcastRoom")})";
    }

    static readonly Kit voice = new("VoiceTalk", VERSION, Listen);

    // Registers the handler for all voice chat events.
    static void Listen() => voice.Call("setVoiceTalkListener", CallbackManager.AddHandler(Dispatch));

    public static bool SetVoiceTalkProfile(VoiceTalkProfile profile) => voice.Ask<bool>("setVoiceTalkProfile", Utils.ToJson(profile));

    /// <summary>
    /// Without voice chat, this only logs the room, and no joined event follows from this call.
    /// </summary>
    public static void Join(VoiceTalkRoom talkRoom)
    {
        if (voice.IsThere)
            voice.Call("join", Utils.ToJson(talkRoom));
        else
            voice.Debug("Join " + Utils.ToJson(talkRoom));
    }

    public static void Leave() => voice.Call("leave");

    /// <summary>Returns the voice room that the player has joined, or null if there is none. On a platform without
    /// voice chat, returns a room with an empty tag.</summary>
    public static VoiceTalkRoom? GetJoinedVoiceTalkRoom()
        => !voice.IsThere ? new("", "")
            : voice.Ask<string>("getJoinedVoiceTalkRoom") is { } json ? JsonSerializer.Deserialize<VoiceTalkRoom>(json) : null;

    public static List<VoiceTalkProfile>? GetJoinedVoiceTalkProfileList() => Profiles("getJoinedVoiceTalkProfileList");

    public static void SetSpeak(bool isOn) => voice.Call("setSpeak", isOn);
    public static void SetListen(bool isOn) => voice.Call("setListen", isOn);

    /// <summary>Mutes a player on this device only.</summary>
    public static void SetLocalMute(VoiceTalkProfile profile, bool on) => voice.Call("setLocalMute", Utils.ToJson(profile), on);
    public static List<VoiceTalkProfile>? GetLocalMutedList() => Profiles("getLocalMutedList");

    public static void CreateBroadcastRoom(VoiceTalkRoom talkRoom) => voice.Call("createBroadcastRoom", Utils.ToJson(talkRoom));
    public static void JoinBroadcastRoom(VoiceTalkRoom talkRoom) => voice.Call("joinBroadcastRoom", Utils.ToJson(talkRoom));
    public static void setUserAuthority(VoiceTalkProfile profile, int userType)
        => voice.Call("setUserAuthority", Utils.ToJson(profile), userType);

    /// <summary>
    /// The SDK returns an array in which each element is a separate JSON text for one player. The
    /// result is an empty list without voice chat, but null if the SDK answers null, so callers
    /// must handle both.
    /// </summary>
    static List<VoiceTalkProfile>? Profiles(string operation)
        => !voice.IsThere ? []
            : voice.Ask<string[]>(operation)?.Select(json => JsonSerializer.Deserialize<VoiceTalkProfile>(json)!).ToList();
}
