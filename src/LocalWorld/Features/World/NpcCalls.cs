using RC;
using rk;

namespace Larkfield.LocalWorld;

/// How the people of the world feel about the player's heroes.
[Saved("acquaintances")]
public sealed class Acquaintances : PlayerState
{
    public List<Acquaintance> All { get; } = [];

    /// Who hasn't met the hero yet does so now.
    public Acquaintance Meet(Hero hero, int npcIdx)
    {
        var known = All.Find(other => other.NpcIdx == npcIdx && other.HeroIdx == hero.HeroIdx);
        if (known == null)
            All.Add(known = new() { NpcIdx = npcIdx, HeroIdx = hero.HeroIdx });
        return known;
    }
}

public sealed class Acquaintance
{
    public int HeroIdx { get; init; }
    public int NpcIdx { get; init; }
    public int Rank { get; set; }
    public int Exp { get; set; }
}

static class NpcCalls
{
    [Handler]
    static npc.get_user_npc_list_res List(Call call)
        => new() { _0 = [.. call.Player.Get<Acquaintances>().All.Select(known => Record(call.Player, known))] };

    [Handler]
    static npc.get_user_npc_res Meet(Call call, int npcIdx)
        => call.Player.MainHero is { } hero && call.Tables.Find<Npc>(npcIdx) != null
            ? new() { _0 = Record(call.Player, call.Player.Get<Acquaintances>().Meet(hero, npcIdx)) }
            : default;

    static UserNpc Record(Player player, Acquaintance known) => new()
    {
        USER_SEQ = player.UserSeq,
        HERO_IDX = known.HeroIdx,
        NPC_IDX = known.NpcIdx,
        RANK = known.Rank,
        EXP = known.Exp,
    };
}
