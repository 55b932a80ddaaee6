namespace Larkfield.LocalWorld;

/// Something to pay or to grant. `Type` is a resource ("GLD"), "ITEM", "HERO_EXP", or what a feature `[Grants]`.
/// `Idx` says which one, where the type has several: the item.
public readonly record struct Goods(string Type, long Amount, int Idx = 0)
{
    public const string ItemType = "ITEM", ExpType = "HERO_EXP";

    public static Goods Item(int itemIdx, long count = 1) => new(ItemType, count, itemIdx);

    /// For the main hero.
    public static Goods Exp(long amount) => new(ExpType, amount);

    /// From the three columns that tables and mails have: the value is the amount, or else says which one is meant.
    public static Goods From(string type, int value, int count)
        => type is ItemType or "NPC_EXP" or "TITLE" ? new(type, Math.Max(1, count), value) : new(type, value);

    /// What a row of REWARD gives to a hero of this level.
    public static Goods From(rk.Reward row, int level, int monsterCount = 0) => From(row.REWARD_TYPE!,
        string.IsNullOrEmpty(row.REWARD_CALC)
            ? row.REWARD_VALUE
            : Formulas.Value(row.REWARD_CALC, ("LV", level), ("MOB_CNT", monsterCount)),
        row.REWARD_CNT);

    /// As the client's reward lists show it.
    public rk.Reward ToReward() => Idx != 0
        ? new() { REWARD_TYPE = Type, REWARD_VALUE = Idx, REWARD_CNT = int.CreateSaturating(Amount) }
        : new() { REWARD_TYPE = Type, REWARD_VALUE = int.CreateSaturating(Amount) };
}

/// Why something is granted. The client knows the kinds "FIELD", "PARTY" and "QUEST_REWARD_RECEIVE" (key: the quest).
public sealed record Origin(string Kind, long Key = 0)
{
    /// The id of the unit in the field over which experience is shown.
    public string? Corpse { get; init; }
}

/// What becomes of goods for which the bag or a resource's cap has no room.
public enum WhenFull
{
    /// The call is refused: for what the player asked for, and can ask for again.
    Refuse,

    /// The rest is lost: for money and experience beyond their caps.
    Drop,

    /// The rest comes by mail.
    Mail,

    /// The limit doesn't hold.
    Exceed,
}
