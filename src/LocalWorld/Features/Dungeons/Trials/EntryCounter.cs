using rk;

namespace Larkfield.LocalWorld;

/// <summary>
/// Counts how often a player has done something that a row of TRY_CNT limits. The counter resets to 0 at the end of its
/// period, usually at 05:00.
/// <code>
///     player.Entries(dungeon.TRY_CNT_IDX).Use();               // refuses the call if no entry is left
///     if (player.Entries("GUILD_LOVE").Left > 0) …             // by KEY_TYPE
///     player.Entries(row.TRY_CNT_IDX).Buy(player.Entries(row.CHARGE_TRY_CNT_IDX), new("GEM", 10));
/// </code>
/// Each change is reported to the client. Index 0, and rows whose CNT is 0, have no limit.
/// </summary>
public sealed class EntryCounter
{
    readonly Player player;
    readonly TryCnt row;
    readonly EntryCounts counts;
    readonly EntryCounts.Count count;

    internal EntryCounter(Player player, TryCnt row)
    {
        (this.player, this.row) = (player, row);
        counts = player.Get<EntryCounts>();
        count = counts.Of(row);
    }

    public bool IsLimited => row.CNT != 0;
    public int Used => count.Used;
    public int Left => IsLimited ? Math.Max(0, Most - Used) : int.MaxValue;

    /// <summary>How many of the allowed uses, such as visits to a dungeon, were left at the end of the previous
    /// period.</summary>
    public int LeftBefore => IsLimited ? Math.Max(0, Most - count.UsedBefore) : 0;

    /// <summary>How often the player may do what `row` limits, such as enter a dungeon, in each period. Includes the
    /// bonus for the player's VIP level.</summary>
    public int Most => row.CNT + (string.IsNullOrEmpty(row.VIP_KEY) ? 0 : player.Tx.Tables
        .Where((LevelSt stat) => stat.LV_KEY, row.VIP_KEY)
        .FirstOrDefault(stat => stat.LV_TYPE == "VIP" && stat.LEVEL == player.VipLevel)?.VALUE ?? 0);

    /// <summary>Uses up `entries` of what the player has left, such as entries to a dungeon. If too few are left,
    /// refuses the call with the error code `refusal`.</summary>
    public void Use(int entries = 1, int refusal = ERR_CODE_MY_TRY_CNT_OVER)
    {
        if (entries < 0 || entries > Left)
            throw new CallError(refusal);
        if (IsLimited)
            SetUsed(Used + entries);
    }

    /// <summary>Gives back used entries to a dungeon, or used attempts at anything else with a limit. Never gives back
    /// more than were used.</summary>
    public void GiveBack(int entries = 1)
    {
        if (Used > 0)
            SetUsed(Math.Max(0, Used - entries));
    }

    /// <summary>Lets the player buy back one entry to a dungeon that he has used up. `purchases` limits how often he
    /// can do this. Refuses the call if no entry has been used.</summary>
    public void Buy(EntryCounter purchases, Goods price)
    {
        if (Used == 0)
            throw new CallError(ERR_CODE_CHARGE_CNT_FAILED);
        purchases.Use(1, ERR_CODE_CHARGE_CNT_FAILED);
        player.Pay(price);
        GiveBack();
    }

    /// <summary>When the counter's period ends, in Unix seconds.</summary>
    public long EndsAt => count.EndsAt;

    /// <summary>Marks unused dungeon entries of the previous period as used, because the player buys their rewards.
    /// Refuses the call if fewer were left.</summary>
    public void SpendLeftBefore(int entries)
    {
        if (entries < 0 || entries > LeftBefore)
            throw new CallError(ERR_CODE_RESET_TIME_OVER_REWARD);
        count.UsedBefore += entries;
        SetUsed(Used);
    }

    void SetUsed(int used)
    {
        counts.SetUsed(count, row, used);
        player.Push(new("TRY_CNT_UPDATED"), topic: "TRY_CNT_UPDATED");
    }
}

public static class EntryCounters
{
    static readonly TryCnt Unlimited = new();

    /// <summary>Returns the player's counter for the limit with this index in the table TRY_CNT. 0 means no
    /// limit.</summary>
    public static EntryCounter Entries(this Player player, int tryCntIdx) => new(player, tryCntIdx == 0
        ? Unlimited
        : player.Tx.Tables.Find<TryCnt>(tryCntIdx) ?? throw new CallError(ERR_CODE_TRY_CNT_PROV_NIL));

    /// <summary>Returns the player's first counter with this KEY_TYPE.</summary>
    public static EntryCounter Entries(this Player player, string keyType) => new(player,
        player.Tx.Tables.Where((TryCnt row) => row.KEY_TYPE, keyType).FirstOrDefault()
            ?? throw new CallError(ERR_CODE_TRY_CNT_PROV_NIL));
}
