namespace Larkfield.LocalWorld;

/// <summary>Distributes the prizes of a won raid. Players in a group roll dice for them; a single player gets them
/// all.</summary>
[Saved("raid_prizes", UntilRestart = true)]
sealed class RaidPrizes : WorldState
{
    /// <summary>The `Seq` of each match whose prizes have been distributed, so that this doesn't happen
    /// twice.</summary>
    public HashSet<long> Shared { get; } = [];

    [OnDeed]
    static void Share(Player player, StageSettled settled)
    {
        if (!settled.IsWon || settled.Stage.STAGE_TYPE is not ("RAID" or "HERO_RAID") || player.Match() is not { } match)
            return;
        var tx = player.Tx;
        var isFirst = tx.Get<RaidPrizes>().Shared.Add(match.Seq);
        if (!isFirst)
            return;
        var party = match.Players.ToList();
        foreach (var prize in DiceRolls.PrizesOf(tx, settled.Stage.STAGE_IDX))
            if (party.Count > 1)
                DiceRolls.Open(tx, party, prize);
            else
                BattleFacts.Loot(player, prize, new("DICE"));
    }

    [OnDeed]
    static void Forget(Player player, MatchEntered entered)
    {
        var prizes = player.Tx.Get<RaidPrizes>();
        prizes.Shared.RemoveWhere(match => player.Tx.Find<Match>(match) == null);
    }
}
