using rk;

namespace Larkfield.LocalWorld;

static class HeroCalls
{
    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["unit.get_unit_list"] = ListHeroes,
        ["unit.get_changed_unit_list"] = ListHeroes,   // a player has few, and one that hasn't changed does no harm
        ["unit.get_unit_info"] = call => [Record(call.Player, Find(call, 0))],
        ["unit.get_skill_level"] = call => [true],
        ["unit.set_leader_unit"] = Lead,
        ["npc.get_user_npc_list"] = call => [call.Player.Acquaintances.Select(known => Record(call.Player, known)).ToArray()],
        ["npc.get_user_npc"] = Meet,
        ["item.get_item_list"] = call => [call.Player.Items.Select(item => Record(call, item)).ToArray()],
    };

    static object?[] ListHeroes(Call call) => [call.Player.Heroes.Select(hero => Record(call.Player, hero)).ToArray(), DateTimeOffset.UtcNow.ToUnixTimeSeconds()];

    static Hero Find(Call call, int argument)
        => call.Player.Heroes.Find(hero => hero.Seq == call.Long(argument)) ?? throw new CallError(Errors.BadArguments);

    static object?[] Lead(Call call)
    {
        var leader = Find(call, 0);
        foreach (var hero in call.Player.Heroes)
            hero.IsLeader = hero == leader;
        return [true];
    }

    /// Who hasn't met the hero yet does so now.
    static object?[] Meet(Call call)
    {
        var (player, npc) = (call.Player, call.Int(0));
        if (player.MainHero is not { } hero || !call.World.Tables.Of<Npc>("NPC").Any(row => row.NPC_IDX == npc))
            return [];
        var known = player.Acquaintances.Find(a => a.NpcIdx == npc && a.HeroIdx == hero.HeroIdx);
        if (known == null)
            player.Acquaintances.Add(known = new() { NpcIdx = npc, HeroIdx = hero.HeroIdx });
        return [Record(player, known)];
    }

    public static int Power(Hero? hero) => hero == null ? 0 : 100 + 20 * hero.Level;

    public static UnitInfo Record(Player player, Hero hero) => new()
    {
        UNIT_SEQ = hero.Seq,
        USER_SEQ = player.UserSeq,
        HERO_IDX = hero.HeroIdx,
        LEVEL = hero.Level,
        EXP = hero.Exp,
        UNIT_MAX_EXP = hero.Level * 100,
        LEADER = hero.IsLeader ? "Y" : "N",
        DELETED = "N",
        BATTLE_POWER = Power(hero),
    };

    static UserNpc Record(Player player, Acquaintance known)
        => new() { USER_SEQ = player.UserSeq, HERO_IDX = known.HeroIdx, NPC_IDX = known.NpcIdx, RANK = known.Rank, EXP = known.Exp };

    static UserItem Record(Call call, Item item)
    {
        var row = call.World.Tables.Of<rk.Item>("ITEM").FirstOrDefault(row => row.ITEM_IDX == item.ItemIdx);
        return new()
        {
            ITEM_SEQ = item.Seq,
            USER_SEQ = call.Player.UserSeq,
            ITEM_IDX = item.ItemIdx,
            ITEM_TYPE_IDX = row?.ITEM_TYPE_IDX ?? 0,
            ITEM_CNT = item.Count,
            OWNER_UNIT_SEQ = item.HeroSeq,
            INVEN_TYPE = $"{row?.INVEN_TYPE ?? "INV"}_{call.Player.MainHero?.HeroIdx ?? 0}",
            STACK_TYPE = row?.STACK_TYPE,
            LAST_AT = item.ChangedAt,
            DELETED = "N",
            LOCKED_YN = "N",
        };
    }
}
