using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests the server's leagues for the arena and the battlefield, and the overall rankings.</summary>
public sealed class LeagueTests : WorldTest
{
    const string Arena = "ARENA";
    const int ArenaWins = 202, BestScore = 201;

    pvp.get_user_pvp_record_info_res Own() => Server.Call<pvp.get_user_pvp_record_info_res>(UserSeq, Arena);
    pvp.get_pvp_reward_res Claim() => Server.Call<pvp.get_pvp_reward_res>(UserSeq, Arena);

    rk.RankInfo[] Ranking() => Server.Call<pvp.get_total_pvp_ranking_res>(UserSeq, Arena).rankInfoList!;

    void Win(int points = 20) => Change(player => player.AddPvpScore(Arena, points, won: true));

    long AddRival(string name, int points)
    {
        var rival = Local.CreatePlayer(name, name);
        Server.Store.Use(tx => tx.GetPlayer(rival).AddPvpScore(Arena, points, won: points > 0));
        return rival;
    }

    [Fact]
    public void A_win_moves_the_player_up_the_board()
    {
        AddRival("솔방울", 30);
        AddRival("도토리", 10);
        AddRival("개암", -20);
        Assert.Equal((0L, 0.0, 0), (Own().rankInfo!.GRADE, Own().rankInfo!.SCORE, Own().recInfo!.SCORE));

        var change = Read(player => player.AddPvpScore(Arena, -30, won: false));
        Assert.Equal((1000, -30, 970), (change.Before, change.Change, change.After));
        Assert.Equal(4, Own().rankInfo!.GRADE);
        Win(45);
        Assert.Equal((2L, 1015.0), (Own().rankInfo!.GRADE, Own().rankInfo!.SCORE));
        Assert.Equal((1, 1, 1), (Own().recInfo!.WIN_CNT, Own().recInfo!.LOSE_CNT, Own().recInfo!.ACC_WIN));
        Assert.Equal(["솔방울", StartingStates.PlayerName, "도토리", "개암"], Ranking().Select(line => line.NAME));
        Assert.Equal([1, 2, 3, 4], Ranking().Select(line => line.GRADE));
        Assert.Throws<CallError>(() => Server.Call<pvp.get_total_pvp_ranking_res>(UserSeq, "GUILD_WAR"));
    }

    // The league is only settled at the next access. The result must be the same if the server wasn't running when it
    // ended.
    [Theory]
    [InlineData(1, true)]
    [InlineData(3, true)]
    [InlineData(9, false)]
    public void An_ended_league_pays_its_tier_once(int days, bool isInTime)
    {
        Win(200);
        AddRival("솔방울", 10);
        Assert.Equal((0, false), (Own().rewardRankIdx, Own().received));
        Assert.Equal(0, Claim().rewardRankIdx);

        Time.Advance(TimeSpan.FromDays(days));
        Local.Restart();
        var own = Own();
        Assert.Equal(isInTime ? 26001 : 0, own.rewardRankIdx);
        Assert.Equal(0, own.recInfo!.WIN_CNT);
        Assert.Equal(1, own.recInfo!.ACC_WIN);
        var mails = Read(player => player.Mailbox().Mails.Count);
        var claim = Claim();
        Assert.Equal((true, isInTime ? 26001 : 0, isInTime), (claim.result, claim.rewardRankIdx, claim.received));
        Assert.Equal(isInTime ? 2 : 0, Read(player => player.Mailbox().Mails.Count) - mails);
        Assert.Equal((!isInTime, isInTime), (Claim().result, Claim().received));
        Assert.Equal(isInTime ? 2 : 0, Read(player => player.Mailbox().Mails.Count) - mails);
    }

    [Theory]
    [InlineData(Arena)]
    [InlineData("GUILD_WAR")]
    public void A_reward_that_waits_is_mailed_once_when_the_next_one_takes_its_place(string kind)
    {
        const int daysOfFights = 2;
        var guild = Read(player => Larkfield.LocalWorld.Guilds.Found(player, "등불지기", LocalWorld.Guild.OpenToAll).Seq);
        var mails = new List<int>();
        for (var day = 0; day < 4; day++)
        {
            if (day < daysOfFights)
                Change(player => player.Tx.League(kind).Record(kind == Arena ? UserSeq : guild, 200, won: true));
            else
                Change(player => player.Tx.League(kind));
            mails.Add(Read(player => player.Mailbox().Mails.Count));
            Time.Advance(TimeSpan.FromDays(1));
        }
        Assert.Equal([0, 0, 2, 2], mails.Select(count => count - mails[0]));
    }

    // The first league is paid to those who could have fetched the reward since: not to who has it, nor to who joined after it.
    [Fact]
    public void A_guilds_reward_is_mailed_to_its_members_of_then_who_have_not_fetched_it()
    {
        long fetched = Local.CreatePlayer("fetched", "달래"), late = Local.CreatePlayer("late", "솔이");
        var guild = Read(player => Larkfield.LocalWorld.Guilds.Found(player, "등불지기", LocalWorld.Guild.OpenToAll).Seq);
        Join(fetched);
        for (var day = 0; day < 2; day++)
        {
            Change(player => player.Tx.League("GUILD_WAR").Record(guild, 200, won: true));
            Time.Advance(TimeSpan.FromDays(1));
            if (day > 0)
                continue;
            Assert.True(Server.Call<guild.get_guild_war_reward_res>(fetched, guild)._3);
            Join(late);
        }
        var before = Letters();
        Change(player => player.Tx.League("GUILD_WAR"));
        Assert.Equal([2, 0, 0], Letters().Zip(before, (now, then) => now - then));

        void Join(long userSeq)
            => Server.Store.Use(tx => Larkfield.LocalWorld.Guilds.Join(tx.Find<LocalWorld.Guild>(guild)!, tx.GetPlayer(userSeq)));

        List<int> Letters() => Server.Store.Use(tx => new[] { UserSeq, fetched, late }
            .Select(userSeq => tx.GetPlayer(userSeq).Mailbox().Mails.Count).ToList());
    }

    // The client requests the league again as soon as its countdown ends. By then, the server must count the league as
    // over.
    [Fact]
    public void A_league_is_over_as_soon_as_its_clock_has_run_down()
    {
        const int Settling = 600;
        Time.Advance(TimeSpan.FromMilliseconds(400));
        Time.Advance(TimeSpan.FromSeconds(Own().resetLeftSeconds - Settling + 0.01));
        Assert.InRange(Own().resetLeftSeconds, Settling - 0.1, Settling - 0.001);
        Assert.True(Read(player => player.Tx.League(Arena).IsOver));
    }

    [Fact]
    public void The_next_league_begins_with_the_best_of_the_last()
    {
        Win(200);
        AddRival("솔방울", 10);
        Time.Advance(TimeSpan.FromDays(1));
        Assert.Equal([1060.0, 1000.0], Ranking().Select(line => line.SCORE));
        Time.Advance(TimeSpan.FromDays(1));
        // Each league lasts one day. The player didn't fight in yesterday's, but can still claim the reward of the one
        // before.
        Assert.Equal(26001, Own().rewardRankIdx);
        Assert.InRange(Own().resetLeftSeconds, 1, 24 * 3600);
        // The guild war's clock also runs for a player without a guild.
        Assert.InRange(Server.Call<guild.get_guild_war_record_info_res>(UserSeq, 0L).resetLeftSeconds, 1, 24 * 3600);
    }

    [Fact]
    public void Dolls_are_rivals_in_each_league()
    {
        for (var day = 0; day < 3; day++)
        {
            Server.Store.Use(tx => new[] { 0, 15, 29 }.Select(number => tx.GetPlayer(Doll.Find(tx, number))).ToList()
                .ForEach(doll => doll.Did(new SignedIn())));
            Assert.Equal([1120.0, 1016.0, 920.0], Ranking().Select(line => line.SCORE));
            Time.Advance(TimeSpan.FromDays(1));
        }
    }

    [Fact]
    public void Friends_are_ranked_among_themselves()
    {
        var friend = AddRival("솔방울", 10);
        AddRival("도토리", 20);
        Win(5);
        Change(player => player.Get<FriendBook>().Set(friend, FriendBook.Friends));
        var lines = Server.Call<pvp.get_friend_pvp_ranking_res>(UserSeq, Arena).rankInfoList!;
        Assert.Equal([("솔방울", 1L), (StartingStates.PlayerName, 2L)], lines.Select(line => (line.NAME!, line.GRADE)));
    }

    [Fact]
    public void A_board_sends_its_lines_only_when_they_have_changed()
    {
        AddRival("솔방울", 30);
        var board = Server.Call<totalRank.get_res>(UserSeq, BestScore, "");
        Assert.Equal(("솔방울", 1030L, 1), (board.list![0].USER_NAME, board.list![0].VAL, board.list![0].RANK));
        Assert.Empty(Server.Call<totalRank.get_res>(UserSeq, BestScore, board.at).list!);
        Win(40);
        var newer = Server.Call<totalRank.get_res>(UserSeq, BestScore, board.at);
        Assert.Equal([StartingStates.PlayerName, "솔방울"], newer.list!.Select(line => line.USER_NAME));
        Assert.NotEqual(board.at, newer.at);
        Assert.All(Server.Call<totalRank.get_res>(UserSeq, ArenaWins, "").list!, line => Assert.Equal((1, 1L), (line.RANK, line.VAL)));
        // This row is a category, not a ranking.
        Assert.Throws<CallError>(() => Server.Call<totalRank.get_res>(UserSeq, 26111, ""));
    }

    [Fact]
    public void A_hero_s_own_board_shows_him_whoever_is_played_now()
    {
        const int Haram = 101, HisHunts = 113;
        Change(player =>
        {
            Boards.Add(player, new("HUNT", 3));
            (player.MainHero!.IsLeader, player.Heroes.Find(hero => !hero.IsLeader)!.IsLeader) = (false, true);
        });
        Assert.NotEqual(Haram, Read(player => player.MainHero!.HeroIdx));
        Assert.Equal(Haram, Assert.Single(Server.Call<totalRank.get_res>(UserSeq, HisHunts, "").list!).IDX);
    }

    [Fact]
    public void Guilds_have_boards_of_their_own()
    {
        const int Levels = 401, Wars = 402;
        long guild = 0;
        Change(player =>
        {
            guild = Larkfield.LocalWorld.Guilds.Found(player, "등불지기", LocalWorld.Guild.OpenToAll).Seq;
            player.Tx.League("GUILD_WAR").Record(guild, 30, won: true);
        });
        var line = Assert.Single(Server.Call<totalRank.get_res>(UserSeq, Levels, "").list!);
        Assert.Equal((1, 0L, guild, "등불지기", 1L), (line.RANK, line.USER_SEQ, line.GUILD_SEQ, line.GUILD_NAME, line.VAL));
        var wars = Server.Call<totalRank.get_res>(UserSeq, Wars, "");
        Assert.Equal((1030, Time.GetUtcNow().UtcDateTime), (Assert.Single(wars.list!).VAL, wars.list![0].AT));
        Time.Advance(TimeSpan.FromMinutes(1));
        Assert.Empty(Server.Call<totalRank.get_res>(UserSeq, Wars, wars.at).list!);
        Change(player => player.Tx.League("GUILD_WAR").Record(guild, -5, won: false));
        Assert.Equal(1025, Assert.Single(Server.Call<totalRank.get_res>(UserSeq, Wars, wars.at).list!).VAL);
    }
}
