using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Server;

/// <summary>For tests of the world's own rules, without the game's client: the real tables, a clock that stands still,
/// a fixed seed and one fresh player. Handlers, listeners and documents declared in the test class count as a
/// feature's.</summary>
public abstract class WorldTest : IDisposable
{
    protected SteppedTime Time { get; } = new(new(2030, 1, 1, 3, 0, 0, TimeSpan.Zero));
    protected TestWorld Local { get; }
    protected LocalWorldServer Server => Local.Server;
    protected long UserSeq { get; }

    /// <summary>The test features that the world has at its next start.</summary>
    protected Type[] Features { get; set; }

    protected WorldTest()
    {
        Features = [GetType()];
        Local = new(options => options with
        {
            ContentFolder = BuiltContent.Folder, Time = Time, Seed = 1, ExtraFeatures = Features,
        });
        UserSeq = Local.CreatePlayer();
    }

    public virtual void Dispose()
    {
        Local.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>One transaction over the player.</summary>
    protected T Read<T>(Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));
    protected void Change(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    protected long Balance(string resource = "GLD") => Read(player => player.Balance(resource));

    /// <summary>The error code with which the change is refused.</summary>
    protected int Refusal(Action<Player> change) => Assert.Throws<CallError>(() => Change(change)).Code;

    private protected BareClient SignedInClient() => new BareClient(Server).Open().SignIn(UserSeq);
}
