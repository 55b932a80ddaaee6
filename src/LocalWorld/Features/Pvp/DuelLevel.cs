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
        var steps = player.Tx.Tables.Where((rk.LevelExp row) => row.LVEXP_KEY, Track).OrderBy(row => row.LEVEL).ToList();
        var (before, highest) = (rank.Level, steps.Count > 0 ? steps[^1].LEVEL : 1);
        rank.Exp += gain;
        while (rank.Level < highest && steps.Find(step => step.LEVEL == rank.Level) is { } step && rank.Exp >= step.EXP)
        {
            rank.Exp -= step.EXP;
            rank.Level++;
        }
        if (rank.Level == highest)
            rank.Exp = 0;
        player.Push(new("UNIT_EXP_UP", JsonSerializer.Serialize(new rk.ExpInfo
        {
            HERO_IDX = hero.HeroIdx, EXP_TYPE = Points, PVP_LV = rank.Level, PVP_EXP = rank.Exp, LOG_TYPE = origin.Kind,
            LOG_KEY = origin.Key,
        }, Json.Wire)) { IntValue = gain });
        if (rank.Level != before)
            player.RefreshSheet();
        return goods.Amount;
    }

    /// <summary>Returns the battle power that the hero gains from his PvP level.</summary>
    public int Power(Player player) => Bonuses(player).Sum(row => row.POWER);

    IEnumerable<rk.LevelSt> Bonuses(Player player)
        => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_TYPE, Track).Where(row => row.LEVEL == Level);

    [OnDeed]
    static void AddToSheet(Player player, SheetWanted wanted)
        => wanted.Sums.AddLevelStats(player.Read<DuelLevel>(wanted.Hero).Bonuses(player));
}
