using System.Net;

namespace Larkfield.LocalWorld;

public sealed record WorldOptions
{
    /// <summary>The folder in which the server saves the players' progress and its private key for encrypted
    /// connections. Created if it doesn't exist.</summary>
    public required string DataFolder { get; init; }

    /// <summary>The folder with the output of the content builder.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>The address to listen on. Other machines can only reach the world when this isn't the loopback
    /// address.</summary>
    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>Whether the world listens on all addresses of this machine: with `0.0.0.0` on those of IPv4, with `::` on
    /// those of IPv6, too.</summary>
    internal bool ListensEverywhere => Address.Equals(IPAddress.Any) || Address.Equals(IPAddress.IPv6Any);

    /// <summary>The port of the HTTP server. 0 selects any free port.</summary>
    public int HttpPort { get; init; }

    /// <summary>The port of the game socket. 0 selects any free port.</summary>
    public int ProxyPort { get; init; }

    /// <summary>The port for controlling the test switches, accessible only from this machine. Null disables
    /// it.</summary>
    public int? ControlPort { get; init; }

    /// <summary>Whether every player may use the developer calls, which have "cheat" in their names.</summary>
    public bool Cheats { get; init; }

    /// <summary>The source of time for the world's clock. Tests use a `SteppedTime`.</summary>
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>For tests: makes the random numbers of a new world repeatable. With null, nobody can predict
    /// them.</summary>
    public int? Seed { get; init; }

    /// <summary>Additional classes with call handlers, event listeners and saved data for this server. Tests use this
    /// to add their own.</summary>
    public Type[] ExtraFeatures { get; init; } = [];

    /// <summary>Whether new players begin with the prologue. `./play` turns it on.</summary>
    public bool TellsPrologue { get; init; }

    /// <summary>For tests: changes the server information before it is sent to a client.</summary>
    public Action<rk.ServerInfo>? ServerInfo { get; init; }

    /// <summary>Whether to add the thirty dolls, as company for people who play alone.</summary>
    public bool HasTownsfolk { get; init; }

    /// <summary>Whether several people share this world. If so, no player may change its clock, for example by sleeping
    /// at the inn.</summary>
    public bool IsShared { get; init; }

    /// <summary>The number of players ahead of a new arrival in the queue of a full world.</summary>
    public int QueueLength { get; init; } = 12;

    /// <summary>The interval at which players from the queue enter the world.</summary>
    public TimeSpan QueueStep { get; init; } = TimeSpan.FromMilliseconds(500);
}
