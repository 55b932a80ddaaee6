using rk;

namespace Larkfield.LocalWorld;

/// <summary>The progress that a deed adds to goals. The SUMMARY_KEY of a goal consists of a letter for its period, "_"
/// and one of these keys:
/// - HUNT: monsters killed and herbs gathered. With a suffix, such as HUNT_CAPLING, only those of one group of the
///   table CATEGORY;
/// - PLAY_FULL_PARTY_MILL_CELLAR: victories in that stage with a full party;
/// - FORGE, SELL, GIFT, FALL, ATTEND, QUEST, GUILD_ATTEND, GUILD_GIFT: how often the player has done this;
/// - PAY_GLD, GAIN_GLD and so on: the amount of a currency spent or gained;
/// - LEVEL: the highest level of any hero;
/// - CLEAR_DAILY, CLEAR_1002: rewards claimed in a category, for its summary goal. If `IsBest` is set, `Amount`
///   replaces a lower value instead of being added.</summary>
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

    /// <summary>Returns the key of what a goal counts: its SUMMARY_KEY without the period.</summary>
    public static string KeyOf(Achievement row) => row.SUMMARY_KEY is { } key ? key[(key.IndexOf('_') + 1)..] : "";
}
