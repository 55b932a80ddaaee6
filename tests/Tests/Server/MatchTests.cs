using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Server;

/// <summary>Tests how players are matched for a game mode, without the game's client.</summary>
public sealed class MatchTests : WorldTest
{
    const int Stage = 1009;

    // Two made-up game modes. Both have the type "PVP", although the players in `Dungeon` don't fight each other.
    static readonly MatchPlan Dungeon = new("PVP", 1, Stage, SideSize: 3);
    static readonly MatchPlan Duel = new("PVP", 2, Stage, SideSize: 1, Sides: 2) { FirstCamp = 1001 };

    readonly long friend, stranger;

    // Refuses matches for the player "늦둥이", as if his level were too low.
    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        if (player.Name == "늦둥이")
            throw new CallError(RkErrors.ERR_CODE_COMMON_ENTER_LEVEL_ERROR);
    }

    [OnDeed]
    static void Note(Player player, MatchEntered deed) => player.Get<Log>().Entries++;

    [OnDeed]
    static void Note(Player player, MatchLeft deed) => player.Get<Log>().Exits++;

    [Saved("test_match_log")]
    public sealed class Log : PlayerState
    {
        public int Entries, Exits;
    }

    public MatchTests()
    {
        friend = Local.CreatePlayer("friend", "달래");
        stranger = Local.CreatePlayer("stranger", "솔이");
        foreach (var player in (long[])[UserSeq, friend, stranger])
            Server.Store.Use(tx => tx.GetPlayer(player).GoOnline());
    }

    T Of<T>(long userSeq, Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(userSeq)));
    bool Apply(long userSeq, MatchPlan plan, bool isDirect = false) => Of(userSeq, player => player.Apply(plan, isDirect));
    bool IsCalled(long userSeq) => Of(userSeq, player => player.Match() != null);

    void Pass(int seconds)
    {
        for (; seconds > 0; seconds--)
        {
            Time.Advance(TimeSpan.FromSeconds(1));
            for (var i = 0; i < 20; i++)
                Server.Battles.Step();
        }
    }

    void Befriend()
    {
        Server.Call<party.invite_user_res>(UserSeq, friend);
        Server.Call<party.join_party_res>(friend, Of(UserSeq, player => $"{player.Get<PartyMembership>().PartySeq}"));
    }

    [Fact]
    public void A_visitor_of_an_open_party_doesnt_cancel_its_match()
    {
        Befriend();
        Server.Call<party.change_auto_join_res>(UserSeq);
        Apply(UserSeq, Dungeon, isDirect: true);
        Pass(1);
        Assert.True(IsCalled(friend));
        var link = Of(UserSeq, player => $"{player.Party()!.Id}_1002");
        Assert.Throws<CallError>(() => Server.Call<party.join_party_by_ads_res>(stranger, link));
        Assert.True(IsCalled(friend));
    }

    [Fact]
    public void People_meet_all_accept_enter_one_field_and_are_counted_once()
    {
        Assert.True(Apply(UserSeq, Duel));
        // Applying for a match twice, as with a double click, has the same effect as applying once.
        Assert.True(Apply(UserSeq, Duel));
        Pass(8);
        Assert.False(IsCalled(UserSeq));   // Nobody else has applied yet, so there is no match.
        Assert.True(Apply(stranger, Duel));
        Pass(1);
        Assert.True(IsCalled(UserSeq) && IsCalled(stranger));
        // Players can't enter before all have accepted.
        Assert.Throws<CallError>(() => Server.Call<user.enter_field_res>(UserSeq, Stage, 0));

        Assert.True(Server.Call<pvp.enter_pvp_res>(UserSeq)._0);
        Assert.True(Server.Call<pvp.enter_pvp_res>(stranger)._0);
        var fields = new[] { UserSeq, stranger }.Select(seq => Server.Call<user.enter_field_res>(seq, Stage, 0)._2).ToList();
        // A player who enters again, as after a lost connection, must not be counted a second time.
        Server.Call<user.enter_field_res>(UserSeq, Stage, 0);
        Assert.Single(fields.Distinct());
        Assert.Equal((1001u, 1002u), Of(UserSeq, player => (player.Match()!.CampOf(UserSeq), player.Match()!.CampOf(stranger))));
        Assert.Equal((1, 1), (Of(UserSeq, player => player.Get<Log>().Entries), Of(stranger, player => player.Get<Log>().Entries)));

        Change(player => player.Admit(1001));
        Assert.Equal((1, 0), (Of(UserSeq, player => player.Get<Log>().Exits), Of(stranger, player => player.Get<Log>().Exits)));
        Assert.False(IsCalled(UserSeq));
        Of(stranger, player => player.Admit(1001));
        Assert.Equal(0, Server.Store.Use(tx => tx.All<Match>().Count()));
    }

    [Fact]
    public void Who_waited_while_the_disk_was_full_is_matched_when_there_is_room()
    {
        foreach (var player in (long[])[UserSeq, stranger])
            Apply(player, Duel);
        Local.RefuseChanges();
        Pass(2);
        Local.RefuseChanges(false);
        Assert.False(IsCalled(UserSeq));
        Pass(1);
        Assert.True(IsCalled(UserSeq));
    }

    [Fact]
    public void Who_couldnt_accept_or_enter_while_the_disk_was_full_is_asked_again()
    {
        using var client = new BareClient(Server).Open().SignIn(stranger, "stranger");
        foreach (var player in (long[])[UserSeq, stranger])
            Apply(player, Duel);
        Pass(1);
        Server.Call<pvp.enter_pvp_res>(UserSeq);
        FillDiskFor(60, () => Server.Call<pvp.enter_pvp_res>(stranger));
        Assert.True(Server.Call<pvp.enter_pvp_res>(stranger)._0);
        Server.Call<user.enter_field_res>(UserSeq, Stage, 0);
        FillDiskFor(100, () => Server.Call<user.enter_field_res>(stranger, Stage, 0));
        Server.Call<user.enter_field_res>(stranger, Stage, 0);
        client.Ask("user.get_field");
        var asked = client.Pushes.ConvertAll(push => push.GetProperty("Type").GetString());
        Assert.Equal(["MATCH_DONE", "MATCH_DONE", "PVP_ENTER", "PVP_ENTER"], asked.Where(type => type is "MATCH_DONE" or "PVP_ENTER"));
    }

    [Fact]
    public void Who_couldnt_sign_in_again_while_the_disk_was_full_is_still_in_his_party()
    {
        Befriend();
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOffline());
        FillDiskFor(Absences.Longest + 60, () => Server.Store.Use(tx => tx.GetPlayer(friend).GoOnline()));
        Pass(Absences.Longest - 5);
        Assert.NotNull(Of(friend, player => player.Party()));
        Pass(10);
        Assert.Null(Of(friend, player => player.Party()));
    }

    void FillDiskFor(int seconds, Action refused)
    {
        Local.RefuseChanges();
        Assert.Throws<DatabaseException>(refused);
        Pass(seconds);
        Local.RefuseChanges(false);
        Pass(1);
    }

    // Signing out during a duel counts as giving up, unless the player is only signing in again after a crash
    // (`isReplaced`).
    [Theory]
    [InlineData(true, false, 1)]
    [InlineData(true, true, 0)]
    [InlineData(false, false, 0)]
    public void Who_signs_out_gives_up_a_duel_but_not_after_a_crash(bool isDuel, bool isReplaced, int exits)
    {
        foreach (var player in (long[])[UserSeq, stranger])
            Apply(player, isDuel ? Duel : Dungeon);
        Pass(isDuel ? 1 : 8);
        foreach (var player in (long[])[UserSeq, stranger])
            Server.Call<pvp.enter_pvp_res>(player);
        foreach (var player in (long[])[UserSeq, stranger])
            Server.Call<user.enter_field_res>(player, Stage, 0);
        Change(player => player.GoOffline(isReplaced));
        Assert.Equal((exits, exits == 0), (Of(UserSeq, player => player.Get<Log>().Exits), IsCalled(UserSeq)));
        Pass(Absences.Longest + 2);
        Assert.Equal((1, false), (Of(UserSeq, player => player.Get<Log>().Exits), IsCalled(UserSeq)));
    }

    [Fact]
    public void Who_misses_the_end_of_a_match_reads_later_what_it_was_counted_as()
    {
        Apply(UserSeq, Duel);
        Apply(stranger, Duel);
        Pass(1);
        foreach (var player in (long[])[UserSeq, stranger])
            Server.Call<pvp.enter_pvp_res>(player);
        Server.Call<user.enter_field_res>(UserSeq, Stage, 0);
        Change(player => player.GoOffline());
        Pass(130);
        Assert.Contains("진 싸움", Read(player => player.Mailbox().Mails[^1].Text));
    }

    // A killed client counts as online for some minutes, so that its hero is still in the match at the end.
    [Fact]
    public void Who_is_gone_at_the_end_of_a_match_reads_its_result_once()
    {
        const int ring = 1302;
        Change(player => player.Admit(ring));
        Assert.Empty(LettersAfter(secondsToRead: 3));
        Assert.Contains("승리로 끝났어요", Assert.Single(LettersAfter(secondsToRead: null)));
        SignInAgain();
        Assert.Single(Letters());
        Assert.Equal(2, LettersAfter(secondsToRead: 0).Count);   // Closed before the window with the result was open.
        SignInAgain();
        Assert.Equal(2, Letters().Count);

        List<string> LettersAfter(int? secondsToRead)
        {
            Change(player => player.Did(new StageEnded(ring, new(IsWon: true, 60, 1, 1, 1, 0))));
            if (secondsToRead is { } seconds)
            {
                Server.Call<match.get_result_res>(UserSeq, $"{Read(player => player.Get<StageReport>().Number)}");
                Pass(seconds);
            }
            SignInAgain();
            return Letters();
        }

        void SignInAgain()
        {
            Change(player => player.GoOffline(isReplaced: true));
            Change(player => player.GoOnline());
        }

        List<string> Letters() => Read(player => player.Mailbox().Mails.Select(mail => mail.Text)
            .Where(text => text.Contains("자리를 비우신 사이")).ToList());
    }

    [Fact]
    public void Who_declines_waits_no_longer_and_the_others_do()
    {
        Apply(UserSeq, Duel);
        Apply(stranger, Duel);
        Pass(1);
        Server.Call<pvp.enter_pvp_res>(stranger);
        Server.Call<pvp.cancel_pvp_res>(UserSeq, 2);
        Assert.False(IsCalled(UserSeq) || IsCalled(stranger));
        Assert.Equal((false, true), (Of(UserSeq, p => p.IsWaitingFor("PVP", 2)), Of(stranger, p => p.IsWaitingFor("PVP", 2))));

        Apply(friend, Duel);
        Pass(1);
        Server.Call<pvp.enter_pvp_res>(friend);
        Pass(25);   // The time for accepting the match runs out, and the stranger hasn't accepted it.
        Assert.Equal((true, false), (Of(friend, p => p.IsWaitingFor("PVP", 2)), Of(stranger, p => p.IsWaitingFor("PVP", 2))));
    }

    // Otherwise a player could block a mode by declining each match and applying again.
    [Fact]
    public void Who_keeps_others_waiting_in_vain_is_told_to_pause_but_not_his_party()
    {
        Befriend();
        Apply(stranger, Dungeon);
        Apply(UserSeq, Dungeon);
        Pass(1);
        Server.Call<pvp.cancel_pvp_res>(friend, 1);
        Assert.Equal((false, true), (Of(UserSeq, p => p.IsWaitingFor("PVP", 1)), Of(stranger, p => p.IsWaitingFor("PVP", 1))));
        Assert.True(Apply(UserSeq, Dungeon));
        Pass(8);
        // Only the stranger gets a match now, because the friend must pause after cancelling one.
        Assert.Equal((false, true), (IsCalled(UserSeq), IsCalled(stranger)));
        Pass(30);
        Assert.True(IsCalled(UserSeq) && IsCalled(friend));

        Server.Call<party.leave_party_res>(friend);
        Apply(UserSeq, Duel);
        Apply(friend, Duel);
        Pass(1);
        Server.Call<pvp.cancel_pvp_res>(friend, 2);
        Assert.Equal(RkErrors.ERR_CODE_MATCH_BLOCK, Assert.Throws<CallError>(() => Apply(friend, Duel)).Code);
        Pass(30);
        Assert.True(Apply(friend, Duel));
    }

    [Fact]
    public void A_party_neednt_wait_for_its_leader_who_has_signed_out()
    {
        Befriend();
        Change(player => player.GoOffline());
        Assert.True(Apply(friend, Duel));
        Pass(Absences.Longest + 2);
        Assert.Equal((true, true), (Of(friend, p => p.Party() == null), Of(friend, p => p.IsWaitingFor("PVP", 2))));
    }

    [Fact]
    public void The_others_hear_who_has_cancelled_their_partys_wait()
    {
        Befriend();
        using var client = new BareClient(Server).Open().SignIn(friend, "friend");
        Assert.True(Apply(UserSeq, Dungeon));
        Server.Call<pvp.cancel_pvp_res>(UserSeq, 1);
        client.Ask("user.get_field");
        var news = client.Pushes.Find(push => push.GetProperty("Type").GetString() == "MATCH_CANCELED");
        Assert.Equal(Of(UserSeq, player => player.Name), news.GetProperty("Msg").GetString());
    }

    [Fact]
    public void A_member_who_cant_come_along_hears_that_his_party_wanted_to_enter()
    {
        Befriend();
        using var client = new BareClient(Server).Open().SignIn(friend, "friend");
        Of(friend, player => player.Name = "늦둥이");
        Assert.Throws<CallError>(() => Apply(UserSeq, Dungeon));
        client.Ask("user.get_field");
        var news = client.Pushes.Find(push => push.GetProperty("Type").GetString() == "MATCH_CANCELED");
        Assert.Equal((int)Matches.Reason.Refused, news.GetProperty("IntValue2").GetInt32());
    }

    [Fact]
    public void A_leader_hears_again_and_again_for_whom_his_party_waits()
    {
        Befriend();
        using var client = SignedInClient();
        Assert.True(Apply(UserSeq, Dungeon));
        Server.Call<match.set_hold_all_ready_match_res>(friend, 0);
        foreach (var (seconds, notices) in new[] { (8, 1), (10, 1), (10, 2) })
        {
            Pass(seconds);
            client.Ask("user.get_field");
            var heard = client.Pushes.FindAll(push => push.GetProperty("Type").GetString() == "LUA");
            Assert.Equal(notices, heard.Count);
            Assert.Contains(Of(friend, player => player.Name), heard[^1].GetProperty("StringValue2").GetString());
        }
    }

    [Fact]
    public void A_match_isnt_found_between_a_talk_and_the_movie_after_it()
    {
        Befriend();
        Server.Call<match.set_hold_all_ready_match_res>(friend, 0);
        Assert.True(Apply(UserSeq, Dungeon, isDirect: true));
        Pass(2);
        Server.Call<match.release_hold_all_ready_match_res>(friend);
        Pass(1);
        Assert.False(IsCalled(friend));
        Pass(2);
        Assert.True(IsCalled(friend));
    }

    [Fact]
    public void A_party_goes_together_and_a_change_in_it_ends_the_wait()
    {
        Befriend();
        Assert.Equal(RkErrors.ERR_CODE_PARTY_NO_MANAGER, Assert.Throws<CallError>(() => Apply(friend, Dungeon)).Code);
        Assert.False(Apply(UserSeq, Duel));   // The party has too many members for a duel.
        // Unlike in a duel, a party in a dungeon may be larger than `SideSize`.
        Assert.True(Apply(UserSeq, Dungeon with { SideSize = 1 }, isDirect: true));
        Apply(stranger, Dungeon);
        Pass(1);
        // With `isDirect`, the party plays without other players, so `stranger` must not have joined its match.
        Assert.Equal(2, Of(friend, player => player.Match()!.Players.Count()));
        Server.Call<party.leave_party_res>(friend);
        Assert.False(IsCalled(UserSeq) || IsCalled(friend) || Of(UserSeq, player => player.IsWaitingFor("PVP", 1)));

        // Nobody else is left for the match, and this world has no dolls, so `stranger` plays alone.
        Pass(8);
        Assert.Equal([stranger], Of(stranger, player => player.Match()!.Players.ToList()));
    }

    [Fact]
    public void Who_accepts_and_never_comes_in_is_left_behind_and_must_pause()
    {
        Apply(UserSeq, Duel);
        Apply(stranger, Duel);
        Pass(1);
        Server.Call<pvp.enter_pvp_res>(UserSeq);
        Server.Call<pvp.enter_pvp_res>(stranger);
        Server.Call<user.enter_field_res>(UserSeq, Stage, 0);
        Pass(50);
        Assert.True(IsCalled(stranger));
        Pass(15);
        Assert.Equal((true, false), (IsCalled(UserSeq), IsCalled(stranger)));
        // Otherwise he could keep others waiting in match after match.
        Assert.Equal(RkErrors.ERR_CODE_MATCH_BLOCK, Assert.Throws<CallError>(() => Apply(stranger, Dungeon)).Code);
        Pass(30);
        Assert.True(Apply(stranger, Dungeon));
    }

    [Fact]
    public void Who_asks_for_two_modes_at_once_is_called_to_one()
    {
        Apply(UserSeq, Dungeon, isDirect: true);
        Apply(UserSeq, Dungeon with { Idx = 3 }, isDirect: true);
        Pass(1);
        Assert.Equal(1, Server.Store.Use(tx => tx.All<Match>().Count()));
        Server.Call<pvp.enter_pvp_res>(UserSeq);
        Server.Call<user.enter_field_res>(UserSeq, Stage, 0);
        Pass(30);
        Assert.Equal((true, false), (IsCalled(UserSeq), Of(UserSeq, player => player.IsWaitingFor("PVP", 3))));
    }

    [Fact]
    public void Whoever_a_mode_refuses_neither_waits_nor_passes_the_door()
    {
        Of(stranger, player => player.Name = "늦둥이");
        Assert.Throws<CallError>(() => Apply(stranger, Dungeon));
        Of(stranger, player => player.Name = "솔이");
        Apply(stranger, Dungeon, isDirect: true);
        Pass(1);
        Of(stranger, player => player.Name = "늦둥이");
        Assert.False(Server.Call<pvp.enter_pvp_res>(stranger)._0);
        Assert.False(IsCalled(stranger) || Of(stranger, player => player.IsWaitingFor("PVP", 1)));

        Befriend();
        Of(friend, player => player.Name = "늦둥이");
        // The game mode refuses the other party member, so the party can't apply. The leader learns who and why.
        Assert.Equal("<늦둥이>님은 지금 입장할 수 없습니다.\n입장할 수 있는 레벨이 아닙니다.",
            Assert.Throws<CallError>(() => Apply(UserSeq, Dungeon)).Text);
    }
}
