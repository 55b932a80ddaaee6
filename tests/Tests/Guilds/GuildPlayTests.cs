using Larkfield.LocalWorld;
using Larkfield.Tests.Social;
using RC;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the guild screens by clicking through them, while another player acts through server calls.
/// Screenshots go to build/pictures.</summary>
public sealed class GuildPlayTests : CompanyPlayTest
{
    const string Root = "UI Root (Guild)/", Home = Root + "Own/Home/", Finder = Root + "None/Finder/";

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(0.5);
    }

    void Open(string path)
    {
        PopupManager.showPopup("GameMenu");
        Tap("GameMenu/Window/Folk/Entries/Guild");
        PlayUntil(() => Shown(path) != null, path);
        Play(0.5);
    }

    [Fact]
    public void A_member_attends_donates_and_visits_the_town()
    {
        Enter("member");
        Open(Home + "Info");
        Picture("guild-info");
        Tap(Home + "Info/Right/Attendance/Own/Open/Attend");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => !Guilds.isAttendancable(), "attendance");
        Tap(Home + "Info/Right/Attendance/Rewards");
        Picture("guild-attendance");
        Tap("GuildAttRewardListPopup/Window/Close");
        var own = Guilds.getUserGuild().GUILD_SEQ;
        Server.Store.Use(tx => tx.FindOrAdd<GuildGoals>(own).Values[23402] = 12_000);
        Tap(Home + "Info/Right/Places/Entries/Goals");
        PlayUntil(() => Shown("GuildGoalsPopup/Window/List/View/Grid/GuildGoalSlot") != null, "goals");
        Picture("guild-goals");
        const string goals = "GuildGoalsPopup/Window/List/View/Grid";
        Shown(goals)!.Children.First(
            slot => slot.GetComponent<DataMapper>()!.data is rk.UserAchievement { ACHIEVEMENT_IDX: 23402 }).Name = "Chest";
        Tap(goals + "/Chest/Ready/Take");
        PlayUntil(() => Shown("AchieveReceivePopup/Window/Ok") != null, "reward");
        Play(0.5);
        Picture("guild-reward");
        Tap("AchieveReceivePopup/Window/Ok");
        Assert.Equal(30, Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GTK")));
        PlayUntil(() => !Shown(goals)!.Children.Any(slot => slot.Find("Ready/Take") is { ActiveInHierarchy: true }), "next goal");
        Tap("GuildGoalsPopup/Window/Close");
        Tap(Home + "Info/Left/Donate");
        Picture("guild-donation");
        Tap("GuildDonationPopup/Window/Close");
        Tap(Home + "MembersTab");
        Picture("guild-members");
        Tap(Home + "Members/List/View/Grid/GuildMemberSlot");
        Picture("guild-member");
        Tap("GuildMemberInfoPopup/Window/Close");
        Tap(Home + "InfoTab");
        Tap(Home + "Info/Town");
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN" && IsInField, "town");
        Play(2);
        Picture("guild-town");
    }

    // A found match or the result of a dungeon closes all windows before the change begins.
    [Theory]
    [InlineData("GUILD_APPOINTED", false)]
    [InlineData("GUILD_APPOINTED", true)]
    [InlineData("GUILD_KICKED", false)]
    public void News_that_a_change_of_field_closes_comes_again(string type, bool isClosedBefore)
    {
        const string news = "NormalAlertPopup/Body/";
        const int meadow = 1002;
        Enter("member");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Push(new(type) { IntValue = 1 }));
        PlayUntil(() => Shown(news + "Message") != null, "news", 5);
        if (isClosedBefore)
        {
            PopupManager.close(isAll: true);
            Play(0.1);
        }
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == meadow && Shown(news + "Message") != null, "news again", 5);
        Tap(news + "Window/Ok");
        Play(1);
        Assert.Null(Shown(news + "Message"));
    }

    [Fact]
    public void The_game_begins_also_when_the_world_says_nothing_about_guilds()
    {
        Switches.Next(new() { Method = "guild.get_guild_info", Body = """{"Err":null,"Value":{"_0":false}}""" });
        Enter("member");
        Assert.True(IsInField);
        Assert.Equal(0, Guilds.getUserGuild().GUILD_SEQ);
    }

    // Adds another player to the world, with enough levels and gold to join a guild.
    long Neighbour(string pid, string name)
    {
        var seq = Outside.CreatePlayer(pid, name);
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(seq);
            QuestStates.OpenAll(player);
            player.Grant(Goods.Exp(1_000_000), new("TEST"), WhenFull.Drop);
            player.Grant(new("GLD", 200_000), new("TEST"), WhenFull.Drop);
            player.GoOnline();
        });
        return seq;
    }

    [Fact]
    public void A_player_founds_a_guild_takes_people_in_and_runs_it()
    {
        Enter("veteran");
        var (rival, applicant) = (Neighbour("rival", "마루"), Neighbour("applicant", "달래"));
        Server.Call<guild.create_guild_res>(rival, "마루길드", "APPROVE");
        Open(Finder + "Search/Recommended/List/View/Grid/GuildSlot");
        Picture("guild-finder");
        Tap(Finder + "Search/Recommended/List/View/Grid/GuildSlot");
        Picture("guild-other");
        Tap("OtherGuildInfoPopup/Window/Guest/Free/Join");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap("OtherGuildInfoPopup/Window/Close");
        Server.Call<guild.reject_request_res>(rival, UserSeq);
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap(Finder + "Search/Recommended/List/View/Grid/GuildSlot/Free/Join");   // Who was refused can ask again.
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap(Finder + "AnswersTab");
        PlayUntil(() => Shown(Finder + "Answers/Asked/List/View/Grid/GuildAskedSlot") != null, "request");
        Picture("guild-answers");

        Tap(Finder + "FoundTab");
        Tap(Finder + "FoundPage/Charter/Input");
        TypeHangul("종달길드");
        Picture("guild-found");
        Tap(Finder + "FoundPage/Charter/Make");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Home + "Info/Banner/Name") != null, "guild");
        var seq = Guilds.getUserGuild().GUILD_SEQ;
        Assert.Empty(Server.Call<guild.get_guild_req_member_list_res>(rival, Server.Store.Use(
            // Founding a guild must have withdrawn the player's request to join the rival's guild.
            tx => tx.GetPlayer(rival).Guild()!.Seq), "REQUESTED").list!);
        Tap(Home + "Info/Left/Donate");
        PlayUntil(() => Shown("ToastAlertPopup") != null, "refusal");
        Assert.Equal(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_JOIN_TODAY], Read("ToastAlertPopup"));

        Tap(Home + "Staff/Tabs/ManageTab");
        Tap(Home + "Manage/Rules/JoinType");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap(Home + "Manage/Notice/Paper");
        TypeHangul("저녁에 만나요");
        Tap(Home + "Manage/Notice/Save");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Picture("guild-manage");
        Assert.Equal(("APPROVE", "저녁에 만나요"), (Guilds.getUserGuild().JOIN_TYPE, Guilds.getUserGuild().NOTICE));
        Tap(Home + "Manage/Emblem");
        PlayUntil(() => Guilds.getEmblemList().Count > 0, "emblems");
        Picture("guild-emblems");
        Tap("GuildEmblemListPopup/Window/Close");

        MainDataManager.userInfoMgr!.loadUserInfoBySeq(applicant, 0, () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
        PlayUntil(() => Shown("UserDetailPopup/Window/GuildInvite/On") != null, "details");
        Play(0.5);
        Picture("guild-invite");
        Tap("UserDetailPopup/Window/GuildInvite/On");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Server.Call<guild.reject_invite_res>(applicant, seq);
        Server.Call<guild.request_join_res>(applicant, seq, applicant, "U", "");
        Tap(Home + "Staff/Tabs/RequestsTab");
        PlayUntil(() => Shown(Home + "Requests/Asking/List/View/Grid/GuildAskingSlot") != null, "applicant");
        Picture("guild-requests");
        Tap(Home + "Requests/Asking/List/View/Grid/GuildAskingSlot/Accept");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Guilds.IsGuildMember(applicant), "member");

        Tap(Home + "Staff/Tabs/ManageTab");
        Tap(Home + "Manage/Rules/Appoint");
        Tap("AppointSubGuildLeaderPopup/Window/List/View/Grid/GuildVolunteerSlot");
        Picture("guild-appoint");
        Tap("AppointSubGuildLeaderPopup/Window/Appoint");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Guilds.getUserGuild().SUB_MASTER_SEQ == applicant, "sub-master");

        Tap(Home + "MembersTab");
        Picture("guild-two");
        Tap(Home + "Members/List/View/Grid/GuildMemberSlot");
        Tap("GuildMemberInfoPopup/Window/Self/Leave");   // A master can't leave, and must be told so.
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap("GuildMemberInfoPopup/Window/Close");
        Shown(Home + "Members/List/View/Grid")!.Children.First(
            slot => slot.GetComponent<DataMapper>()!.data is rk.GuildMember { IS_USER: "N" }).Name = "Other";
        Tap(Home + "Members/List/View/Grid/Other");
        Picture("guild-other-member");
        Tap("GuildMemberInfoPopup/Window/Others/Master/Kick");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => !Guilds.IsGuildMember(applicant), "farewell");
        Tap(Home + "Staff/Tabs/ManageTab");
        Tap(Home + "Manage/Rules/Close");
        Tap("GuildEndPopup/Body/Window/Ok");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Finder + "SearchTab") != null, "end");

        // Join the other guild, which has invited the player. Its screen must open at the first page, although he last saw
        // the management page.
        Server.Call<guild.request_join_res>(rival, Server.Store.Use(tx => tx.GetPlayer(rival).Guild()!.Seq), UserSeq, "G", "");
        PlayUntil(() => Guilds.getInvitedGuildList().Count > 0, "invitation");
        Tap(Finder + "Search/Recommended/List/View/Grid/GuildSlot");
        Tap("OtherGuildInfoPopup/Window/Guest/Free/Join");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Home + "Info/Banner/Name") != null, "first page");
        Assert.True(Shown(Home + "InfoTab")!.GetComponent<Toggle>()!.value);
        Assert.Null(Shown(Home + "Manage"));
    }

    // The guild has enough gold, and enough members who checked in yesterday for the reward.
    [Fact]
    public void A_master_takes_the_reward_raises_the_guild_and_changes_its_emblem()
    {
        Enter("veteran");
        Server.Call<guild.create_guild_res>(UserSeq, "종달길드", "IMMEDIATE");
        var seq = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Guild()!.Seq);
        foreach (var (pid, name) in new[] { ("first", "달래"), ("second", "마루") })
            Server.Call<guild.request_join_res>(Neighbour(pid, name), seq, UserOf(pid), "U", "");
        foreach (var member in Server.Store.Use(tx => tx.Find<Guild>(seq)!.Members.ConvertAll(member => member.UserSeq)))
            Server.Call<guild.check_attendance_res>(member, seq);
        Server.Store.Use(tx =>
        {
            tx.Find<Guild>(seq)!.Earn(gold: 100_000, exp: 100_000);
            tx.MoveClock(TimeSpan.FromDays(1));
            return 0;
        });

        var tokens = Tokens();
        Open(Home + "Info/Right/Attendance/Own/Earned/Waiting/Reward/Some/Take");
        Picture("guild-earned");
        Tap(Home + "Info/Right/Attendance/Own/Earned/Waiting/Reward/Some/Take");
        PlayUntil(() => Shown("GuildAttRecieveRewardPopup/Window/Ok") != null, "reward");
        Play(0.5);
        Picture("guild-attendance-reward");
        Tap("GuildAttRecieveRewardPopup/Window/Ok");
        Assert.Equal(tokens + 30, Tokens());
        PlayUntil(() => Shown(Home + "Info/Right/Attendance/Own/Earned/Taken/Text") != null, "end of the reward");

        Tap(Home + "Staff/Tabs/ManageTab");
        Tap(Home + "Manage/Rules/LevelUpNow/LevelUp");
        Picture("guild-level-asked");
        RaiseOnSlowLine(seq);
        Play(0.5);
        Picture("guild-level");
        Play(3);
        Tap(Home + "Manage/Emblem");
        PlayUntil(() => Guilds.getEmblemList().Count > 6, "emblems of the second level");
        Play(0.5);
        Shown("GuildEmblemListPopup/Window/List/View/Grid")!.Children[2].Name = "Wheat";
        Tap("GuildEmblemListPopup/Window/List/View/Grid/Wheat");
        Picture("guild-emblem-chosen");
        Tap("GuildEmblemListPopup/Window/Use");
        Play(0.5);
        Tap("NormalAlertPopup/Body/Window/Ok");
        Assert.Equal(3, Guilds.getUserGuild().EMBLEM_IDX);

        Tap(Home + "InfoTab");
        Tap(Home + "Info/Right/Places/Entries/Store");
        PlayUntil(() => Shown("UI_Store") != null, "store");
        Play(1);
        Picture("guild-store");
    }

    // Raises the guild on a slow line. The player has been asked already, but another member raises it first.
    void RaiseOnSlowLine(long seq)
    {
        const string Ok = "NormalConfirmPopup2/Body/Window/Ok";
        Server.Store.Use(tx =>
        {
            tx.Find<Guild>(seq)!.Rise(exp: 0, gold: 0);
            tx.Find<Guild>(seq)!.Tell(new("GUILD_UPDATE"));
        });
        PlayUntil(() => Guilds.getUserGuild().LEVEL == 2, "other member's level");
        Click(Ok);   // The question named the old price, so the player is asked again.
        Play(0.5);
        Assert.Equal(2, Server.Store.Use(tx => tx.Find<Guild>(seq)!.Level));

        var answer = new TaskCompletionSource();
        Switches.Next(new() { Method = "guild.get_guild_info", After = answer.Task });
        IsReplyHeldBack = true;
        Click(Ok);
        Play(0.5);
        Click(Home + "Manage/Rules/LevelUpNow/LevelUp");
        Play(0.5);
        Assert.Null(Shown(Ok));
        answer.SetResult();
        IsReplyHeldBack = false;
        PlayUntil(() => Guilds.getUserGuild().LEVEL == 3, "level");
    }

    long Tokens() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GTK"));
    long UserOf(string pid) => Server.Store.Use(tx => LocalWorld.Player.OfAccount(tx, pid).First().UserSeq);

    [Fact]
    public void One_who_attended_alone_earns_nothing_and_the_gate_leads_out_of_the_town()
    {
        Enter("member");
        Server.Call<guild.check_attendance_res>(UserSeq, Server.Store.Use(tx => tx.GetPlayer(UserSeq).Guild()!.Seq));
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromDays(1)));
        Open(Home + "Info/Right/Attendance/Own/Earned/Waiting/Reward/None/Text");
        Picture("guild-too-few");
        Tap(Home + "Info/Town");
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN" && IsInField, "town");
        for (var steps = 0; steps < 10 && MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN"; steps++)
            Hold(Key.W, 1);
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == 1001 && IsInField, "way out", 5);
    }
}
