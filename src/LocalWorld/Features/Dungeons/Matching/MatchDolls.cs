using RC;

namespace Larkfield.LocalWorld;

/// Dolls accept every match, come into its field and are ready at once.
[DollRules]
static class MatchDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("MATCH_DONE", seconds: 2, (doll, push) => Accept(doll, push.StringValue2)),
        .. new[] { "DUNGEON", "RAID", "PVP" }.SelectMany(type => new[]
        {
            DollRule.On($"{type}_ENTER", seconds: 1, (doll, _) => Enter(doll)),
            DollRule.On($"{type}_ENTER", seconds: 3, (doll, _) => TellReady(doll, type)),
        }),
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
        if (doll.Look(player => player.Match()?.Plan.StageIdx) is { } stage && doll.Call<user.enter_field_res>(stage, 0) != null)
            doll.Embody();
    }

    static void TellReady(DollHand doll, string type)
    {
        if (type == "DUNGEON")
            doll.Call<dungeon.ready_dungeon_res>();
        else if (type == "RAID")
            doll.Call<raid.ready_raid_res>();
        else
            doll.Call<pvp.ready_pvp_res>();
    }
}
