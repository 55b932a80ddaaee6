using Larkfield.LocalWorld.Battle;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>A stage against monsters has ended for the player, and is about to be paid and told. A feature that pays
/// more than the rows of REWARD adds to `Goods`; one that pushes a result of its own sets `TellsItself`.</summary>
public sealed record StageSettled(Stage Stage, StageResult Result) : Deed
{
    public bool IsWon => Result.IsWon;
    public List<Goods> Goods { get; } = [];
    public bool TellsItself { get; set; }
}

/// <summary>The player has won a stage in a full party.</summary>
public sealed record WonInFullParty(string StageId) : Deed;

/// <summary>Pays a won stage by the rows `STAGE,&lt;stage>,0` of REWARD, and tells the player how it ended.</summary>
static class StageEnds
{
    static readonly HashSet<string?> modes = ["DUNGEON", "HERO_DUNGEON", "ANCIENT", "RAID", "HERO_RAID"],
        challenges = ["SINGLE", "WEEKDUNGEON", "EXPDUNGEON", "GOLDDUNGEON", "ESCORT2", "INFINITE"];   // these pay by themselves

    [OnDeed]
    static void Settle(Player player, StageEnded ended)
    {
        var tx = player.Tx;
        if (tx.Tables.Find<Stage>(ended.StageIdx) is not { } stage
            || !modes.Contains(stage.STAGE_TYPE) && !challenges.Contains(stage.STAGE_TYPE))
            return;
        if (modes.Contains(stage.STAGE_TYPE) && !player.Get<StagePayments>().IsFirst(player.Match()))
            return;
        var settled = new StageSettled(stage, ended.Result);
        if (settled.IsWon && modes.Contains(stage.STAGE_TYPE))
            settled.Goods.AddRange(tx.Tables
                .Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("STAGE", $"{stage.STAGE_IDX}"))
                .Select(row => Goods.From(row, player.MainHero?.Level ?? 1)));
        player.Did(settled);
        if (settled.IsWon && player.Match() is { } match && match.Players.Count() >= match.Plan.SideSize)
            player.Did(new WonInFullParty(stage.STAGE_ID ?? ""));
        foreach (var goods in settled.Goods)
            Pay(player, goods);
        if (!settled.TellsItself)
            player.TellResult("STAGE_RESULT", ended.Result.Number, stage.STAGE_TYPE,
                StageStatistics.Text(tx, ended.Result), settled.Goods);
    }

    // As loot: the client adds up what a stage has brought, and shows it with the result.
    static void Pay(Player player, Goods goods)
    {
        var origin = new Origin("FIELD");
        if (goods.Type == Goods.ExpType)
            player.Grant(goods, origin, WhenFull.Drop);
        else
            BattleFacts.Loot(player, goods, origin);
    }
}

/// <summary>The last match that has paid the player: none pays twice.</summary>
[Saved("stage_payments", UntilRestart = true)]
sealed class StagePayments : PlayerState
{
    public long MatchSeq { get; set; }

    public bool IsFirst(Match? match)
    {
        if (match == null || match.Seq == MatchSeq)
            return false;
        MatchSeq = match.Seq;
        return true;
    }
}
