using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the server's guild rules: who may do what, and what happens when two players act at the same
/// time.</summary>
public sealed class GuildTests : WorldTest
{
    const int Plenty = 10_000_000;
    readonly long friend, stranger;

    public GuildTests() => (friend, stranger) = (Grown("friend", "달래"), Grown("stranger", "마루", worldId: 2));

    // Creates a player of level 30 with all features unlocked, and brings the test's own player to the same state.
    long Grown(string pid, string name, int worldId = 1)
    {
        var seq = Local.CreatePlayer(pid, name, worldId);
        foreach (var grown in (long[])[UserSeq, seq])
            Server.Store.Use(tx =>
            {
                var player = tx.GetPlayer(grown);
                if (player.IsOnline)
                    return;
                QuestStates.OpenAll(player);
                player.Grant(new("GLD", Plenty), new("TEST"), WhenFull.Drop);
                player.Grant(Goods.Exp(Plenty), new("TEST"), WhenFull.Drop);
                player.GoOnline();
            });
        return seq;
    }

    T Call<T>(long userSeq, params object?[] arguments) where T : struct => Server.Call<T>(userSeq, arguments);
    int Refused<T>(long userSeq, params object?[] arguments) where T : struct
        => Assert.Throws<CallError>(() => Call<T>(userSeq, arguments)).Code;

    long GuildOf(long userSeq) => Call<guild.get_guild_info_res>(userSeq).guildInfo!.GUILD_SEQ;
    int RankOf(long userSeq) => Call<guild.get_guild_info_res>(userSeq).myGuildMemberInfo!.STAFF_LEVEL;

    long Found(string name = "종달길드", string joinType = "APPROVE")
    {
        Call<guild.create_guild_res>(UserSeq, name, joinType);
        return GuildOf(UserSeq);
    }

    void Admit(long seq, long userSeq)
    {
        Call<guild.request_join_res>(userSeq, seq, userSeq, "U", "");
        Call<guild.accept_request_res>(UserSeq, userSeq);
    }

    // They have no party, so the search alone must keep them from fighting against each other.
    [Fact]
    public void Members_of_one_guild_who_look_for_a_guild_war_at_once_fight_side_by_side()
    {
        Admit(Found(), friend);
        Call<guild.create_guild_res>(stranger, "까치길드", "APPROVE");
        Time.Advance(TimeSpan.FromDays(1));
        foreach (var seeker in (long[])[UserSeq, friend, stranger])
            Call<pvp.wait_pvp_res>(seeker, "GUILD_WAR");
        Time.Advance(TimeSpan.FromSeconds(6));
        Server.Store.Use(Matchmaker.Update);
        Assert.Equal([[UserSeq, friend], [stranger]], Read(player => player.Match()!.Teams));
    }

    // In a world that was begun without dolls, a player can take the name of a guild of theirs.
    [Fact]
    public void Dolls_dont_take_over_a_players_guild()
    {
        var seq = Found("달빛산책");
        Server.Store.Use(tx => Enumerable.Range(0, Doll.Count).Select(number => tx.GetPlayer(Doll.Find(tx, number))).ToList()
            .ForEach(doll => doll.Did(new SignedIn())));
        Assert.Equal([UserSeq], Server.Store.Use(tx => tx.Find<Guild>(seq)!.Members.ConvertAll(member => member.UserSeq)));
    }

    [Fact]
    public void A_guild_is_founded_joined_led_and_left_and_outlasts_a_restart()
    {
        var gold = Balance();
        var seq = Found();
        Assert.Equal(gold - 50_000, Balance());
        Assert.Equal((2, "종달길드"), (RankOf(UserSeq), Call<guild.get_guild_info_res>(UserSeq).guildInfo!.NAME));
        Assert.True(Call<guild.check_guild_name_res>(friend, "종달길드").result);

        Assert.Equal("APPROVE", Call<guild.request_join_res>(friend, seq, friend, "U", "").joinType);
        Assert.Equal(friend, Assert.Single(Call<guild.get_guild_req_member_list_res>(UserSeq, seq, "REQUESTED").list!).USER_SEQ);
        Assert.Equal(seq, Assert.Single(Call<guild.get_user_guild_req_res>(friend, "REQUESTED").list!).GUILD_SEQ);
        Call<guild.accept_request_res>(UserSeq, friend);
        Assert.Equal(RkErrors.ERR_CODE_GUILD_IS_OPERATED, Refused<guild.accept_request_res>(UserSeq, friend));
        Assert.Equal(seq, GuildOf(friend));

        Assert.Equal([seq], Call<guild.recommend_guild_res>(stranger).list!.Select(guild => guild.GUILD_SEQ));
        Call<guild.request_join_res>(UserSeq, seq, stranger, "G", "");
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_INVITED, Refused<guild.request_join_res>(stranger, seq, stranger, "U", ""));
        Call<guild.accept_invite_res>(stranger, seq);
        Call<guild.appoint_position_res>(UserSeq, seq, friend, 1);
        // There can be only one sub-master, so this demotes the friend.
        Call<guild.appoint_position_res>(UserSeq, seq, stranger, 1);
        Assert.Equal((0, 1), (RankOf(friend), RankOf(stranger)));

        Assert.Equal(RkErrors.ERR_CODE_GUILD_MASTER_LEAVE_DENIED, Refused<guild.leave_guild_res>(UserSeq));
        Assert.Equal(RkErrors.ERR_CODE_GUILD_CANNOT_DELETE, Refused<guild.delete_guild_res>(UserSeq, seq));
        Local.Restart();
        Call<guild.appoint_position_res>(UserSeq, seq, friend, 2);
        Assert.Equal((0, 2, 1), (RankOf(UserSeq), RankOf(friend), RankOf(stranger)));
        Call<guild.leave_guild_res>(UserSeq);
        Call<guild.kick_member_res>(friend, seq, stranger);
        Call<guild.delete_guild_res>(friend, seq);
        Assert.Equal((0, 0, 0), (GuildOf(UserSeq), GuildOf(friend), GuildOf(stranger)));
        Assert.False(Call<guild.check_guild_name_res>(friend, "종달길드").result);
    }

    // The server must check permissions by itself, whatever the client sends.
    [Theory]
    [InlineData(0, false, false)]
    [InlineData(1, true, false)]
    [InlineData(2, true, true)]
    public void Each_rank_has_its_rights_and_strangers_have_none(int rank, bool isStaff, bool isMaster)
    {
        var seq = Found();
        Admit(seq, friend);
        if (rank > 0)
            Call<guild.appoint_position_res>(UserSeq, seq, friend, rank);
        Server.Store.Use(tx => tx.Find<Guild>(seq)!.Earn(gold: Plenty, exp: Plenty));
        (bool IsAllowed, Action Act)[] acts =
        [
            (isStaff, () => Call<guild.set_notice_res>(friend, "안녕")),
            (isStaff, () => Call<guild.set_join_type_res>(friend, "APPROVE")),
            (isStaff, () => Call<guild.guild_level_up_res>(friend, seq)),
            (isStaff, () => Call<guild.get_guild_req_member_list_res>(friend, seq, "REQUESTED")),
            (isStaff, () => Call<guild.request_join_res>(friend, seq, stranger, "G", "")),
            (isStaff, () => Call<guild.cancel_invite_res>(friend, seq, stranger)),
            (isMaster, () => Call<guild.set_emblem_res>(friend, seq, 2)),
            (isMaster, () => Call<guild.appoint_position_res>(friend, seq, UserSeq, 1)),
            (isMaster, () => Call<guild.kick_member_res>(friend, seq, UserSeq)),
            (isMaster, () => Call<guild.delete_guild_res>(friend, seq)),
        ];
        foreach (var (isAllowed, act) in acts)
            if (isAllowed)
                act();
            else
                Assert.Equal(RkErrors.ERR_CODE_GUILD_NOT_STAFF, Assert.Throws<CallError>(act).Code);
    }

    [Fact]
    public void Nobody_acts_for_another_guild_or_sees_its_chest()
    {
        var seq = Found();
        Call<guild.create_guild_res>(stranger, "마루길드", "IMMEDIATE");
        Server.Store.Use(tx => tx.Find<Guild>(seq)!.Earn(gold: 500));
        Assert.Equal(500, Call<guild.get_guild_resource_res>(UserSeq, seq).GUILD_GLD);
        foreach (var act in (Action[])
        [
            () => Call<guild.get_guild_resource_res>(stranger, seq), () => Call<guild.get_member_list_res>(stranger, seq),
            () => Call<guild.kick_member_res>(stranger, seq, UserSeq), () => Call<guild.delete_guild_res>(stranger, seq),
            () => Call<guild.guild_level_up_res>(stranger, seq), () => Call<guild.check_attendance_res>(stranger, seq),
        ])
            Assert.Equal(RkErrors.ERR_CODE_GUILD_NOT_THIS_GUILD_MEMBER, Assert.Throws<CallError>(act).Code);
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused<guild.request_join_res>(friend, seq, UserSeq, "U", ""));
        Assert.Equal(0, Call<guild.get_other_guild_info_res>(stranger, seq).guildInfo!.GUILD_GLD);
        Assert.True(Call<user.send_chat_msg_res>(UserSeq, "GD", 0L, "다들 안녕", "").ret);
        Assert.False(Call<user.send_chat_msg_res>(friend, "GD", 0L, "누구 있어요?", "").ret);   // The friend is in no guild.
    }

    [Fact]
    public void Of_two_who_want_the_last_seat_or_a_name_at_once_one_gets_it()
    {
        static int Succeeded(params Action[] acts) => Task.WhenAll(acts.Select(act => Task.Run(() =>
        {
            try
            {
                act();
                return 1;
            }
            catch (CallError)
            {
                return 0;
            }
        }))).Result.Sum();

        Assert.Equal(1, Succeeded(() => Call<guild.create_guild_res>(friend, "Lark", "IMMEDIATE"),
            () => Call<guild.create_guild_res>(stranger, "lark", "IMMEDIATE")));
        var (owner, other) = GuildOf(friend) != 0 ? (friend, stranger) : (stranger, friend);
        var seq = GuildOf(owner);
        Server.Store.Use(tx =>
        {
            var guild = tx.Find<Guild>(seq)!;
            while (guild.Members.Count < tx.Tables.Number("GUILD_MAX_MEMBER") - 1)
                guild.Members.Add(new() { UserSeq = 1_000_000 + guild.Members.Count });
        });
        Assert.Equal(1, Succeeded(() => Call<guild.request_join_res>(UserSeq, seq, UserSeq, "U", ""),
            () => Call<guild.request_join_res>(other, seq, other, "U", "")));
    }

    [Theory]
    [InlineData("달", RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME_LENGTH)]
    [InlineData("아홉글자나되는길드", RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME_LENGTH)]
    [InlineData("달 래", RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME)]
    [InlineData("ㅋㅋㅋ", RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME)]
    [InlineData("lark\n", RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME)]
    public void A_bad_name_is_refused_and_costs_nothing(string name, int code)
    {
        var gold = Balance();
        Assert.Equal(code, Refused<guild.create_guild_res>(UserSeq, name, "IMMEDIATE"));
        Assert.Equal(gold, Balance());
    }

    [Fact]
    public void Who_is_put_out_of_a_guild_doesnt_stay_in_its_town()
    {
        var seq = Found();
        Admit(seq, friend);
        foreach (var member in (long[])[UserSeq, friend])
            Call<user.enter_guild_res>(member);
        var town = Server.Battles.ServerOf(UserSeq);
        Assert.Equal(town, Server.Battles.ServerOf(friend));
        Call<guild.kick_member_res>(UserSeq, seq, friend);
        Server.Store.Use(GuildTimetable.Update);
        // The friend is still in the town: the server moves a former member out only after a delay, because the client
        // normally leaves by itself.
        Assert.Equal(town, Server.Battles.ServerOf(friend));
        Time.Advance(TimeSpan.FromMinutes(1));
        Server.Store.Use(GuildTimetable.Update);
        Assert.NotEqual(town, Server.Battles.ServerOf(friend));
        Assert.Equal(town, Server.Battles.ServerOf(UserSeq));
    }

    [Fact]
    public void Attendance_earns_the_next_day_and_newcomers_donate_from_then_on()
    {
        const int coins = 23101;
        var seq = Found();
        Admit(seq, friend);
        Admit(seq, stranger);
        Assert.Equal(RkErrors.ERR_CODE_GUILD_JOIN_TODAY, Refused<store.buy_product_res>(friend, coins));
        foreach (var member in (long[])[UserSeq, friend, stranger])
            Call<guild.check_attendance_res>(member, seq);
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_ATTENDED, Refused<guild.check_attendance_res>(friend, seq));
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_RECEIVED, Refused<guild.receive_attendance_reward_res>(friend, seq));

        Time.Advance(TimeSpan.FromDays(1));
        var info = Call<guild.get_guild_attendance_info_res>(friend, seq);
        Assert.Equal((0, 3, "N", "Y"), (info.cur_att_cnt, info.past_att_cnt, info.attInfo!.CUR_ATT, info.attInfo.PAST_ATT));
        Call<guild.receive_attendance_reward_res>(friend, seq);
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_RECEIVED, Refused<guild.receive_attendance_reward_res>(friend, seq));
        for (var i = 0; i < 3; i++)
            Call<store.buy_product_res>(friend, coins);
        Assert.NotEqual(0, Refused<store.buy_product_res>(friend, coins));
        Assert.Equal(3000, Call<guild.get_guild_resource_res>(UserSeq, seq).GUILD_GLD);
        // Experience for three attendances and three donations.
        Assert.Equal(600, Call<guild.get_guild_resource_res>(UserSeq, seq).GUILD_EXP);
        Assert.Equal((friend, 3000), Assert.Single(Call<guild.get_donation_list_res>(UserSeq, seq).list!) is var donor
            ? (donor.USER_SEQ, donor.ALL_AMT) : default);
        Assert.Equal(RkErrors.ERR_CODE_GUILD_LACK_OF_EXP, Refused<guild.guild_level_up_res>(UserSeq, seq));

        Time.Advance(TimeSpan.FromDays(2));   // No member checks in on the day between, so there is no reward for it.
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_RECEIVED, Refused<guild.receive_attendance_reward_res>(friend, seq));
    }

    [Fact]
    public void What_members_do_counts_for_all_and_each_takes_the_reward_once()
    {
        const int attendance = 23401;
        var seq = Found();
        Admit(seq, friend);
        for (var day = 0; day < 5; day++)
        {
            foreach (var member in (long[])[UserSeq, friend])
                Call<guild.check_attendance_res>(member, seq);
            Time.Advance(TimeSpan.FromDays(1));
        }
        Assert.Equal((10, 1), Call<quest.get_guild_achievement_res>(friend).list!.Single(goal => goal.ACHIEVEMENT_IDX == attendance)
            is var goal ? (goal.NOW_VALUE, goal.ACHIEVE_ORDER) : default);
        foreach (var member in (long[])[UserSeq, friend])
        {
            Assert.Equal(2, Call<quest.receive_achievement_reward_res>(member, attendance).order);
            Assert.NotEqual(0, Refused<quest.receive_achievement_reward_res>(member, attendance));
        }
        Assert.Equal(RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD, Refused<quest.receive_achievement_reward_res>(stranger, attendance));
        Assert.Empty(Call<quest.get_guild_achievement_res>(stranger).list!);
    }
}
