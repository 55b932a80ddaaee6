using RC;

namespace Larkfield.LocalWorld;

/// <summary>The calls for matches against other players, and the scores and rewards for the arena and the battlefield.
/// Each row of the table PVP is a mode.</summary>
static class Duels
{
    // How a match changes the player's league score.
    const int ForVictory = 20, ForDraw = 3, ForDefeat = -15;

    static readonly string[] ranked = ["ARENA", "FIELD"];

    // Returns the data row of the arena or battlefield mode that uses this stage. Null for all other stages.
    static rk.Pvp? Find(Transaction tx, int stageIdx)
        => tx.Tables.Where((rk.Pvp row) => row.STAGE_IDX, stageIdx).FirstOrDefault(row => ranked.Contains(row.PVP_TYPE));

    // Returns the mode if the match is ranked, otherwise null. Matches are never ranked for dolls.
    static rk.Pvp? ModeOf(Player player, MatchPlan plan)
        => plan.Type == "PVP" && player.Tx.Find<Doll>(player.UserSeq) == null ? Find(player.Tx, plan.StageIdx) : null;

    [Handler]
    static pvp.wait_pvp_res Apply(Call call, string type)
    {
        call.Player.MustHaveOpened("MAIN_PVP");
        var mode = call.Tables.Where((rk.Pvp row) => row.PVP_TYPE, type).FirstOrDefault()
            ?? throw new CallError(ERR_CODE_NO_PVP_INFO);
        // This mode registers the player's whole guild. The match is formed later.
        if (type == "GUILD_RVR")
        {
            RealmBattles.Apply(call.Player);
            return new() { _0 = true };
        }
        return new() { _0 = call.Player.Apply(PlanOf(mode)) };
    }

    static MatchPlan PlanOf(rk.Pvp mode) => new("PVP", mode.PVP_IDX, mode.STAGE_IDX, mode.USER_PER_REALM, mode.MAX_REALM);

    // For developers: applies for a match and fills the free places with dolls at once.
    [Handler]
    static pvp.cheat_pvp_res ForceMatch(Call call, int idx)
    {
        var isWaiting = call.Player.Apply(PlanOf(call.Tables.Find<rk.Pvp>(idx) ?? throw new CallError(ERR_CODE_NO_PVP_INFO)));
        return new() { _0 = isWaiting && call.Player.CallDolls() };
    }

    // For developers: fills the free places in the player's pending matches with dolls.
    [Handler]
    static pvp.cheat_pvp_bot_res AddBots(Call call) => new() { _0 = call.Player.CallDolls() };

    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        if (ModeOf(player, wanted.Plan) is not { } mode)
            return;
        player.MustHaveOpened("MAIN_PVP");
        if (player.Tx.League(mode.PVP_TYPE!).IsOver)
            throw new CallError(ERR_CODE_PVP_WAIT_FAIL);
        if (player.Entries(mode.TRY_CNT_IDX).Left < 1)
            throw new CallError(ERR_CODE_MY_TRY_CNT_OVER);
    }

    [OnDeed]
    static void Begin(Player player, MatchEntered deed)
    {
        if (ModeOf(player, deed.Match.Plan) is { } mode && player.Entries(mode.TRY_CNT_IDX).Left > 0)
            PaidEntry.Take(player, mode.TRY_CNT_IDX, mode.STAGE_IDX);
    }

    [OnDeed]
    static void End(Player player, StageEnded deed)
    {
        if (Find(player.Tx, deed.StageIdx) is not { } mode)
            return;
        var result = deed.Result.Number;
        player.AddPvpScore(mode.PVP_TYPE!, result switch { 1 => ForVictory, 0 => ForDraw, _ => ForDefeat },
            result == 0 ? null : result == 1);
        var rewards = player.Tx.Tables.Where((rk.Reward row) => row.SUB_SYSTEM_TYPE, $"{mode.PVP_IDX}")
            .Where(row => row.SYSTEM_TYPE == "PVP" && row.SYSTEM_KEY == result)
            .Select(row => Goods.From(row.REWARD_TYPE!, row.REWARD_VALUE, row.REWARD_CNT)).ToList();
        foreach (var goods in rewards)
            player.Grant(goods, new("PVP", mode.PVP_IDX), WhenFull.Mail);
        player.TellResult("PVP_RESULT", result, deed.Result.Ending, StageStatistics.Text(player.Tx, deed.Result), rewards);
    }

    // Does nothing. The client announces here that the player gives up, and then goes to the lobby, which ends the
    // match for him.
    [Handler]
    static user.give_up_res AnnounceLeaving(Call call) => default;

    // Counts a match as lost if the player leaves it.
    [OnDeed]
    static void GiveUp(Player player, MatchLeft deed)
    {
        if (ModeOf(player, deed.Match.Plan) is { } mode)
            player.AddPvpScore(mode.PVP_TYPE!, ForDefeat, won: false);
    }

    [Handler]
    static pvp.get_result_score_res TellPoints(Call call, int idx)
    {
        // A match that has just been decided isn't counted yet, so the last change would be that of the match before.
        if (call.Player.Match() is { HasBegun: true, IsOver: false })
            throw new CallError(ERR_CODE_PVP_POINT_CALCULATE_FAIL);
        var mode = call.Tables.Find<rk.Pvp>(idx);
        if (mode?.PVP_TYPE == "GUILD_WAR")
            return new() { _0 = GuildWar.LastChange(call.Player) };
        if (!ranked.Contains(mode?.PVP_TYPE))
            throw new CallError(ERR_CODE_NO_PVP_INFO);
        return new() { _0 = call.Player.LastPvpChange(mode!.PVP_TYPE!) ?? throw new CallError(ERR_CODE_PVP_POINT_CALCULATE_FAIL) };
    }
}
