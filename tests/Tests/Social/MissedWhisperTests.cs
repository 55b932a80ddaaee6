using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Server;

namespace Larkfield.Tests.Social;

/// <summary>Tests whispers to a player who has just lost the connection.</summary>
public sealed class MissedWhisperTests : ConnectedTest
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_whisper_reaches_who_returns_once_and_is_refused_when_he_stays_away(bool hasRestarted)
    {
        var (client, friend) = SignIn("달래");
        var (writer, _) = SignIn("종달새");
        int Whisper(string text) => writer.Try("user.send_chat_msg", $"[\"W\",{friend},\"{text}\",\"\"]");
        void Vanish()
        {
            client.Dispose();
            WaitFor(isPresent: false);
        }

        Vanish();
        Assert.Equal(0, Whisper("방앗간에서 봐요"));
        if (hasRestarted)
        {
            client = SignIn("달래", friend).Client;
        }
        else
        {
            client.Connect().SendResyn();
            client.ReadUntil(BareClient.ResynAck);
            WaitFor(isPresent: true);
        }
        for (var i = 0; i < 2; i++)
            Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        Assert.Equal(["방앗간에서 봐요"], Pushes(client, "M").ConvertAll(push => push.GetProperty("Msg").GetString()));

        // The server hasn't noticed yet that this client is gone.
        Assert.Equal(0, Whisper("bye"));
        client = SignIn("달래", friend).Client;
        Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        Assert.Contains("bye", Pushes(client, "M").ConvertAll(push => push.GetProperty("Msg").GetString()));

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
