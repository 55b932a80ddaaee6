using Larkfield.LocalWorld.Battle;
using rk;

namespace Larkfield.LocalWorld;

/// A stage against monsters has ended for the player, and is about to be paid and told. A feature that pays more than the
/// rows of REWARD adds to `Goods`; one that pushes a result of its own sets `TellsItself`.
public sealed record StageSettled(Stage Stage, StageResult Result) : Deed
{
    public bool IsWon => Result.IsWon;
    public List<Goods> Goods { get; } = [];
    public bool TellsItself { get; set; }
}

/// Pays a won stage by the rows `STAGE,0,<stage>` of REWARD, and tells the player how it ended.
static class StageEnds
{
    static readonly HashSet<string?> types =
    [
        "DUNGEON", "HERO_DUNGEON", "ANCIENT", "RAID", "HERO_RAID", "SINGLE", "WEEKDUNGEON", "EXPDUNGEON", "GOLDDUNGEON", "ESCORT2",
        "INFINITE",
    ];

    [OnDeed]
    static void Settle(Player player, StageEnded ended)
    {
        var tx = player.Tx;
        if (tx.Tables.Find<Stage>(ended.StageIdx) is not { } stage || !types.Contains(stage.STAGE_TYPE))
            return;
        var settled = new StageSettled(stage, ended.Result);
        if (settled.IsWon)
            settled.Goods.AddRange(tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("STAGE", stage.STAGE_IDX))
                .Select(row => Goods.From(row, player.MainHero?.Level ?? 1)));
        player.Did(settled);
        foreach (var goods in settled.Goods)
            Pay(player, goods);
        if (!settled.TellsItself)
            player.TellResult("STAGE_RESULT", ended.Result.Number, stage.STAGE_TYPE, StageStatistics.Text(tx, ended.Result),
                settled.Goods);
    }

    /// As loot: the client adds up what a stage has brought, and shows it with the result.
    static void Pay(Player player, Goods goods)
    {
        var origin = new Origin("FIELD");
        if (goods.Type == Goods.ExpType)
            player.Grant(goods, origin, WhenFull.Drop);
        else
            BattleFacts.Loot(player, goods, origin);
    }
}
