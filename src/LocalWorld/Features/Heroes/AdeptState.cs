namespace Larkfield.LocalWorld;

/// <summary>The test state "adept" (or "adept:103" for another hero): a hero of the highest level in town, with an
/// awakened stone, money and the materials for seals. No talents or skills are learned yet.</summary>
static class AdeptState
{
    const int StoneLevel = 8, Town = 1001;

    [StartingState("adept")]
    static void Make(StartingPlayer start)
    {
        var hero = start.Argument.Length > 0 ? start.Argument : "101";
        start.Become($"meadow:{hero}:{start.World.Tables.Number("UNIT_MAX_LEVEL")}:{Town}");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var steps = tx.Tables.Where((rk.LevelExp row) => row.LVEXP_KEY, "AW_STONE").Where(row => row.LEVEL < StoneLevel);
            player.Grant(Goods.Exp(steps.Sum(row => row.EXP)), new("START"));
            player.Grant(new("GLD", 500_000), new("START"));
            player.Grant(new("GEM", 2_000), new("START"));
            foreach (var recipe in tx.Tables.Where((rk.Recipe row) => row.RECIPE_TYPE, "UNIQ_PASSIVE").Where(row => row.TIER <= 2))
                foreach (var (itemIdx, count) in recipe.Materials())
                    player.Grant(Goods.Item(itemIdx, count), new("START"), WhenFull.Exceed);
        });
    }
}
