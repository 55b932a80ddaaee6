using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests that a player is paid once for each round of a guild battle.</summary>
public sealed class GuildPrizeTests : ConnectedTest
{
    const int RealmBattle = 1403, PrizeForDraw = 2500;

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
}
