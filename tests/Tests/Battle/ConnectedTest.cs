using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Battle;

/// <summary>Base class for tests with a full server and simple socket clients, which connect to fields and send
/// whatever a test needs.</summary>
public abstract class ConnectedTest : IDisposable
{
    protected const uint Meadow = 100201;
    protected const byte Line = 20;

    protected static readonly byte[] Auth = [4, .. new byte[32]], Loaded = [7, .. new byte[8]];

    protected ConnectedTest()
        => World = new(options => options with { ContentFolder = Content, Time = Time, IsShared = IsShared });

    protected SteppedTime Time { get; } = new(new(2030, 5, 1, 12, 0, 0, TimeSpan.Zero));
    protected TestWorld World { get; }

    /// <summary>The folder with the content that the world uses from its next start on.</summary>
    protected string Content { get; set; } = BuiltContent.Folder;

    /// <summary>Whether the world is a shared one from its next start on.</summary>
    protected bool IsShared { get; set; }
    protected BattleServer Battles => World.Server.Battles;
    private protected List<BareClient> Clients { get; } = [];

    public virtual void Dispose()
    {
        Clients.ForEach(client => client.Dispose());
        World.Dispose();
        GC.SuppressFinalize(this);
    }

    private protected (BareClient Client, long UserSeq) SignIn(string name = "종달새", long userSeq = 0,
        string state = "meadow:101:3")
    {
        if (userSeq == 0)
            userSeq = StartingStates.Make(World.Server, state, name, name);
        Clients.Add(new BareClient(World.Server).Open().SignIn(userSeq, name));
        return (Clients[^1], userSeq);
    }

    private protected (BareClient Client, long UserSeq) Enter(string name = "종달새", long userSeq = 0)
    {
        (var client, userSeq) = SignIn(name, userSeq);
        Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        Connect(client, userSeq);
        return (client, userSeq);
    }

    private protected HeroUnit Connect(BareClient client, long userSeq, uint server = Meadow, byte line = Line)
    {
        var before = Battles.HeroOf(userSeq);
        client.SendSyn(line, server, []);
        // split the second message, because messages may be divided between packets
        client.SendData(line, [.. Auth, .. Loaded[..4]]);
        client.SendData(line, Loaded[4..]);
        StepUntil(() => Battles.HeroOf(userSeq) is { IsLoading: false } hero && hero != before);
        return Battles.HeroOf(userSeq)!;
    }

    protected void StepUntil(Func<bool> isSo) => StepUntil(Battles, isSo);

    /// <summary>Steps the battle fields until a condition is true that depends on the network. Pauses between the steps,
    /// because a slow connection would otherwise cost the heroes in the fields minutes of game time.</summary>
    internal static void StepUntil(BattleServer battles, Func<bool> isSo) => Patience.Until(() =>
    {
        battles.Step();
        if (isSo())
            return true;
        Thread.Sleep(2);
        return false;
    });

    protected void Step(int steps = 5)
    {
        for (; steps > 0; steps--)
            Battles.Step();
    }

    // Returns the messages of this type that the server has pushed so far. They all arrive before the reply to this
    // call.
    private protected static List<JsonElement> Pushes(BareClient client, string type)
    {
        client.Ask("user.get_field");
        return client.Pushes.FindAll(push => push.GetProperty("Type").GetString() == type);
    }
}
