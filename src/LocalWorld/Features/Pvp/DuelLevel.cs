using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>The level that a hero gains by fighting other players. It slightly increases the hero's stats, in fights
/// against monsters too.</summary>
[Saved("duel_level")]
sealed class DuelLevel : HeroState
{
    const string Track = "PVP_LEVEL", Points = "PVP_EXP";

    public int Level { get; set; } = 1;
    public int Exp { get; set; }

    [Grants(Points)]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        if (player.MainHero is not { } hero)
            return goods.Amount;
        var (rank, gain) = (player.Get<DuelLevel>(hero), int.CreateSaturating(goods.Amount));
        // Each row has the points for the step from its level to the next, so the highest level has none.
        var steps = player.Tx.Tables.Where((rk.LevelExp row) => row.LVEXP_KEY, Track).ToDictionary(row => row.LEVEL, row => row.EXP);
        var before = rank.Level;
        rank.Exp += gain;
        for (; steps.TryGetValue(rank.Level, out var needed) && rank.Exp >= needed; rank.Level++)
            rank.Exp -= needed;
        if (!steps.ContainsKey(rank.Level))
            rank.Exp = 0;
        var info = new rk.ExpInfo
        {
            HERO_IDX = hero.HeroIdx, EXP_TYPE = Points, PVP_LV = rank.Level, PVP_EXP = rank.Exp, LOG_TYPE = origin.Kind,
            LOG_KEY = origin.Key,
        };
        player.Push(new("UNIT_EXP_UP", JsonSerializer.Serialize(info, Json.Wire)) { IntValue = gain });
        if (rank.Level != before)
            player.RefreshSheet();
        return goods.Amount;
    }

    /// <summary>Returns the battle power that the hero gains from his PvP level.</summary>
    public int Power(Player player) => Bonuses(player).Sum(row => row.POWER);

    IEnumerable<rk.LevelSt> Bonuses(Player player)
        => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_TYPE, Track).Where(row => row.LEVEL == Level);

    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
        => wanted.Sums.AddLevelStats(player.Read<DuelLevel>(wanted.Hero).Bonuses(player));
}
