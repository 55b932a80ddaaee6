using Larkfield.LocalWorld.Battle;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Reported when a stage against monsters has ended for the player, before the rewards and the result are
/// sent. A listener can add rewards to `Goods`, or set `TellsItself` and send a result of its own.</summary>
public sealed record StageSettled(Stage Stage, StageResult Result) : Deed
{
    public bool IsWon => Result.IsWon;
    public List<Goods> Goods { get; } = [];
    public bool TellsItself { get; set; }
}

/// <summary>Raised when the player has won a stage with a full party, because achievements count this.</summary>
public sealed record WonInFullParty(string StageId) : Deed;

/// <summary>Ends stages against monsters: grants the rewards for a victory, and sends the result. The rewards of a
/// dungeon or raid are the rows `STAGE,&lt;stage>` in the table REWARD.</summary>
static class StageEnds
{
    static readonly HashSet<string?> modes = ["DUNGEON", "HERO_DUNGEON", "ANCIENT", "RAID", "HERO_RAID"],
        // Types of single-player stages. The class `Challenges` grants their rewards.
        challenges = ["SINGLE", "WEEKDUNGEON", "EXPDUNGEON", "GOLDDUNGEON", "ESCORT2", "INFINITE"];

    [OnDeed]
    static void Settle(Player player, StageEnded ended)
    {
        var tx = player.Tx;
        if (tx.Tables.Find<Stage>(ended.StageIdx) is not { } stage)
            return;
        var isMode = modes.Contains(stage.STAGE_TYPE);
        if (!isMode && !challenges.Contains(stage.STAGE_TYPE))
            return;
        if (isMode)
        {
            var payments = player.Get<StagePayments>();
            if (player.Match() is not { } played || played.Seq == payments.MatchSeq)
                return;
            payments.MatchSeq = played.Seq;
        }
        var settled = new StageSettled(stage, ended.Result);
        if (settled.IsWon && isMode)
            settled.Goods.AddRange(tx.Tables
                .Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("STAGE", $"{stage.STAGE_IDX}"))
                .Select(row => Goods.From(row, player.MainHero?.Level ?? 1)));
        player.Did(settled);
        if (settled.IsWon && player.Match() is { } match && match.Players.Count() >= match.Plan.SideSize)
            player.Did(new WonInFullParty(stage.STAGE_ID ?? ""));
        foreach (var goods in settled.Goods)
            Pay(player, goods);
        if (!settled.TellsItself)
            player.TellResult("STAGE_RESULT", ended.Result.Number, ended.Result.Ending,
                StageStatistics.Text(tx, ended.Result), settled.Goods);
    }

    // Gives the player a reward for the stage. Everything except experience is granted as loot, because the client
    // lists the stage's loot in the result.
    static void Pay(Player player, Goods goods)
    {
        var origin = new Origin("FIELD");
        if (goods.Type == Goods.ExpType)
            player.Grant(goods, origin, WhenFull.Drop);
        else
            BattleFacts.Loot(player, goods, origin);
    }
}

/// <summary>Remembers the last match for which the player was rewarded, so that he isn't rewarded twice.</summary>
[Saved("stage_payments", UntilRestart = true)]
sealed class StagePayments : PlayerState
{
    public long MatchSeq { get; set; }
}
