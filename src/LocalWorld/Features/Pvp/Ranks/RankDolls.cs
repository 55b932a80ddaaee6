using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The townsfolk have fought and worked a little before anybody came, so that no ranking begins
/// empty.</summary>
[DollRules]
static class RankDolls
{
    // What a doll of level 1 has done, for each kind of count.
    static readonly Dictionary<string, int> Past = new()
    {
        ["HUNT"] = 6, ["QUEST"] = 1, ["FORGE"] = 1, ["GIFT"] = 1, ["SELL"] = 2,
    };

    static readonly string[] Kinds = ["ARENA", "FIELD"];

    // Dolls ask for their rank, which also takes them into the next league.
    static readonly DollRule[] Rules = [DollRule.Every(seconds: 300, Look)];

    static void Look(DollHand doll)
    {
        foreach (var kind in Kinds)
            doll.Call<pvp.get_user_pvp_record_info_res>(kind);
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
            // from 900 up: a newcomer's first win passes somebody
            player.AddPvpScore(kind, (hero.Level - 15) * 8, won: hero.Level > 15);
        }
        foreach (var (key, amount) in Past)
            Boards.Add(player, new(key, amount * hero.Level));
        Boards.Add(player, new("TOWER", Math.Max(1, (hero.Level - 12) / 4), IsBest: true));
    }
}
