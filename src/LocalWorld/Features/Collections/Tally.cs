using rk;

namespace Larkfield.LocalWorld;

/// <summary>The progress that a deed adds to goals. `Key` is a goal's SUMMARY_KEY without the prefix for its period. If
/// `IsBest` is set, `Amount` replaces a lower value instead of being added.</summary>
readonly record struct Tally(string Key, long Amount, bool IsBest = false)
{
    public static IEnumerable<Tally> Of(Tables tables, Deed deed) => deed switch
    {
        Killed killed => Hunted(tables, killed.MobIdx),
        Gathered gathered => Hunted(tables, gathered.MobIdx),
        Forged { Succeeded: true } => [new("FORGE", 1)],
        Sold sold => [new("SELL", sold.Count)],
        GaveGifts => [new("GIFT", 1)],
        Died => [new("FALL", 1)],
        QuestFinished => [new("QUEST", 1)],
        Attended => [new("ATTEND", 1)],
        WonInFullParty won => [new("PLAY_FULL_PARTY_" + won.StageId, 1)],
        AttendedGuild => [new("GUILD_ATTEND", 1)],
        DonatedToGuild gift => [new("GUILD_GIFT", gift.Amount)],
        LevelReached reached => [new("LEVEL", reached.Level, IsBest: true)],
        Paid { Goods: { Idx: 0 } paid } => [new("PAY_" + paid.Type, paid.Amount)],
        Gained { Goods: { Idx: 0 } got, Origin.Kind: not "START" } => [new("GAIN_" + got.Type, got.Amount)],
        _ => [],
    };

    static IEnumerable<Tally> Hunted(Tables tables, int mobIdx)
        => tables.Where((Category row) => (row.CATEGORY_TYPE, row.CATEGORY_IDX), ("COLLECTION", mobIdx))
            .Select(group => new Tally("HUNT_" + group.TARGET_TYPE, 1)).Prepend(new("HUNT", 1));

    /// <summary>Returns what a goal counts: its SUMMARY_KEY without the prefix for the period, such as "D_".</summary>
    public static string KeyOf(Achievement row) => row.SUMMARY_KEY is { } key ? key[(key.IndexOf('_') + 1)..] : "";
}
