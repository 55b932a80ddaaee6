using RC;

namespace Larkfield.LocalWorld;

/// <summary>Makes dolls accept every match, enter its field, and report that they are ready.</summary>
[DollRules]
static class MatchDolls
{
    // Seconds after which the dolls of a match report that they are ready.
    static readonly double[] Arrivals = [0.5, 0.75, 1, 1.25];

    static readonly DollRule[] Rules =
    [
        DollRule.On("MATCH_DONE", seconds: 2, (doll, push) => Accept(doll, push.StringValue2)),
        .. new[] { "DUNGEON", "RAID", "PVP" }.SelectMany(type => Arrivals
            .Select((seconds, turn) => DollRule.On($"{type}_ENTER", seconds, (doll, _) => TellReady(doll, type, turn)))
            .Prepend(DollRule.On($"{type}_ENTER", seconds: 0.25, (doll, _) => Enter(doll)))),
    ];

    static void Accept(DollHand doll, string? type)
    {
        if (type == "DUNGEON")
            doll.Call<dungeon.enter_dungeon_res>();
        else if (type == "RAID")
            doll.Call<raid.enter_raid_res>();
        else
            doll.Call<pvp.enter_pvp_res>();
    }

    static void Enter(DollHand doll)
    {
        if (doll.Use(player => player.Match()?.Plan.StageIdx) is { } stage && doll.Call<user.enter_field_res>(stage, 0) != null)
            doll.Embody();
    }

    static void TellReady(DollHand doll, string type, int turn)
    {
        if (doll.Use(player => player.Match()?.Players.ToList().IndexOf(player.UserSeq) % Arrivals.Length) != turn)
            return;
        if (type == "DUNGEON")
            doll.Call<dungeon.ready_dungeon_res>();
        else if (type == "RAID")
            doll.Call<raid.ready_raid_res>();
        else
            doll.Call<pvp.ready_pvp_res>();
    }
}
