namespace Larkfield.LocalWorld;

/// <summary>Whispers that were written while the player had lost the connection. His client gets them when it reconnects. If
/// he starts it anew instead, they are sent again.</summary>
[Saved("missed_whispers", UntilRestart = true)]
sealed class MissedWhispers : PlayerState
{
    public List<Push> Lines { get; } = [];

    /// <summary>Keeps a whisper if the player is away.</summary>
    internal static void Keep(Player player, Push line)
    {
        if (!player.IsPresent)
            player.Get<MissedWhispers>().Lines.Add(line);
    }

    [OnDeed]
    static void Forget(Player player, PresenceChanged deed)
    {
        if (!deed.IsAway)
            player.Get<MissedWhispers>().Lines.Clear();
    }

    // Waits until the player enters a field, because a client that was just started may lose what comes earlier.
    [OnDeed]
    static void SendAgain(Player player, Admitted deed)
    {
        if (!player.IsPresent || player.Read<MissedWhispers>().Lines.Count == 0)
            return;
        var missed = player.Get<MissedWhispers>();
        missed.Lines.ForEach(line => player.Push(line));
        missed.Lines.Clear();
    }
}
