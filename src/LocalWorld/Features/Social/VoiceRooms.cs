using System.Text.Json;
using RC;

namespace Larkfield.LocalWorld;

/// <summary>Asked to find out whether a player can join the voice room `Tag`. The feature that owns the room sets
/// `IsOpen` for its members.</summary>
public sealed record VoiceRoomAsked(string Tag) : Question
{
    public bool IsOpen { get; set; }

    /// <summary>Whether the player can speak in the voice room. Otherwise he can only listen.</summary>
    public bool MaySpeak { get; set; } = true;
}

/// <summary>A player's membership of a voice chat room. `Seq` is the player's `UserSeq`.</summary>
[Saved("voice_seats", UntilRestart = true)]
[Index(nameof(Tag))]
public sealed class VoiceSeat : Entity
{
    public string Tag { get; set; } = "";

    /// <summary>Whether the player's microphone is on.</summary>
    public bool Speaks { get; set; }
    public bool MaySpeak { get; set; }
}

/// <summary>Server calls for voice rooms. The server only tracks who is in a room and who can speak. It doesn't
/// transmit any sound.</summary>
static class VoiceRooms
{
    [Handler]
    static voiceroom.join_res Join(Call call, [Longest(64)] string tag, bool speaks)
    {
        var player = call.Player;
        var asked = player.Ask(new VoiceRoomAsked(tag));
        if (!asked.IsOpen)
            throw new CallError(ERR_CODE_PARTY_NO_MEMBER);
        Leave(player);
        call.Add(new VoiceSeat { Seq = player.UserSeq, Tag = tag, Speaks = speaks && asked.MaySpeak, MaySpeak = asked.MaySpeak });
        TellOthers(call, tag, player.UserSeq);
        return new() { _0 = Records(call, tag) };
    }

    [Handler]
    static voiceroom.leave_res Leave(Call call) => new() { _0 = Leave(call.Player) };

    [Handler]
    static voiceroom.set_speak_res Switch(Call call, bool speaks)
    {
        if (call.Find<VoiceSeat>(call.UserSeq) is not { MaySpeak: true } seat)
            return default;
        seat.Speaks = speaks;
        TellOthers(call, seat.Tag, 0);
        return new() { _0 = true };
    }

    static bool Leave(Player player)
    {
        if (player.Tx.Find<VoiceSeat>(player.UserSeq) is not { } seat)
            return false;
        player.Tx.Remove(seat);
        TellOthers(player.Tx, seat.Tag, player.UserSeq);
        return true;
    }

    static rk.VoiceSeat[] Records(Transaction tx, string tag) => [.. tx.All<VoiceSeat>().Where(seat => seat.Tag == tag).ToList()
        .Select(seat => new rk.VoiceSeat { USER_SEQ = seat.Seq, SPEAK = seat.Speaks, MAY_SPEAK = seat.MaySpeak })];

    static void TellOthers(Transaction tx, string tag, long except)
    {
        var seats = Records(tx, tag);
        var push = new Push("VOICE_ROOM", tag) { StringValue = JsonSerializer.Serialize(seats, Json.Wire) };
        foreach (var seat in seats)
            if (seat.USER_SEQ != except)
                tx.GetPlayer(seat.USER_SEQ).Push(push);
    }

    // Removes a player from a voice room that is closed to him, because he has left its party, guild or match.
    [OnDeed]
    static void Close(Player player, LeftParty deed) => LeaveWhenClosed(player);

    [OnDeed]
    static void Close(Player player, LeftGuild deed) => LeaveWhenClosed(player);

    [OnDeed]
    static void Close(Player player, MatchLeft deed) => LeaveWhenClosed(player);

    static void LeaveWhenClosed(Player player)
    {
        if (player.Tx.Find<VoiceSeat>(player.UserSeq) is not { } seat || player.Ask(new VoiceRoomAsked(seat.Tag)).IsOpen)
            return;
        Leave(player);
        player.Push(new("VOICE_ROOM", ""));
    }

    [OnDeed]
    static void Close(Player player, SignedOut deed) => Leave(player);

    // Lets the players of a match join the voice room of their team. The room's name is the match number directly
    // followed by the team number.
    [Answers]
    static void Open(Player player, VoiceRoomAsked asked) => asked.IsOpen |= player.Match() is { } match
        && asked.Tag == $"{match.Channel}{match.Teams.FindIndex(team => team.Contains(player.UserSeq))}";
}
