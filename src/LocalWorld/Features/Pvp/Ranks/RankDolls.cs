using RC;

namespace Larkfield.LocalWorld;

/// <summary>Gives dolls scores in each new league, and in the other rankings when they first sign in, so that none is
/// empty.</summary>
[DollRules]
static class RankDolls
{
    // A doll's first score in each ranking, to be multiplied by the level of its hero.
    static readonly Dictionary<string, int> Past = new()
    {
        ["HUNT"] = 6, ["QUEST"] = 1, ["FORGE"] = 1, ["GIFT"] = 1, ["SELL"] = 2,
    };

    static readonly string[] Kinds = ["ARENA", "FIELD"];

    // Each league lasts only one day, so dolls enter the new ones again and again.
    static readonly DollRule[] Rules = [DollRule.Every(seconds: 300, Enter)];

    static void Enter(DollHand doll)
    {
        doll.Use(EnterLeagues);
        doll.Call<guild.get_guild_war_record_info_res>(0L);
    }

    // Gives a doll its score in each league that has begun since the last call.
    static bool EnterLeagues(Player doll)
    {
        var level = doll.MainHero?.Level ?? 1;
        // Dolls of a low level begin with a low score, so that a new player overtakes them with the first win.
        var score = League.FirstScore + (level - 15) * 8;
        foreach (var kind in Kinds)
        {
            var line = doll.Tx.League(kind).Find(doll.UserSeq);
            if (line is not { Fights: > 0 })
                doll.AddPvpScore(kind, score - (line?.Score ?? League.FirstScore), won: line == null ? level > 15 : null);
        }
        return true;
    }

    [OnDeed]
    static void Begin(Player player, SignedIn deed)
    {
        var tx = player.Tx;
        if (tx.Find<Doll>(player.UserSeq) == null || player.MainHero is not { } hero)
            return;
        var isNew = tx.League(Kinds[0]).Find(player.UserSeq) == null;
        EnterLeagues(player);
        if (!isNew)
            return;
        foreach (var (key, amount) in Past)
            Boards.Add(player, new(key, amount * hero.Level));
        Boards.Add(player, new("TOWER", Math.Max(1, (hero.Level - 12) / 4), IsBest: true));
    }
}
