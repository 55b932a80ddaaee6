using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The calls for the raids of the table RAID, and the conditions for taking part. `Matches` forms the groups
/// and admits them to the stage.</summary>
static class RaidCalls
{
    const string Type = "RAID";

    static MatchPlan PlanOf(Call call, int raidIdx)
    {
        var stage = call.Tables.Get<Stage>(call.Tables.Get<Raid>(raidIdx).STAGE_IDX);
        return new(Type, raidIdx, stage.STAGE_IDX, stage.CHANNEL_MAX_USER);
    }

    [Handler]
    static raid.wait_raid_res Wait(Call call, int raidIdx) => new() { _0 = call.Player.Apply(PlanOf(call, raidIdx)) };

    [Handler]
    static raid.direct_raid_res GoAlone(Call call, int raidIdx)
        => new() { _0 = call.Player.Apply(PlanOf(call, raidIdx), isDirect: true) };

    // A developer command: fills the empty seats with dolls at once.
    [Handler]
    static raid.cheat_raid_res ForceMatch(Call call) => new() { _0 = call.Player.CallDolls() };

    // Refuses players who haven't unlocked the raid or have no entry left. Dolls can always take part.
    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        if (wanted.Plan.Type != Type || player.Tx.Find<Doll>(player.UserSeq) != null)
            return;
        var row = player.Tx.Tables.Get<Raid>(wanted.Plan.Idx);
        player.MustHaveOpened(row.DISPLAY_CONDITION_KEY ?? "");
        if (player.MainHero?.Level < row.OPEN_LV)
            throw new CallError(ERR_CODE_UNIT_LEVEL_NOT_SATISFIED);
        if (player.Entries(row.TRY_CNT_IDX).Left == 0 && !player.IsSentTo(row.STAGE_IDX))
            throw new CallError(ERR_CODE_MY_TRY_CNT_OVER);
    }

    [OnDeed]
    static void CountEntry(Player player, MatchEntered entered)
    {
        var plan = entered.Match.Plan;
        if (plan.Type == Type && player.Tx.Find<Doll>(player.UserSeq) == null && !player.IsSentTo(plan.StageIdx))
            PaidEntry.Take(player, player.Tx.Tables.Get<Raid>(plan.Idx).TRY_CNT_IDX, plan.StageIdx);
    }
}
