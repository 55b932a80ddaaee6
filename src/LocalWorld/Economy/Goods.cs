namespace Larkfield.LocalWorld;

/// <summary>Something that a player pays or receives. `Type` is a resource such as "GLD", "ITEM", "HERO_EXP", or a type
/// that a feature handles with `[Grants]`. `Idx` identifies the item, title and so on; it is 0 for types without
/// variants.</summary>
public readonly record struct Goods(string Type, long Amount, int Idx = 0)
{
    public const string ItemType = "ITEM", ExpType = "HERO_EXP";

    public static Goods Item(int itemIdx, long count = 1) => new(ItemType, count, itemIdx);

    /// <summary>Experience for the main hero, unless the `Origin` specifies another hero.</summary>
    public static Goods Exp(long amount) => new(ExpType, amount);

    /// <summary>Creates goods from the three columns used in tables and mails. For items, titles and the experience of
    /// NPCs, `value` is the index and `count` the amount. For all other types, `value` is the amount.</summary>
    public static Goods From(string type, int value, int count)
        => type is ItemType or "NPC_EXP" or "TITLE" ? new(type, Math.Max(1, count), value) : new(type, value);

    /// <summary>Creates goods from a row of the table REWARD. The amount may depend on the hero's level.</summary>
    public static Goods From(rk.Reward row, int level) => From(row.REWARD_TYPE!,
        string.IsNullOrEmpty(row.REWARD_CALC)
            ? row.REWARD_VALUE
            : Formulas.Value(row.REWARD_CALC, ("LV", level)),
        row.REWARD_CNT);

    /// <summary>Converts the goods to the record that the client shows in reward lists.</summary>
    public rk.Reward ToReward() => Idx != 0
        ? new() { REWARD_TYPE = Type, REWARD_VALUE = Idx, REWARD_CNT = int.CreateSaturating(Amount) }
        : new() { REWARD_TYPE = Type, REWARD_VALUE = int.CreateSaturating(Amount) };
}

/// <summary>Why a player gets something, such as the kind "QUEST_REWARD_RECEIVE" with the quest's QUEST_IDX as `Key`.
/// The client knows the kinds "QUEST_REWARD_RECEIVE", "FIELD" and "PARTY", so don't rename them.</summary>
public sealed record Origin(string Kind, long Key = 0)
{
    /// <summary>The id of the unit above which the client shows the gained experience.</summary>
    public string? Corpse { get; init; }

    /// <summary>The hero who has earned the goods. Set this if the player may have switched to another hero
    /// since.</summary>
    public long HeroSeq { get; init; }
}

/// <summary>What to do with goods that don't fit into the bag or exceed a resource's maximum.</summary>
public enum WhenFull
{
    /// <summary>Refuses the whole call if there is no room for the goods. Meant for goods that the player can collect
    /// again later.</summary>
    Refuse,

    /// <summary>Grants what fits and discards the rest. For money and experience above the maximum.</summary>
    Drop,

    /// <summary>Sends the goods that don't fit into the bag by mail.</summary>
    Mail,

    /// <summary>Grants everything, even if the bag has no room or a resource exceeds its maximum.</summary>
    Exceed,
}
