using System.Net;

namespace Larkfield.LocalWorld;

public sealed record WorldOptions
{
    /// <summary>Progress and keys; made when missing.</summary>
    public required string DataFolder { get; init; }

    /// <summary>What the content builder wrote.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>Others can only reach the world when this is an address of the network.</summary>
    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>0 takes any free port, here and below.</summary>
    public int HttpPort { get; init; }
    public int ProxyPort { get; init; }

    /// <summary>Opens the test switches on this port, for programs of this machine only. None leaves them closed.</summary>
    public int? ControlPort { get; init; }

    /// <summary>Lets every player use the developers' calls, those with "cheat" in their name.</summary>
    public bool Cheats { get; init; }

    /// <summary>The real time under the world's clock; tests give a `SteppedTime`.</summary>
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>Where the chance of a new world begins; anywhere unless given.</summary>
    public int? Seed { get; init; }

    /// <summary>Classes outside this assembly whose handlers, listeners and nested documents count as a feature's: for
    /// tests.</summary>
    public Type[] ExtraFeatures { get; init; } = [];

    /// <summary>New players live through the night before the story. On in `./play`.</summary>
    public bool TellsPrologue { get; init; }

    /// <summary>Changes the server-information file before each answer, for instance its NOTIFY_YN.</summary>
    public Action<rk.ServerInfo>? ServerInfo { get; init; }

    /// <summary>Thirty players whom the world moves itself, for those who have nobody else to play with.</summary>
    public bool HasTownsfolk { get; init; }

    /// <summary>Others play here, too, so that nobody may let time pass for all.</summary>
    public bool IsShared { get; init; }

    /// <summary>How many players wait in front of the full world, and how soon the next of them goes in.</summary>
    public int QueueLength { get; init; } = 12;
    public TimeSpan QueueStep { get; init; } = TimeSpan.FromMilliseconds(500);
}
