using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Server;

/// <summary>Base class for tests of the server's rules without the game's client. Uses the real tables, a clock that
/// only the test moves, and one new player. A test class can declare its own handlers, listeners and saved classes, like a
/// feature of the server.</summary>
public abstract class WorldTest : IDisposable
{
    protected SteppedTime Time { get; } = new(new(2030, 1, 1, 3, 0, 0, TimeSpan.Zero));
    protected TestWorld Local { get; }
    protected LocalWorldServer Server => Local.Server;
    protected long UserSeq { get; }

    /// <summary>Classes with request handlers and saved data types that are only for tests. The server adds them to its
    /// own at its next start.</summary>
    protected Type[] Features { get; set; }

    protected WorldTest()
    {
        Features = [GetType()];
        Local = new(options => options with { ContentFolder = BuiltContent.Folder, Time = Time, ExtraFeatures = Features });
        UserSeq = Local.CreatePlayer();
    }

    public virtual void Dispose()
    {
        Local.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Reads data of the player in a transaction.</summary>
    protected T Read<T>(Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));
    protected void Change(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    protected long Balance(string resource = "GLD") => Read(player => player.Balance(resource));

    /// <summary>Returns the error code with which a change is refused.</summary>
    protected int Refusal(Action<Player> change) => Assert.Throws<CallError>(() => Change(change)).Code;

    private protected BareClient SignedInClient() => new BareClient(Server).Open().SignIn(UserSeq);
}
