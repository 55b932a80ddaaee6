using RC;

namespace Larkfield.LocalWorld;

static class PowerParts
{
    // Returns the components of the main hero's battle power, for the screen that advises how to raise it.
    [Handler]
    static unit.get_unit_battle_power_info_res Tell(Call call)
    {
        var (player, hero) = (call.Player, call.Player.MainHero
            ?? throw new CallError(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS));
        var (bag, growth) = (player.Get<Bag>(), player.Get<Growth>(hero));
        var groups = Gear.Groups(player, hero);
        var worn = groups[0].ToLookup(item => bag.RowOf(item).ITEM_TYPE?.Split('_')[0] switch
        {
            "RUNE" => "RUNE",
            "CRYSTAL" => "CRYSTAL",
            _ => "",
        });
        int Score(IEnumerable<Item> items) => items.Sum(item => Gear.ScoreOf(player.Tx.Tables, item));
        return new()
        {
            _0 = new()
            {
                UnitPower = HeroCalls.Power(player, hero),
                EquipScore = Gear.Score(player, hero),
                TalentScore = growth.TalentPower(hero),
                AWStoneScore = growth.StonePower,
                EquipItemScore = Score(worn[""]),
                EquipRuneScore = Score(worn["RUNE"]),
                EquipCrystalScore = Score(worn["CRYSTAL"]),
                CollectionScore = Score(groups[1]),
                AchieveScore = player.Get<AchievementLog>().Power(),
                PvpScore = player.Get<DuelLevel>(hero).Power(player),
                NpcScore = player.Get<Acquaintances>().Power(hero),
            },
        };
    }
}
