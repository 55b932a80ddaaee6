using System.Net;
using System.Net.Sockets;

namespace Larkfield.Tests;

/// <summary>Chooses ports for servers whose port a test must know before they start. They lie below those that the
/// system gives to other connections, so no other program takes a port before the server has started, or while it
/// restarts.</summary>
static class TestPorts
{
    const int First = 20_000, Count = 10_000;

    // Several test processes run at the same time, so each begins at another port.
    static int last = Environment.ProcessId * 61 % Count;

    public static int Next()
    {
        while (true)
            try
            {
                var port = First + (int)((uint)Interlocked.Increment(ref last) % Count);
                using var probe = new TcpListener(IPAddress.Loopback, port);
                probe.Start();
                return port;
            }
            catch (SocketException)
            {
                // Another program uses this port, so try the next one.
            }
    }
}
