namespace Larkfield.Tests;

/// The client has one socket, one session key and one scramble key: tests that use them take turns.
[CollectionDefinition(Name)]
public class NetCollection
{
    public const string Name = "The game socket";
}
