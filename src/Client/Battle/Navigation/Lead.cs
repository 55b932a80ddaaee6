namespace Larkfield;

/// <summary>Why the hero is led: the player wants it, an option sends him off when he enters a dungeon, or the next quest
/// leads him on after a reward.</summary>
enum Wish { Player, Entry, Reward }

/// <summary>By whose wish the hero is led, and since when. This decides whether a tap, a step or a stroke of the player
/// ends the lead.</summary>
static class Lead
{
    const double Never = double.NegativeInfinity;

    // When the player last sent the hero off by a tap, and when the hero last went on without one, in seconds of real
    // time.
    static double askedAt = Never, wentOnAt = Never;

    /// <summary>By whose wish the hero is led. `Wish.Player` also while he isn't.</summary>
    internal static Wish By { get; set; }

    /// <summary>Called when the player sends the hero off by a tap, or agrees by one that he goes on.</summary>
    internal static void Ask() => (By, askedAt, wentOnAt) = (Wish.Player, Clock.RealTime, Never);

    /// <summary>Called when the hero is sent off without a tap.</summary>
    internal static void Begin(Wish by) => (By, askedAt) = (by, Never);

    /// <summary>Called when the selected quest goes on without a tap, whoever has begun the lead.</summary>
    internal static void GoOn() => wentOnAt = Clock.RealTime;

    [ResetAt(Moment.Title)]
    internal static void End() => (By, askedAt, wentOnAt) = (Wish.Player, Never, Never);

    /// <summary>Whether the player has asked for the lead in the last `seconds`.</summary>
    internal static bool WasAskedWithin(double seconds) => Clock.RealTime - askedAt < seconds;

    /// <summary>Whether the hero has gone on by himself so recently that the player may not have seen it. A tap is then
    /// meant to send him on.</summary>
    internal static bool IsUnnoticed => Clock.RealTime - wentOnAt < ToNotice;
    const double ToNotice = 4;

    /// <summary>Whether steering for so many seconds ends the lead. Shorter steering only interrupts it, unless the hero
    /// goes on after a reward. The limit is lower in a fight, because the lead would take him straight back into
    /// it.</summary>
    internal static bool EndsBySteering(double seconds, bool isInFight)
        => By == Wish.Reward || seconds > (isInFight ? LimitInFight : Limit);
    const double Limit = 2, LimitInFight = 0.7;
}
