using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Gives dolls scores when they first sign in, so that no ranking is empty at the start.</summary>
[DollRules]
static class RankDolls
{
    // A doll's first score in each ranking, to be multiplied by the level of its hero.
    static readonly Dictionary<string, int> Past = new()
    {
        ["HUNT"] = 6, ["QUEST"] = 1, ["FORGE"] = 1, ["GIFT"] = 1, ["SELL"] = 2,
    };

    static readonly string[] Kinds = ["ARENA", "FIELD"];

    // Dolls regularly look up their rank. Otherwise, some would be missing from the rankings after a new league has
    // begun.
    static readonly DollRule[] Rules = [DollRule.Every(seconds: 300, Look)];

    static void Look(DollHand doll)
    {
        foreach (var kind in Kinds)
            doll.Call<pvp.get_user_pvp_record_info_res>(kind);
        doll.Call<guild.get_guild_war_record_info_res>(0L);
    }

    [OnDeed]
    static void Begin(Player player, SignedIn deed)
    {
        var tx = player.Tx;
        if (tx.Find<Doll>(player.UserSeq) == null || player.MainHero is not { } hero
            || tx.League(Kinds[0]).Find(player.UserSeq) != null)
            return;
        foreach (var kind in Kinds)
        {
            // Dolls of a low level begin with a low score, so that a new player overtakes them with the first win.
            player.AddPvpScore(kind, (hero.Level - 15) * 8, won: hero.Level > 15);
        }
        foreach (var (key, amount) in Past)
            Boards.Add(player, new(key, amount * hero.Level));
        Boards.Add(player, new("TOWER", Math.Max(1, (hero.Level - 12) / 4), IsBest: true));
    }
}
