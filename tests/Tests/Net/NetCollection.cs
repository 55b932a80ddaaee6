namespace Larkfield.Tests;

/// The client has one socket, one session key and one scramble key: tests that use them take turns, and share a world.
[CollectionDefinition(Name)]
public class NetCollection : ICollectionFixture<WorldProcess>
{
    public const string Name = "The game socket";
}
