using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the client's handling of a match, with scripted server replies. However the match ends, the player
/// must be able to go elsewhere afterwards.</summary>
public sealed class MatchStateTests : GameTest
{
    const int Mill = 25101;
    const string Popup = "MatchingResultPopup";

    static MatchDataManager Matches => MainDataManager.getMatchDataManager()!;
    static DungeonDataManager Dungeons => MainDataManager.getDungeonDataManager()!;

    public MatchStateTests() => TestTables.UseContent();

    static string Parties(params long[][] teams) => VLJson.ToJson(teams.Select(team => new rk.PartyInfo
    {
        MANAGER = team[0],
        MEMBERS = [.. team.Select(seq => new rk.PartyUserInfo { UserInfo = new() { USER_SEQ = seq, USER_NAME = $"p{seq}" } })],
    }).ToArray());

    static string Info(string? data = null, string type = "DUNGEON")
        => VLJson.ToJson(new rk.MatchInfo { ModeType = type, ModeIdx = Mill, Data = data ?? Parties([1, 2], [3]) });

    void Find(string channel = "7", string? info = null)
    {
        Matches.GetMatchInfo(channel);
        Assert.True(KBattleScript.IsHoldLoading());
        Server.Answer("match.get_match_info", $"\"_0\":{VLJson.ToJson(info ?? Info())}");
        Step();
    }

    static void Pass(double seconds) => Step((int)(seconds * 10), 0.1);

    [Fact]
    public void A_found_match_counts_down_and_asks_for_the_entry_once()
    {
        Matches.MatchStart("DUNGEON", Mill, false);
        Find("7");
        Assert.Equal([1L, 2], Matches.getPartyMembers()!.Select(member => member.USER_INFO!.USER_SEQ));
        Assert.Equal([3L], Matches.getOppMembers()!.Select(member => member.USER_INFO!.USER_SEQ));
        Pass(2);
        Find("8");   // Another match is found before the player has entered the first one, and replaces it.
        Pass(8);
        Assert.Single(Server.Calls, call => call == "dungeon.enter_dungeon");
        Assert.True(KBattleScript.IsHoldLoading());   // Loading is held back until the server lets the player enter.
        Dungeons.beginDungeon();
        Assert.Contains("user.enter_field 1101 0", Server.Calls);
        Assert.False(KBattleScript.IsHoldLoading());
        Assert.Same(Matches.MATCHED_PARTY, MainDataManager.getPartyDataManager()!.MODE_PARTY);
        Server.Answer("user.enter_field", error: RkErrors.ERR_CODE_DUNGEON_ENTER_FAIL);
        // The server hasn't let the player into the dungeon, so the party that was formed for the match is removed.
        Assert.Null(MainDataManager.getPartyDataManager()!.MODE_PARTY);
        Assert.False(Matches.IsWaiting("DUNGEON", Mill));   // On the server, nothing is left to cancel.
        Dungeons.beginDungeon();   // After a full disk, the server asks again.
        Assert.Equal(2, Server.Calls.Count(call => call == "user.enter_field 1101 0"));
        Assert.Equal([1L, 2], MainDataManager.getPartyDataManager()!.MODE_PARTY!.MEMBERS!.Select(member => member.USER_INFO!.USER_SEQ));
    }

    // Regression tests. In each of these cases, the player was once stuck in a field.
    [Theory]
    [InlineData("declined by the player")]
    [InlineData("declined by another during the countdown")]
    [InlineData("declined by another after it")]
    [InlineData("wait cancelled")]
    [InlineData("entry refused")]
    [InlineData("entry without an answer")]
    [InlineData("let in without a match")]
    [InlineData("unreadable information")]
    [InlineData("unreadable parties")]
    [InlineData("no parties")]
    [InlineData("no information")]
    [InlineData("not waited for")]
    public void However_an_entry_fails_the_player_may_go_elsewhere(string how)
    {
        if (how != "not waited for")
            Matches.MatchStart("DUNGEON", Mill, false);
        Find(info: how switch
        {
            "unreadable information" => "{\"ModeType\":[",
            "unreadable parties" => Info("[{\"MEMBERS\":7"),
            "no parties" => Info("[]"),
            "no information" => "",
            _ => null,
        });
        switch (how)
        {
            case "declined by the player":
                Pass(1.5);
                Assert.False(SaysThatItWaits());
                Click(Popup + "/Window/Decline");
                Assert.Contains($"dungeon.cancel_dungeon {Mill}", Server.Calls);
                break;
            case "declined by another during the countdown":
                Matches.MatchCanceled("p2", Mill, 0, "DUNGEON");
                break;
            case "declined by another after it":
                Pass(6);
                Assert.Contains("dungeon.enter_dungeon", Server.Calls);
                Assert.True(SaysThatItWaits());
                Matches.MatchCanceled("p2", Mill, 0, "DUNGEON");
                break;
            case "wait cancelled":
                Matches._MatchCancel("DUNGEON", Mill);
                break;
            case "entry refused":
                Pass(6);
                Server.Answer("dungeon.enter_dungeon", error: RkErrors.ERR_CODE_DUNGEON_ENTER_FAIL);
                break;
            case "let in without a match":
                Pass(6);
                Matches.MATCHED_MODE = null;
                Dungeons.beginDungeon();
                break;
            case "entry without an answer":
                Pass(31);
                break;
        }
        Pass(6);
        Assert.False(KBattleScript.IsHoldLoading());
        Assert.False(World.Find(Popup).Alive());
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("user.enter_field", StringComparison.Ordinal));

        static bool SaysThatItWaits() => World.Find(Popup + "/Window/Wait").Alive();
    }

    [Fact]
    public void A_match_that_falls_through_before_it_is_described_is_never_announced()
    {
        Matches.MatchStart("DUNGEON", Mill, false);
        Matches.GetMatchInfo("7");
        Matches.MatchCanceled("p2", Mill, 0, "DUNGEON");
        Server.Answer("match.get_match_info", $"\"_0\":{VLJson.ToJson(Info())}");
        Step(3);
        Assert.False(World.Find(Popup).Alive() || KBattleScript.IsHoldLoading());
        Find("8");   // The next match must be announced despite the cancelled one.
        Assert.True(World.Find(Popup).Alive());
    }

    [Theory]
    [InlineData(0, "종달새", false, "[방앗간 지하실] 매칭이 취소되었습니다.")]
    [InlineData(0, "p2", false, "<p2>님의 요청으로 [방앗간 지하실] 매칭이 취소되었습니다.")]
    [InlineData(8, "p2", true, "<p2>님의 요청으로 [방앗간 지하실] 입장이 취소되었습니다.")]
    [InlineData(0, "p9", false, "상대방이 취소하여 대기열로 돌아갑니다.")]
    [InlineData(1, "종달새", false, "매칭 불가 지역으로 이동하여 매칭이 취소되었습니다.")]
    [InlineData(1, "p9", false, "<p9>님이 매칭 불가 지역으로 이동하여 매칭이 취소되었습니다.")]
    [InlineData(2, "p2", false, "<p2>님이 아직 준비가 되지 않아 취소되었습니다.")]
    [InlineData(2, "종달새", false, "응답하지 않아 매칭이 취소되었습니다.")]
    [InlineData(2, "p9", false, "상대방이 응답이 없어 대기열로 돌아갑니다.")]
    [InlineData(4, "p2", true, "파티 정보가 변경되어 [방앗간 지하실] 입장이 취소되었습니다.")]
    [InlineData(5, "p2", false, "파티원의 길드정보가 변경되어 [방앗간 지하실] 매칭이 취소되었습니다.")]
    [InlineData(6, "p2", false, "파티원이 영웅을 교체하여 [방앗간 지하실] 매칭이 취소되었습니다.")]
    [InlineData(7, "p2", false, "입장이 제한되어 [방앗간 지하실] 입장이 취소되었습니다.")]
    public void The_player_reads_why_a_match_fell_through(int type, string who, bool isDirect, string expected)
    {
        MainDataManager.getPartyDataManager()!.CURRENT_PARTY = new()
        {
            PARTY_ID = "1",
            MEMBERS =
            [
                new() { UserInfo = new() { USER_SEQ = 1, USER_NAME = "종달새" } },
                new() { UserInfo = new() { USER_SEQ = 2, USER_NAME = "p2" } },
            ],
        };
        Matches.MatchStart("DUNGEON", Mill, true);
        Matches.IS_DIRECT = isDirect;
        Matches.MatchCanceled(who, Mill, type, "DUNGEON");
        Step();
        Assert.Equal(expected, Read("ToastAlertPopup"));
        Assert.True(Matches.IsWaiting("DUNGEON", Mill));
    }

    [Fact]
    public void Waits_are_kept_in_order_and_taken_away_one_by_one()
    {
        Assert.Equal("00:00", new rk.Mode("DUNGEON", Mill, "NORMAL").MATCHING_TIME_DP);
        Matches.MatchStart("DUNGEON", Mill, true);
        Matches.MatchStart("DUNGEON", Mill, true);
        Matches.getWaitings()[0].S_AT = DateTime.Now - new TimeSpan(1, 2, 3);
        Assert.Matches("^01:02:0[3-9]$", new rk.Mode("DUNGEON", Mill, "NORMAL").MATCHING_TIME_DP);
        Matches._MatchCancel("DUNGEON", 0);
        Assert.Equal(2, Matches.getWaitings().Count);
        Matches._MatchCancel("DUNGEON", Mill);
        Assert.Equal(Assert.Single(Matches.getWaitings()).S_AT, Matches.GetOldestAt());
        Assert.StartsWith("00:0", new rk.Mode("DUNGEON", Mill, "").MATCHING_TIME_DP);
        Matches.ClearMatching();
        Assert.False(Matches.IsWaiting("DUNGEON", Mill));
    }

    [Fact]
    public void The_time_of_a_wait_is_right_from_its_first_moment()
    {
        var status = new SceneObject("Status").AddComponent<MatchingStatusController>();
        var time = status.WaitingTime = status.Object.AddComponent<Label>();
        status.Object.SetActive(false);   // It belongs to no screen.
        Matches.MatchStart("DUNGEON", Mill, true);
        Matches.getWaitings()[0].S_AT = DateTime.Now - TimeSpan.FromSeconds(70);
        status.checkToggleValue();
        Assert.StartsWith("01:1", time.text);
        Matches.ClearMatching();
        status.checkToggleValue();
        Assert.Equal("00:00", time.text);
    }

    [Fact]
    public void Each_loading_push_replaces_who_is_ready()
    {
        Assert.False(Dungeons.readyUser(100));
        Dungeons.setReadyToFight("100,200");
        Assert.True(Dungeons.readyUser(100) && Dungeons.readyUser(200) && !Dungeons.readyUser(300));
        Dungeons.setReadyToFight("300");
        Assert.Equal((false, true), (Dungeons.readyUser(100), Dungeons.readyUser(300)));
    }

    [Fact]
    public void The_loading_screen_marks_who_has_arrived_and_tells_when_the_player_has()
    {
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(1101);
        MainDataManager.getPartyDataManager()!.MODE_PARTY = VLJson.ToObject<rk.PartyInfo[]>(Parties([1, 2, 3]))[0];
        LoadingController.SetLoading(true);
        Step(3);
        Assert.Equal("", Ready());
        Dungeons.setReadyToFight("2,3");
        Assert.Equal("2 3", Ready());
        Assert.DoesNotContain("dungeon.ready_dungeon", Server.Calls);
        LoadingController.SetLoading(false);
        Step(3);
        Assert.Single(Server.Calls, call => call == "dungeon.ready_dungeon");

        static string Ready() => string.Join(' ', World.FindComponents<ModeReadyController>()
            .Where(portrait => portrait.ReadyLayer!.ActiveInHierarchy).Select(portrait => portrait.Bound<rk.PartyUserInfo>()!.Seq));
    }

    // The player can enter the mill's cellar 3 times a day. He can buy 2 more entries, for 5 and 10 red gems.
    [Fact]
    public void A_mode_tells_its_entries_and_what_one_more_costs()
    {
        var mode = new rk.Mode("DUNGEON", Mill, "NORMAL");
        Assert.Equal((3, "3 / 3", true, 5),
            (mode.DP_TRY_COUNT, mode.TOTAL_AND_DP_TRY_COUNT, mode.HAVE_TRY_COUNT, mode.COST_VALUE_NOW));
        Assert.Equal(15, mode.Calc_COST_VALUE(2));
        Assert.Equal("충전 가능 횟수 (2)", mode.TOTAL_AND_DP_CHARGE_TRY_COUNT);
        MainDataManager.getTryCountDataManager()!.loadAllTryCount(null);
        var used = VLJson.ToJson(new[] { Used(Mill, 3), Used(Mill + 10, 2) });
        Server.Answer("tryCount.load_all_try_count", $"\"_0\":true,\"_1\":{used}");
        Assert.Equal((0, false, false), (mode.DP_TRY_COUNT, mode.HAVE_TRY_COUNT, mode.CAN_CHARGE));
        Assert.Equal("금일 입장 불가", mode.TOTAL_AND_DP_CHARGE_TRY_COUNT);
        Assert.Equal(("정예 토벌대", "", "DUNGEON_NORMAL"),
            (new rk.Mode("RAID", 0, "HARD").DP_MODE_TYPE, new rk.Mode("PVP", 0, "HARD").DP_MODE_TYPE, mode.KEY));

        static rk.UserTryCnt Used(int idx, int count) => new()
        {
            USER_SEQ = 1, APPLY_SEQ = 1, APPLY_TYPE = "USER", TRY_CNT_IDX = idx, CNT = count,
            RESET_AT_UNIX = DateTimeOffset.UtcNow.AddDays(1).ToUnixTimeSeconds(),
        };
    }
}
