namespace Larkfield.Tests.Net;

/// <summary>The client has one socket, one session key and one scramble key: tests that use them take turns, and share
/// a world. They read the log and count memory, so no other test may run beside them.</summary>
[CollectionDefinition(Name, DisableParallelization = true)]
public class NetCollection : ICollectionFixture<WorldProcess>
{
    public const string Name = "The game socket";
}
