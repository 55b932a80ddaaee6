using System.Net;

namespace Larkfield.LocalWorld;

public sealed record WorldOptions
{
    /// Progress and keys; made when missing.
    public required string DataFolder { get; init; }

    /// What the content builder wrote.
    public required string ContentFolder { get; init; }

    /// Others can only reach the world when this is an address of the network.
    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// 0 takes any free port, here and below.
    public int HttpPort { get; init; }
    public int ProxyPort { get; init; }

    /// Opens the test switches on this port, for programs of this machine only. None leaves them closed.
    public int? ControlPort { get; init; }

    /// Lets every player use the developers' calls, those with "cheat" in their name.
    public bool Cheats { get; init; }

    /// The real time under the world's clock; tests give a `SteppedTime`.
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// Where the chance of a new world begins; anywhere unless given.
    public int? Seed { get; init; }

    /// Classes outside this assembly whose handlers, listeners and nested documents count as a feature's: for tests.
    public Type[] ExtraFeatures { get; init; } = [];

    /// New players live through the night before the story. On in `./play`.
    public bool TellsPrologue { get; init; }

    /// Changes the server-information file before each answer, for instance its NOTIFY_YN.
    public Action<rk.ServerInfo>? ServerInfo { get; init; }

    /// Thirty players whom the world moves itself, for those who have nobody else to play with.
    public bool HasTownsfolk { get; init; }

    /// How many players wait in front of the full world, and how soon the next of them goes in.
    public int QueueLength { get; init; } = 12;
    public TimeSpan QueueStep { get; init; } = TimeSpan.FromMilliseconds(500);
}
