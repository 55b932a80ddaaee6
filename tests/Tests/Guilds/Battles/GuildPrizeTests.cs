using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests that a player is paid once for each round of a guild battle.</summary>
public sealed class GuildPrizeTests : ConnectedTest
{
    const int Siege = 1402, RealmBattle = 1403, PrizeForDraw = 2500, PrizeForDefeat = 2000, Bid = 10_000;

    BareClient client = null!;
    long userSeq;

    void Begin(string state) => (client, userSeq) = SignIn(state: state);
    void Restart()
    {
        World.Restart();
        SignIn(userSeq: userSeq);
        client = Clients[^1];
    }

    T Use<T>(Func<Player, T> use) => World.Server.Store.Use(tx => use(tx.GetPlayer(userSeq)));
    long Gold => Use(player => player.Balance("GLD"));

    void Apply() => Use(player => player.Guild()!.RealmBattleAt = player.Tx.LastWindow("GUILD_RVR")!.Value.Start);

    HeroUnit Enter(int stageIdx)
    {
        Assert.Equal(0, client.Try("user.enter_field", $"[{stageIdx},0]"));
        return Connect(client, userSeq, Battles.ServerOf(userSeq));
    }

    // Waits in the field until its time is up, and then until the result is saved.
    void SitOut(HeroUnit hero)
    {
        for (var left = 400 * 20; left > 0 && !hero.Field.Rules.IsDecided; left--)
            Step(1);
        Assert.True(hero.Field.Rules.IsDecided);
        Step(5 * 20);
    }

    void HandOver() => Use(player =>
    {
        player.Guild()!.HandOver(player.Guild()!.Members[^1].UserSeq);
        return 0;
    });

    // Founds another guild, which has a master of its own.
    long FoundOther()
    {
        var master = StartingStates.Make(World.Server, "veteran", "길손", "길손");
        return World.Server.Store.Use(tx =>
        {
            var guild = LocalWorld.Guilds.Found(tx.GetPlayer(master), "길손길드", LocalWorld.Guild.OpenToAll);
            guild.Earn(Bid);
            return guild.Seq;
        });
    }

    // Besieges the first castle with the player's guild, and the second with another one.
    void BeginSieges(long other)
    {
        Use(player =>
        {
            var castles = Castle.All(player.Tx);
            castles[0].Offer(player.Guild()!, Bid);
            castles[1].Offer(player.Tx.Find<LocalWorld.Guild>(other)!, Bid);
            return 0;
        });
        Time.Advance(TimeSpan.FromMinutes(25));
    }

    [Fact]
    public void A_realm_battle_is_fought_to_its_end_after_a_restart_but_not_again_after_the_next()
    {
        Begin("bid-day");
        Apply();
        var gold = Gold;
        Enter(RealmBattle);
        Step(60 * 20);
        Restart();
        SitOut(Enter(RealmBattle));
        Assert.Equal((gold + PrizeForDraw, 1), (Gold, Use(player => player.Guild()!.RealmBattles[1])));

        Restart();
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_HAVE_RESULT, client.Try("user.enter_field", $"[{RealmBattle},0]"));
        Time.Advance(TimeSpan.FromHours(1));
        Apply();
        Enter(RealmBattle);
    }

    [Theory]
    [InlineData(RealmBattle, PrizeForDraw)]
    [InlineData(Siege, PrizeForDefeat)]
    public void Who_was_paid_in_one_guild_may_not_fight_for_another_in_the_same_round(int stageIdx, int prize)
    {
        Begin("bid-day");
        var other = FoundOther();
        if (stageIdx == Siege)
            BeginSieges(other);
        else
            Apply();
        var gold = Gold;
        SitOut(Enter(stageIdx));
        Assert.Equal(gold + prize, Gold);

        HandOver();
        Assert.Equal(0, client.Try("guild.leave_guild"));
        Assert.Equal(0, client.Try("guild.request_join", $"[{other},{userSeq},\"U\",\"\"]"));
        if (stageIdx == RealmBattle)
            Apply();
        Assert.Equal(RkErrors.ERR_CODE_GUILD_ALREADY_HAVE_RESULT, client.Try("user.enter_field", $"[{stageIdx},0]"));
    }
}
