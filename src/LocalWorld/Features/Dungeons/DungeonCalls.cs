using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Handles calls for the party dungeons of the table DUNGEON, and checks their entry conditions. `Matches`
/// forms the groups and moves them into the stage.</summary>
static class DungeonCalls
{
    const int PartySize = 4;
    const string Type = "DUNGEON", AncientHours = "DUNGEON_ANCIENT";

    static MatchPlan PlanOf(Call call, int dungeonIdx)
        => new(Type, dungeonIdx, call.Tables.Get<Dungeon>(dungeonIdx).STAGE_IDX, PartySize);

    [Handler]
    static dungeon.wait_dungeon_res Wait(Call call, int dungeonIdx) => new() { _0 = call.Player.Apply(PlanOf(call, dungeonIdx)) };

    [Handler]
    static dungeon.direct_dungeon_res GoAlone(Call call, int dungeonIdx)
        => new() { _0 = call.Player.Apply(PlanOf(call, dungeonIdx), isDirect: true) };

    // For developers: immediately fills the empty places with dolls.
    [Handler]
    static dungeon.cheat_dungeon_res ForceMatch(Call call) => new() { _0 = call.Player.CallDolls() };

    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        if (RowOf(player, wanted.Plan) is not { } row)
            return;
        player.MustHaveOpened(row.DISPLAY_CONDITION_KEY ?? "");
        if (player.MainHero?.Level < row.OPEN_LV)
            throw new CallError(ERR_CODE_UNIT_LEVEL_NOT_SATISFIED);
        if (row.TYPE == "ANCIENT" && !player.Tx.IsOpen(AncientHours))
            throw new CallError(ERR_CODE_DUNGEON_ANCIENT_IMPOSSIBLE_TIME);
        if (player.Entries(row.TRY_CNT_IDX).Left == 0 && !player.IsSentTo(row.STAGE_IDX))
            throw new CallError(ERR_CODE_MY_TRY_CNT_OVER);
    }

    [OnDeed]
    static void CountEntry(Player player, MatchEntered entered)
    {
        if (RowOf(player, entered.Match.Plan) is { } row && !player.IsSentTo(row.STAGE_IDX))
            PaidEntry.Take(player, row.TRY_CNT_IDX, row.STAGE_IDX);
    }

    // Returns the dungeon whose entry conditions apply to the match. Null if the match isn't for a dungeon, or if the
    // player is a doll.
    static Dungeon? RowOf(Player player, MatchPlan plan) => plan.Type == Type && player.Tx.Find<Doll>(player.UserSeq) == null
        ? player.Tx.Tables.Find<Dungeon>(plan.Idx) : null;
}
