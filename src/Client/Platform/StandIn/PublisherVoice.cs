using System.Text.Json;
using System.Text.Json.Nodes;
using HalvernS;

namespace Larkfield;

/// <summary>Simulates voice rooms, without recording or sending any sound.</summary>
sealed class PublisherVoice
{
    const string Pushes = "VOICE_ROOM";

    public readonly string VERSION = "1.2.0.4100";

    readonly HashSet<string> muted = [];
    VoiceTalk.VoiceTalkRoom? room;
    List<VoiceTalkProfile> members = [];
    string? ownName;
    int listener;
    bool speaks, listens = true, isJoining, isLost;

    static bool IsOnline => MainDataManager.GetSocketManager()?.isConnected() == true;

    public void hvg_voicetalk_setVoiceTalkListener(int handler) => listener = handler;

    public bool hvg_voicetalk_setVoiceTalkProfile(string json)
    {
        ownName = JsonSerializer.Deserialize<VoiceTalkProfile>(json)?.NickName;
        return ownName != null;
    }

    public void hvg_voicetalk_join(string json)
    {
        var wanted = JsonSerializer.Deserialize<VoiceTalk.VoiceTalkRoom>(json)!;
        if ((int?)Answers.Take(nameof(hvg_voicetalk_join))?["code"] is { } code and not 0)
            Tell("onJoined", new Reply(code, "Scripted"));
        else if (!IsOnline)
            Tell("onJoined", new Reply(Result.NETWORK_UNAVAILABLE, "There is no connection"));
        else
        {
            (isJoining, isLost) = (true, false);
            RC.voiceroom.join(Session.vsession!, wanted.RoomTag, speaks, (reply, error) => Enter(wanted, reply.seats, error));
        }
    }

    void Enter(VoiceTalk.VoiceTalkRoom wanted, rk.VoiceSeat[]? seats, APIError? error)
    {
        isJoining = false;
        if (error != null)
        {
            Tell("onJoined", new Reply(Result.SERVICE, error.ErrorMsg ?? ""));
            return;
        }
        room = wanted;
        members = Read(seats);
        Tell("onJoined");
        if (isLost)   // The server removed the player from the room before its reply to the join request arrived.
            Forget();
    }

    public void hvg_voicetalk_leave()
    {
        if (room != null && IsOnline)
            RC.voiceroom.leave(Session.vsession!, (_, _) => Forget());
        else
            Forget();   // Nothing to report to the server: the player is in no room, or there is no connection.
    }

    void Forget()
    {
        room = null;
        members = [];
        Tell("onLeaved");
    }

    /// <summary>Handles the server's message about the player's voice room. A message without a room name means that
    /// the player has left the room.</summary>
    public void Hear(vw.SessionMessage push)
    {
        if (push.Type != Pushes)
            return;
        if (string.IsNullOrEmpty(push.Msg))
        {
            isLost = isJoining;
            if (room != null)
                Forget();
            return;
        }
        if (push.Msg != room?.RoomTag)
            return;
        var before = members;
        members = Read(VLJson.ToObject<rk.VoiceSeat[]>(push.StringValue ?? "[]"));
        foreach (var gone in before.Where(old => !members.Exists(member => member.NickName == old.NickName)))
            Tell("onReceivedLeaved", gone);
        foreach (var member in members)
        {
            if (before.Find(old => old.NickName == member.NickName) is not { } known)
                Tell("onReceivedJoined", member);
            else if (known.Speak != member.Speak || known.TalkState != member.TalkState)
                Tell(member.NickName == ownName ? "onChangedMyProfile" : "onChangedProfile", member);
        }
    }

    static List<VoiceTalkProfile> Read(rk.VoiceSeat[]? seats)
    {
        var talking = (string?)Answers.Take("talking")?["NickName"];
        return [.. (seats ?? []).Select(seat => new VoiceTalkProfile($"{seat.USER_SEQ}", null, seat.SPEAK)
        {
            TalkState = $"{seat.USER_SEQ}" == talking ? VoiceTalkProfile.VoiceTalkState.TALKING : VoiceTalkProfile.VoiceTalkState.PASSIVE,
            UserType = seat.MAY_SPEAK ? VoiceTalkProfile.Type.SPEAKER : VoiceTalkProfile.Type.MEMBER,
        })];
    }

    public string hvg_voicetalk_getJoinedVoiceTalkRoom() => Json(room ?? new("", ""));
    public string[] hvg_voicetalk_getJoinedVoiceTalkProfileList() => [.. members.Select(Json)];

    public void hvg_voicetalk_setSpeak(bool isOn)
    {
        speaks = isOn;
        if (room != null && IsOnline)
            RC.voiceroom.set_speak(Session.vsession!, isOn, (_, _) => { });
    }

    public void hvg_voicetalk_setListen(bool isOn) => listens = isOn;

    public void hvg_voicetalk_setLocalMute(string json, bool on)
    {
        var name = JsonSerializer.Deserialize<VoiceTalkProfile>(json)?.NickName ?? "";
        if (on)
            muted.Add(name);
        else
            muted.Remove(name);
    }

    public string[] hvg_voicetalk_getLocalMutedList() => [.. muted.Select(name => Json(new VoiceTalkProfile(name, null)))];

    // --- Broadcast rooms, which aren't supported

    static readonly Reply none = new(Result.NOT_SUPPORTED, "There are no broadcasts");

    public void hvg_voicetalk_createBroadcastRoom(string json) => Tell("onJoined", none);
    public void hvg_voicetalk_joinBroadcastRoom(string json) => Tell("onJoined", none);
    public void hvg_voicetalk_setUserAuthority(string json, int userType) => Tell("onActionResult", none,
        ("ActionType", VoiceTalk.ActionType.SET_AUTHORITY));

    void Tell(string what, VoiceTalkProfile about)
        => Tell(what, Reply.Done, ("VoiceTalkProfile", JsonNode.Parse(Json(about))));

    void Tell(string what, Reply? outcome = null, params ReadOnlySpan<(string, JsonNode?)> also)
        => PublisherSdk.Send(listener, (outcome ?? Reply.Done) with { Members = Reply.With([("ResponseType", what), .. also]).Members });

    static string Json(object value) => HalvernS.Internal.Utils.ToJson(value)!;
}
