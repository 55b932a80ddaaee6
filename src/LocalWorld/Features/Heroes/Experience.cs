using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Adds experience to heroes. At the maximum level, it goes to the awakening stone instead.</summary>
public static class Experience
{
    /// <summary>Returns the experience needed to advance from this level to the next.</summary>
    public static int Needed(Tables tables, int level) => Math.Max(1, tables.Formula("UNIT_MAX_EXP", ("LV", level)));

    /// <summary>Whether the main hero has the highest level and a full awakening stone, so that more experience would be
    /// lost.</summary>
    public static bool IsComplete(Player player) => player.MainHero is { } hero
        && hero.Level >= player.Tx.Tables.Number("UNIT_MAX_LEVEL") && player.Read<Growth>(hero).IsStoneFull;

    [Grants(Goods.ExpType)]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        var tables = player.Tx.Tables;
        var highest = tables.Number("UNIT_MAX_LEVEL");
        if ((player.Heroes.Find(one => one.Seq == origin.HeroSeq) ?? player.MainHero) is not { } hero)
            return goods.Amount;
        var (before, gain, growth) = (hero.Level, int.CreateSaturating(goods.Amount), player.Get<Growth>(hero));
        if (before >= highest)
            growth.FeedStone(gain);
        var exp = (long)hero.Exp + gain;
        for (; hero.Level < highest && exp >= Needed(tables, hero.Level); hero.Level++)
            exp -= Needed(tables, hero.Level);
        hero.Exp = hero.Level < highest ? (int)exp : 0;

        var news = new rk.ExpInfo
        {
            HERO_IDX = hero.HeroIdx,
            EXP_TYPE = goods.Type,
            LEVEL = hero.Level,
            LEVEL_INCREMENT = hero.Level - before,
            EXP = hero.Exp,
            MAX_EXP = Needed(tables, hero.Level),
            STONE_LV = growth.StoneLevel,
            STONE_EXP = growth.StoneExp,
            LOG_TYPE = origin.Kind,
            LOG_KEY = origin.Key,
        };
        player.Push(new("UNIT_EXP_UP", JsonSerializer.Serialize(news, Json.Wire))
        {
            IntValue = gain,
            StringValue = origin.Corpse,
        });
        for (var level = before + 1; level <= news.LEVEL; level++)
            player.Did(new LevelReached(hero, level));
        return goods.Amount;
    }
}
