using rk;

namespace Larkfield.LocalWorld;

/// <summary>A party that has won a raid rolls for the best of what the boss left. Who was alone just takes
/// it.</summary>
[Saved("raid_prizes", UntilRestart = true)]
sealed class RaidPrizes : WorldState
{
    /// <summary>The matches whose party is rolling or has rolled.</summary>
    public HashSet<long> Shared { get; } = [];

    [OnDeed]
    static void Share(Player player, StageEnded ended)
    {
        var tx = player.Tx;
        if (!ended.Result.IsWon || tx.Tables.Find<Stage>(ended.StageIdx)?.STAGE_TYPE is not ("RAID" or "HERO_RAID")
            || player.Match() is not { } match || !tx.Get<RaidPrizes>().Shared.Add(match.Seq))
            return;
        var party = match.Players.ToList();
        foreach (var prize in DiceRolls.PrizesOf(tx, ended.StageIdx))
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
