using System.Net;

namespace Larkfield.LocalWorld;

public sealed record WorldOptions
{
    /// <summary>The folder of the players' progress and the world's key. It is created when missing.</summary>
    public required string DataFolder { get; init; }

    /// <summary>The folder that the content builder wrote.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>The address to listen on. Other machines can only reach the world when this isn't the loopback
    /// address.</summary>
    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>The port of the HTTP server; 0 takes any free one.</summary>
    public int HttpPort { get; init; }

    /// <summary>The port of the game's socket; 0 takes any free one.</summary>
    public int ProxyPort { get; init; }

    /// <summary>Opens the test switches on this port, for programs of this machine only. Null leaves them
    /// closed.</summary>
    public int? ControlPort { get; init; }

    /// <summary>Lets every player use the developers' calls, those with "cheat" in their name.</summary>
    public bool Cheats { get; init; }

    /// <summary>The source of time for the world's clock. Tests give a `SteppedTime`.</summary>
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>The seed of a new world's random numbers; null picks one.</summary>
    public int? Seed { get; init; }

    /// <summary>Classes outside this assembly whose handlers, listeners and nested documents count as a feature's: for
    /// tests.</summary>
    public Type[] ExtraFeatures { get; init; } = [];

    /// <summary>Whether new players begin with the prologue. `./play` turns it on.</summary>
    public bool TellsPrologue { get; init; }

    /// <summary>Changes the server-information file before each answer, for instance its NOTIFY_YN.</summary>
    public Action<rk.ServerInfo>? ServerInfo { get; init; }

    /// <summary>Adds thirty players whom the world plays itself, as company for people who play alone.</summary>
    public bool HasTownsfolk { get; init; }

    /// <summary>Whether people share this world. Then nobody may move its clock, as a sleep at the inn does.</summary>
    public bool IsShared { get; init; }

    /// <summary>How many players a newcomer finds ahead in the queue of a full world.</summary>
    public int QueueLength { get; init; } = 12;

    /// <summary>How long each player ahead in that queue takes to get in.</summary>
    public TimeSpan QueueStep { get; init; } = TimeSpan.FromMilliseconds(500);
}
