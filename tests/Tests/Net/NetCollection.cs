namespace Larkfield.Tests.Net;

/// <summary>Groups the tests that use the game socket. They run one at a time and share a server, because the client
/// has only one socket, session key and scramble key. No other tests run at the same time, because the tests of this
/// group read the log and measure memory.</summary>
[CollectionDefinition(Name, DisableParallelization = true)]
public class NetCollection : ICollectionFixture<WorldProcess>
{
    public const string Name = "The game socket";
}
