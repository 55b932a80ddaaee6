using RC;
using rk;

namespace Larkfield.LocalWorld;

static class HeroCalls
{
    [Handler]
    static unit.get_unit_list_res List(Call call) => new() { _0 = Records(call.Player), _1 = call.Now };

    // Returns all heroes, not only the changed ones, because a player has only a few.
    [Handler]
    static unit.get_changed_unit_list_res ListChanged(Call call) => new() { _0 = Records(call.Player), _1 = call.Now };

    [Handler]
    static unit.get_unit_info_res Describe(Call call, long heroSeq)
        => new() { _0 = Record(call.Player, call.Player.Hero(heroSeq)) };

    public static int Power(Player player, Hero? hero)
        => hero == null ? 0 : 100 + 20 * hero.Level + Gear.Score(player, hero) + player.Read<Acquaintances>().Power(hero)
            + Growth.Power(player, hero) + player.Read<AchievementLog>().Power() + player.Read<DuelLevel>(hero).Power(player);

    static UnitInfo[] Records(Player player) => [.. player.Heroes.Select(hero => Record(player, hero))];

    public static UnitInfo Record(Player player, Hero hero) => new()
    {
        UNIT_SEQ = hero.Seq,
        USER_SEQ = player.UserSeq,
        HERO_IDX = hero.HeroIdx,
        LEVEL = hero.Level,
        EXP = hero.Exp,
        UNIT_MAX_EXP = Experience.Needed(player.Tx.Tables, hero.Level),
        LEADER = hero.IsLeader ? "Y" : "N",
        DELETED = "N",
        EQUIP_SETTING_IDX = player.Read<Bag>().ActiveSet(hero),
        TALENT_PAGE = player.Read<Growth>(hero).TalentPage,
        STONE_LV = player.Read<Growth>(hero).StoneLevel,
        STONE_EXP = player.Read<Growth>(hero).StoneExp,
        PVP_LV = player.Read<DuelLevel>(hero).Level,
        PVP_EXP = player.Read<DuelLevel>(hero).Exp,
        BATTLE_POWER = Power(player, hero),
        TITLE_IDX = player.Read<Titles>().Of(hero),
    };
}
