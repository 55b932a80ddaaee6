namespace Larkfield.LocalWorld;

static class HeroCalls
{
    const int FirstHero = 101;

    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["unit.get_unit_list"] = ListHeroes,
        ["unit.get_changed_unit_list"] = ListHeroes,   // the client replaces what it has
        ["unit.get_unit_info"] = call => [Record(call.Player, Find(call.Player, call.Long(0)))],
        ["unit.set_leader_unit"] = ChooseLeader,
    };

    /// Nobody travels alone: a new player gets a hero.
    public static void GiveFirst(Progress progress, Player player)
    {
        if (player.Heroes.Count > 0)
            return;
        player.Heroes.Add(new() { Seq = progress.NextSeq(), HeroIdx = FirstHero });
        player.LeaderSeq = player.Heroes[0].Seq;
    }

    static object?[] ListHeroes(Call call)
        => [call.Player.Heroes.Select(hero => Record(call.Player, hero)).ToArray(), DateTimeOffset.UtcNow.ToUnixTimeSeconds()];

    static object?[] ChooseLeader(Call call)
    {
        call.Player.LeaderSeq = Find(call.Player, call.Long(0)).Seq;
        return [true];
    }

    static Hero Find(Player player, long seq) => player.Heroes.Find(hero => hero.Seq == seq) ?? throw new CallError(Errors.BadArguments);

    static rk.UnitInfo Record(Player player, Hero hero) => new()
    {
        UNIT_SEQ = hero.Seq,
        USER_SEQ = player.UserSeq,
        HERO_IDX = hero.HeroIdx,
        LEVEL = hero.Level,
        EXP = hero.Exp,
        UNIT_MAX_EXP = 100 * hero.Level,
        EQUIP_SETTING_IDX = 1,
        STONE_LV = 1,
        PVP_LV = 1,
        BATTLE_POWER = 100 * hero.Level,
        LEADER = hero.Seq == player.LeaderSeq ? "Y" : "N",
        DELETED = "N",
    };
}
