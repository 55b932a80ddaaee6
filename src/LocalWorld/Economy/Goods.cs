namespace Larkfield.LocalWorld;

/// <summary>Something to pay or to grant. `Type` is a resource ("GLD"), "ITEM", "HERO_EXP", or a type that a feature
/// `[Grants]`. `Idx` says which item, title or the like; 0 for types that have only one.</summary>
public readonly record struct Goods(string Type, long Amount, int Idx = 0)
{
    public const string ItemType = "ITEM", ExpType = "HERO_EXP";

    public static Goods Item(int itemIdx, long count = 1) => new(ItemType, count, itemIdx);

    /// <summary>Experience for the main hero, or for the hero whom the `Origin` names.</summary>
    public static Goods Exp(long amount) => new(ExpType, amount);

    /// <summary>Reads the three columns that tables and mails have. `value` is the amount or, for items, titles and the
    /// experience of NPCs, says which one; then `count` is the amount.</summary>
    public static Goods From(string type, int value, int count)
        => type is ItemType or "NPC_EXP" or "TITLE" ? new(type, Math.Max(1, count), value) : new(type, value);

    /// <summary>Returns what a row of REWARD gives to a hero of this level.</summary>
    public static Goods From(rk.Reward row, int level) => From(row.REWARD_TYPE!,
        string.IsNullOrEmpty(row.REWARD_CALC)
            ? row.REWARD_VALUE
            : Formulas.Value(row.REWARD_CALC, ("LV", level)),
        row.REWARD_CNT);

    /// <summary>Returns the record that the client's reward lists show.</summary>
    public rk.Reward ToReward() => Idx != 0
        ? new() { REWARD_TYPE = Type, REWARD_VALUE = Idx, REWARD_CNT = int.CreateSaturating(Amount) }
        : new() { REWARD_TYPE = Type, REWARD_VALUE = int.CreateSaturating(Amount) };
}

/// <summary>Why something is granted. The client knows the kinds "FIELD", "PARTY" and "QUEST_REWARD_RECEIVE" (key: the
/// quest).</summary>
public sealed record Origin(string Kind, long Key = 0)
{
    /// <summary>The id of the unit in the field over which experience is shown.</summary>
    public string? Corpse { get; init; }

    /// <summary>The hero who has earned it, if that may not be the main one any more.</summary>
    public long HeroSeq { get; init; }
}

/// <summary>What becomes of goods for which the bag or a resource's cap has no room.</summary>
public enum WhenFull
{
    /// <summary>The call is refused: for what the player asked for, and can ask for again.</summary>
    Refuse,

    /// <summary>The rest is lost: for money and experience beyond their caps.</summary>
    Drop,

    /// <summary>The rest comes by mail.</summary>
    Mail,

    /// <summary>The bag or the resource goes over its limit.</summary>
    Exceed,
}
