using System.Net;
using System.Net.Sockets;

namespace Larkfield.Engine;

/// <summary>Connects to servers whose name has several addresses. Often only some of them answer, for example because a
/// firewall blocks IPv6.</summary>
public static class ServerConnection
{
    // How long an address may stay silent before the next one is tried, too.
    static readonly TimeSpan HeadStart = TimeSpan.FromMilliseconds(250);

    /// <summary>Returns a socket that is connected to the first of the `addresses` that answers. Throws if none does.
    /// `create` makes the socket for an address.</summary>
    public static async Task<Socket> Open(IEnumerable<IPEndPoint> addresses, Func<IPEndPoint, Socket> create,
        CancellationToken end)
    {
        using var isDecided = CancellationTokenSource.CreateLinkedTokenSource(end);
        List<Task<Socket>> attempts = [];
        var turn = Task.CompletedTask;
        foreach (var address in addresses)
        {
            attempts.Add(Try(address, create, turn, isDecided.Token));
            turn = NextTurn(turn, attempts[^1], isDecided.Token);
        }
        await foreach (var attempt in Task.WhenEach(attempts).ConfigureAwait(false))
            if (attempt.IsCompletedSuccessfully)
            {
                isDecided.Cancel();
                foreach (var other in attempts.Where(other => other != attempt))
                    _ = other.ContinueWith(late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
                return attempt.Result;
            }
        return await attempts[^1].ConfigureAwait(false);   // throws the reason
    }

    /// <summary>Opens connections for an HTTP client: its `SocketsHttpHandler.ConnectCallback`.</summary>
    public static async ValueTask<Stream> OpenForHttp(SocketsHttpConnectionContext context, CancellationToken end)
    {
        var (name, port) = (context.DnsEndPoint.Host, context.DnsEndPoint.Port);
        var addresses = await Dns.GetHostAddressesAsync(name, end).ConfigureAwait(false);
        var socket = await Open(addresses.Select(address => new IPEndPoint(address, port)),
            to => new(to.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true }, end).ConfigureAwait(false);
        return new NetworkStream(socket, ownsSocket: true);
    }

    // Ends when the attempt that began at `turn` has failed or takes long.
    static async Task NextTurn(Task turn, Task attempt, CancellationToken end)
    {
        await turn.ConfigureAwait(false);
        await Task.WhenAny(attempt, Task.Delay(HeadStart, end)).ConfigureAwait(false);
    }

    // Connects to one address when its turn comes.
    static async Task<Socket> Try(IPEndPoint address, Func<IPEndPoint, Socket> create, Task turn, CancellationToken end)
    {
        await turn.ConfigureAwait(false);
        end.ThrowIfCancellationRequested();
        var socket = create(address);
        try
        {
            using var giveUp = end.UnsafeRegister(_ => socket.Dispose(), null);
            // Don't use `ConnectAsync`: it leaves the socket in non-blocking mode internally, and each blocking receive
            // would then allocate memory.
            await Task.Run(() => socket.Connect(address), CancellationToken.None).ConfigureAwait(false);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
