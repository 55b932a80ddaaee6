using System.Text.Json;
using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the server's handling of dice rolls for loot.</summary>
public sealed class DiceRollTests : WorldTest
{
    const int Earrings = 13501;
    readonly long friend, late;

    public DiceRollTests()
    {
        friend = Local.CreatePlayer("friend", "달래");
        late = Local.CreatePlayer("late", "솔이");
    }

    T Call<T>(long userSeq, string key) where T : struct => Server.Call<T>(userSeq, key);

    string Open()
    {
        var text = Server.Store.Use(tx => DiceRolls.OpenAtStageEnd(tx, [UserSeq, friend, late], [Goods.Item(Earrings)]));
        return JsonDocument.Parse(text).RootElement[0].GetProperty("DICE_KEY").GetString()!;
    }

    int Owned(long userSeq) => Server.Store.Use(tx => (int)tx.GetPlayer(userSeq).Get<Bag>().CountOf(Earrings));
    int Owned() => Owned(UserSeq) + Owned(friend) + Owned(late);

    void LetTimePass(int seconds)
    {
        Time.Advance(TimeSpan.FromSeconds(seconds));
        Server.Battles.IsSteppedByHand = true;
        for (var i = 0; i < 6; i++)
            Server.Battles.Step();
    }

    [Fact]
    public void The_winner_gets_gear_that_his_hero_can_wear()
    {
        const int Sword = 14101, Hammer = 14102, Dodam = 102;
        var text = Server.Store.Use(tx =>
        {
            tx.GetPlayer(friend).Heroes.ForEach(hero => hero.IsLeader = hero.HeroIdx == Dodam);
            return DiceRolls.OpenAtStageEnd(tx, [friend], [Goods.Item(Sword)]);
        });
        Call<user.do_dice_res>(friend, JsonDocument.Parse(text).RootElement[0].GetProperty("DICE_KEY").GetString()!);
        Assert.Equal(1L, Server.Store.Use(tx => tx.GetPlayer(friend).Get<Bag>().CountOf(Hammer)));
    }

    [Fact]
    public void The_highest_number_wins_once_all_have_answered()
    {
        var key = Open();
        var own = Call<user.do_dice_res>(UserSeq, key)._1;
        // Each player can roll only once for a prize.
        Assert.Throws<CallError>(() => Call<user.do_dice_res>(UserSeq, key));
        Assert.Throws<CallError>(() => Call<user.giveup_dice_res>(UserSeq, key));
        var other = Call<user.do_dice_res>(friend, key)._1;
        Assert.Equal(0, Owned());
        Assert.True(Call<user.giveup_dice_res>(late, key)._0);
        Assert.Equal(own > other ? (1, 0, 0) : (0, 1, 0), (Owned(UserSeq), Owned(friend), Owned(late)));
        Assert.Throws<CallError>(() => Call<user.do_dice_res>(late, key));
    }

    [Fact]
    public void Who_is_silent_passes_and_what_nobody_wants_is_lost()
    {
        Call<user.do_dice_res>(friend, Open());
        var unwanted = Open();
        foreach (var player in (long[])[UserSeq, friend])
            Call<user.giveup_dice_res>(player, unwanted);
        LetTimePass(20);
        Assert.Equal(0, Owned());
        LetTimePass(20);
        Assert.Equal((1, 1), (Owned(friend), Owned()));
    }

    // A client that was started again, or that gets the offer late, counts down from the start.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_returns_gets_the_whole_time_but_only_once(bool hasRestarted)
    {
        void Return() => Server.Store.Use(tx =>
        {
            if (hasRestarted)
                tx.GetPlayer(friend).GoOnline();
            else
                tx.GetPlayer(friend).Did(new PresenceChanged(IsAway: false));
        });
        var key = Open();
        LetTimePass(25);
        Return();
        LetTimePass(30);
        Return();
        Assert.True(Call<user.do_dice_res>(friend, key)._0);
        Assert.Equal(0, Owned());
        LetTimePass(5);
        Assert.Equal(1, Owned(friend));
    }

    [Fact]
    public void Who_could_not_answer_on_a_full_disk_gets_the_whole_time_when_it_has_room()
    {
        var key = Open();
        LetTimePass(5);
        Local.RefuseChanges();
        Assert.Throws<DatabaseException>(() => Call<user.do_dice_res>(friend, key));
        LetTimePass(100);
        Local.RefuseChanges(false);
        LetTimePass(1);
        LetTimePass(30);
        Assert.True(Call<user.do_dice_res>(friend, key)._0);
        LetTimePass(5);
        Assert.Equal((1, 1), (Owned(friend), Owned()));
    }

    [Fact]
    public void An_open_roll_outlasts_a_restart()
    {
        var key = Open();
        Call<user.do_dice_res>(friend, key);
        Local.Restart();
        LetTimePass(1000);   // The game may be started again much later, and its title stay open.
        Server.Store.Use(tx => tx.GetPlayer(late).GoOnline());
        Assert.Equal(0, Owned());
        foreach (var player in (long[])[UserSeq, late])
            Assert.True(Call<user.giveup_dice_res>(player, key)._0);
        Assert.Equal((1, 1), (Owned(friend), Owned()));
    }

    // Otherwise, whoever starts the game again while the dice are open would win every prize.
    [Fact]
    public void Dolls_win_prizes_also_after_a_restart()
    {
        Server.Store.Use(tx => tx.Add(new Doll { Seq = friend }));
        for (var i = 0; i < 12; i++)
            Open();
        Local.Restart();
        LetTimePass(24 * 3600);
        Assert.InRange(Owned(friend), 4, 11);
    }

    [Fact]
    public void A_stranger_may_not_roll()
    {
        var key = Open();
        var stranger = Local.CreatePlayer("stranger", "가온");
        foreach (var wrong in (string[])[key, "", "x", "-1", "99999999999999999999"])
            Assert.Throws<CallError>(() => Call<user.do_dice_res>(stranger, wrong));
    }
}
