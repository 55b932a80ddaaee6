using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests how the client processes the server's replies and notifications about guilds.</summary>
public sealed class GuildNewsTests : GameTest
{
    const string Alert = "NormalAlertPopup/Body/", InGuild = """
        "_0":true,"_1":{"GUILD_SEQ":7,"MASTER_SEQ":2,"LEVEL":1},"_2":{"GUILD_SEQ":7,"USER_SEQ":1}
        """;

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    public GuildNewsTests()
    {
        TestTables.Use(
            "STAGE: STAGE_IDX,STAGE_TYPE,STAGE_NAME; 1,LOBBY,다락; 5,GUILD_TOWN,길드 마을",
            "LEVEL_EXP: LVEXP_IDX,LVEXP_KEY,LEVEL,EXP,COST_TYPE,COST_VALUE; 1,GUILD,1,1000,GUILD_GLD,500; 2,GUILD,2,2000,GUILD_GLD,900; 3,GUILD,49,9000,GUILD_GLD,900",
            "REWARD: REWARD_SEQ,SYSTEM_TYPE,SUB_SYSTEM_TYPE,SYSTEM_KEY,REWARD_TYPE,REWARD_VALUE; 1,GUILD_ATTENDANCE,0,10,GTK,20; 2,GUILD_ATTENDANCE,0,5,GTK,9; 3,GUILD_ATTENDANCE,0,5,GTK,10; 4,GUILD_ATTENDANCE,0,20,GTK,40",
            "DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY,CHECK_TYPE,CHECK_VALUE; 1,MAIN_GUILD,0,UNITLV,1");
        MainDataManager.instance!.IsLoadedUIDefault = true;
        MainDataManager.unitMgr!.MAIN_UNIT = new(1) { HERO_IDX = 101, LEVEL = 9 };
    }

    void Join() => Server.Answer("guild.get_guild_info", InGuild);
    int Count(string call) => Server.Calls.Count(c => c.Split(' ')[0] == call);

    static string Member(long seq, bool isThere, int rank, int day, long lastLogin) => $"{{\"USER_SEQ\":{seq},\"STAFF_LEVEL\":{rank}," +
        $"\"JOIN_AT\":\"2026-01-{day:00}T00:00:00Z\",\"USER_INFO\":{{\"USER_SEQ\":{seq},\"USER_NAME\":\"이름{seq}\"," +
        $"\"IS_ONLINE\":{(isThere ? "true" : "false")},\"LAST_LOGIN_AT\":{lastLogin}}}}}";

    [Fact]
    public void A_guild_loads_with_what_belongs_to_it_and_keeps_its_rank()
    {
        var done = 0;
        Guilds.loadGuildInfo(() => done++, loadMember: true);
        Join();
        Assert.Equal((1, 1, 0), (Count("guild.get_member_list"), Count("guild.get_guild_attendance_info"),
            // Only officers of the guild load the list of applicants. The player isn't one, so there is no such call.
            Count("guild.get_guild_req_member_list")));
        Assert.Equal(0, done);
        Server.Answer("guild.get_member_online_cnt", "\"_0\":3");
        Server.Answer("guild.get_guild_tree", "\"_0\":false");
        Assert.Equal((1, "접속 3"), (done, Guilds.getMemberOnlineCnt_cl()));

        Guilds.getUserGuild().GUILD_WAR_RANK = new() { GRADE = 4 };
        Guilds.loadGuildInfo(null, loadMember: false);
        Join();
        Assert.Equal((4, 3), (Guilds.getUserGuild().GUILD_WAR_RANK!.GRADE, Guilds.getUserGuild().ONLINE_MEMBER_CNT));

        Guilds.loadGuildInfo(() => done++, loadMember: true);
        Server.Answer("guild.get_guild_info", "\"_0\":false");
        Assert.Equal((1, 7), (done, Guilds.getUserGuild().GUILD_SEQ));
        Guilds.loadGuildInfo(() => done++, loadMember: true);
        Server.Answer("guild.get_guild_info", "\"_0\":true,\"_1\":{},\"_2\":{}");
        Assert.Equal((2, 0, "", false), (done, Guilds.getUserGuild().GUILD_SEQ, Guilds.getMemberOnlineCnt_cl(), Guilds.IsGuildMember(1)));
    }

    [Fact]
    public void Members_stand_in_their_order_and_come_and_go()
    {
        Guilds.loadGuildInfo(null, loadMember: true);
        Join();
        Server.Answer("guild.get_member_list", "\"_0\":true,\"_1\":[" + string.Join(',',
            Member(6, false, 0, 1, 50), Member(5, false, 2, 1, 90), Member(4, true, 0, 9, 1), Member(3, true, 0, 2, 1),
            Member(8, true, 0, 2, 1), Member(2, true, 1, 20, 1), Member(1, true, 0, 30, 1)) + "]");
        Assert.Equal([1, 2, 3, 8, 4, 5, 6], Guilds.getMemberList().Select(member => member.USER_SEQ));
        Assert.Equal([3], Guilds.getMemberListFiltered("이름3").Select(member => member.USER_SEQ));
        Guilds.updateMemberInfo(2, 1, "100");
        Guilds.updateMemberInfo(3, 1, "not a time");
        Guilds.updateMemberInfo(99, 1, "100");
        var online = Guilds.getUserGuild().ONLINE_MEMBER_CNT;
        Guilds.updateMemberInfo(2, 1, "100");   // The second notification of the same change must have no effect.
        Assert.Equal(online, Guilds.getUserGuild().ONLINE_MEMBER_CNT);
        Assert.Equal([1, 8, 4, 5, 6, 2, 3], Guilds.getMemberList().Select(member => member.USER_SEQ));
    }

    // A notification that arrives during a tutorial is shown once, after the tutorial.
    [Fact]
    public void Delayed_news_is_told_once_when_the_server_has_released_it()
    {
        Guilds.GuildAccepted("종달길드", true);
        Step(5);
        Assert.False(PopupManager.isPopupOn());
        Guilds.ReleaseHoldGuildMessage();
        Server.Answer("guild.release_hold_guild_push_message");
        Step(5);
        Assert.Equal("<종달길드> 길드에 가입되었습니다.", Read(Alert + "Message"));
        Click(Alert + "Window/Ok");
        Assert.Equal(1, Count("guild.get_guild_info"));
        Guilds.ReleaseHoldGuildMessage();
        Server.Answer("guild.release_hold_guild_push_message");
        Step(5);
        Assert.False(PopupManager.isPopupOn());
    }

    sealed class Talk : Component, IQuestDialogue;

    // The talk would take the clicks on it.
    [Fact]
    public void A_new_rank_is_told_after_a_talk_and_only_the_last_one()
    {
        var talk = new SceneObject("Talk");
        talk.AddComponent<Talk>();
        PopupManager._showPopup(talk, "Talk");
        foreach (var rank in (int[])[0, 1])
        {
            Guilds.GuildAppointed(rank);
            Join();
            Server.Answer("guild.get_member_online_cnt", "\"_0\":3");
            Server.Answer("guild.get_guild_tree", "\"_0\":false");
        }
        Step(30);
        Assert.Equal("Talk", Assert.Single(PopupManager.list).Name);
        PopupManager.close(talk);
        Step(30);
        Assert.Equal("부길드장으로 임명되었습니다.", Read(Alert + "Message"));
        Click(Alert + "Window/Ok");
        Step(30);
        Assert.False(PopupManager.isPopupOn());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_is_kicked_in_the_guilds_town_goes_to_the_lobby_once(bool presses)
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(5);
        Guilds.GuildKicked("종달길드", false);
        Step(30);
        Assert.Equal(0, Count("user.enter_lobby"));
        if (presses)
            Click("TimerAlertPopup/Body/Window/Ok");
        Step(400, 1 / 50f);
        Assert.Equal(1, Count("user.enter_lobby"));
    }

    [Theory]
    [InlineData(RkErrors.ERR_CODE_GUILD_ALREADY_IN_GUILD, 1)]
    [InlineData(RkErrors.ERR_CODE_GUILD_IS_OPERATED, 1)]
    [InlineData(RkErrors.ERR_CODE_GUILD_NOT_STAFF, 0)]
    public void A_request_that_was_answered_by_another_leaves_the_list(int error, int gone)
    {
        var (accepted, dropped) = (0, 0);
        Guilds.AcceptRequest(5, () => accepted++, () => dropped++);
        Server.Answer("guild.accept_request", error: error);
        Assert.Equal((0, gone), (accepted, dropped));
    }

    [Fact]
    public void A_guild_shows_its_level_its_experience_and_what_attendance_earns()
    {
        static (int, string, float, string) Exp(int level, long exp, long seq = 7)
            => new rk.Guild { GUILD_SEQ = seq, LEVEL = level, GUILD_EXP = exp } is var g
                ? (g.EXP_PERC, g.EXP_MAX_EXP_DP, g.EXP_SLIDER_DP, g.LEVEL_UP_POSSIBILITY) : default;

        Assert.Equal((99, "999 / 1,000 (99%) ", 0.999f, "N"), Exp(1, 999));
        Assert.Equal((100, "1,500 / 1,000 (100%) ", 1f, "Y"), Exp(1, 1500));
        Assert.Equal((0, "0 / 0", 0f, "N"), Exp(1, 1500, seq: 0));
        Assert.Equal(("MAX", 1f), (Exp(50, 3).Item2, Exp(50, 3).Item3));
        Assert.Equal(50, new rk.Guild { LEVEL = 50 }.NEXT_GUILD_LEVEL);
        Assert.Equal([null, 9, 40], new[] { 4, 7, 25 }.Select(
            came => new rk.Guild { PAST_ATT_CNT = came }.RECEIVE_GUILD_ATT_REWARD?.REWARD_VALUE));
        Assert.Equal([10, 20, 40], new rk.Guild().GUILD_ATT_REWARD_LIST_DP.Select(row => row.REWARD_VALUE));
        Assert.Equal(["즉시 가입", "", ""],
            new[] { "IMMEDIATE", "immediate", null }.Select(type => new rk.Guild { JOIN_TYPE = type }.JOIN_TYPE_NAME));
    }

    // In the other cases, nothing that the player does would put it out.
    [Theory]
    [InlineData("N", 9, false)]
    [InlineData("Y", 4, false)]
    [InlineData("Y", 9, true)]
    public void After_todays_attendance_the_menu_marks_only_a_reward_that_can_be_taken(string before, int members, bool isMarked)
    {
        Guilds.loadGuildInfo(null, loadMember: true);
        Join();
        Server.Answer("guild.get_guild_attendance_info",
            $"\"_0\":1,\"_1\":{members},\"_2\":{{\"CUR_ATT\":\"Y\",\"PAST_ATT\":\"{before}\",\"RWD_DONE\":\"N\"}}");
        PopupManager.showPopup("GameMenu");
        Step(30);
        Assert.Equal(isMarked, World.Find("GameMenu/Window/Folk/Entries/Guild/Dot/Dot").Alive());
    }

    [Theory]
    [InlineData("2026-03-01T14:59:00Z", "2026-03-01T01:00:00Z", true)]   // Both times are on the same day in Korea.
    [InlineData("2026-03-01T15:01:00Z", "2026-03-01T01:00:00Z", false)]   // In Korea, it is already 2 March.
    public void The_day_of_joining_is_the_servers_wherever_the_device_is(string now, string joined, bool isToday)
    {
        SettingProvider.GlobalSetting.SERVER_TIME_ZONE = 32400;
        TimerUtil.setServerTime(DateTimeOffset.Parse(now).ToUnixTimeSeconds());
        Guilds.loadGuildInfo(null, loadMember: false);
        Server.Answer("guild.get_guild_info", InGuild.Replace("\"USER_SEQ\":1}", $"\"USER_SEQ\":1,\"JOIN_AT\":\"{joined}\"}}"));
        Assert.Equal(isToday, Guilds.IsJoinGuildToday());
    }
}
