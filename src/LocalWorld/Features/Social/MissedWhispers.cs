namespace Larkfield.LocalWorld;

/// <summary>Whispers that may not have reached the player's client yet. After a lost connection it gets them when it
/// reconnects. If the player starts it anew instead, they are sent again.</summary>
[Saved("missed_whispers", UntilRestart = true)]
sealed class MissedWhispers : PlayerState
{
    /// <summary>A whisper, and how many bytes had been sent to the client before it.</summary>
    public readonly record struct Whisper(Push Line, long Position);

    public List<Whisper> Underway { get; } = [];
    public List<Push> Missed { get; } = [];

    /// <summary>Keeps a whisper that is about to be sent, until the client has acknowledged it.</summary>
    internal static void Keep(Player player, Push line)
    {
        if (player.Tx.World.Api.TrafficOf(player.UserSeq) is not { } traffic)
            return;   // a doll
        var own = player.Get<MissedWhispers>();
        own.Underway.RemoveAll(whisper => whisper.Position < traffic.Acknowledged);
        own.Underway.Add(new(line, traffic.Sent));
    }

    // The player's old client is still known here, also if he signs in with another one.
    [OnDeed]
    static void Check(Player player, SignedOut deed)
    {
        if (player.Read<MissedWhispers>().Underway.Count == 0)
            return;
        var own = player.Get<MissedWhispers>();
        var acknowledged = player.Tx.World.Api.TrafficOf(player.UserSeq)?.Acknowledged ?? 0;
        own.Missed.AddRange(own.Underway.FindAll(whisper => whisper.Position >= acknowledged).ConvertAll(whisper => whisper.Line));
        own.Underway.Clear();
    }

    /// <summary>Sends the whispers again that the player's last client hasn't got. Called when the new one enters the world,
    /// because it may lose what comes earlier.</summary>
    internal static void SendAgain(Player player)
    {
        if (player.Read<MissedWhispers>().Missed.Count == 0)
            return;
        var missed = player.Get<MissedWhispers>().Missed;
        foreach (var line in missed)
        {
            Keep(player, line);
            player.Push(line);
        }
        missed.Clear();
    }
}
