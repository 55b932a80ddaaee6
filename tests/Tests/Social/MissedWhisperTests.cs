using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Social;

/// <summary>Tests whispers to a player who has just lost the connection.</summary>
public sealed class MissedWhisperTests : ConnectedTest
{
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void A_whisper_reaches_who_returns_and_is_refused_when_he_stays_away(bool hasRestarted, bool isInDungeon)
    {
        const int mill = 1101;
        var (client, friend) = SignIn("달래");
        var (writer, _) = SignIn("종달새");
        int Whisper(string text) => writer.Try("user.send_chat_msg", $"[\"W\",{friend},\"{text}\",\"\"]");
        List<string?> Heard() => Pushes(client, "M").ConvertAll(push => push.GetProperty("Msg").GetString());
        void EnterWorld() => Assert.Equal(0, client.Try("user.enter_lobby", "[false]"));
        void StartAgain()
        {
            client = SignIn("달래", friend).Client;
            EnterWorld();
        }
        void Vanish()
        {
            client.Dispose();
            WaitFor(isPresent: false);
        }

        if (isInDungeon)
            World.Server.Store.Use(tx => tx.GetPlayer(friend).Admit(mill));
        Step();
        Vanish();
        Assert.Equal(0, Whisper("방앗간에서 봐요"));
        if (hasRestarted)
        {
            StartAgain();
        }
        else
        {
            client.Connect().SendResyn();
            client.ReadUntil(BareClient.ResynAck);
            WaitFor(isPresent: true);
        }
        for (var i = 0; i < 2; i++)
        {
            Assert.Equal(["방앗간에서 봐요"], Heard());
            EnterWorld();
        }

        // This client has acknowledged nothing, and the server hasn't noticed yet that it is gone.
        Assert.Equal(0, Whisper("bye"));
        StartAgain();
        Assert.Equal(["방앗간에서 봐요", "bye"], Heard());
        client.Acknowledge();
        client.ReadUntil(BareClient.Pong);
        StartAgain();
        Assert.Empty(Heard());

        Vanish();
        Time.Advance(TimeSpan.FromSeconds(30));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, Whisper("어디 있어요?"));

        void WaitFor(bool isPresent) => Patience.Until(() =>
        {
            Time.Advance(TimeSpan.FromSeconds(1));
            Battles.UpdateWorld();
            return World.Server.Store.Use(tx => tx.GetPlayer(friend).IsPresent) == isPresent;
        });
    }
}
