using System.Net;
using System.Net.Sockets;

namespace Larkfield.Tests.Net;

public class ServerConnectionTests
{
    [Fact]
    public async Task The_address_that_answers_is_found_among_others()
    {
        using var answering = Listen("127.0.0.1", port: 0, backlog: 10);
        var open = (IPEndPoint)answering.LocalEndPoint!;
        using var full = Listen("127.0.0.2", open.Port, backlog: 0);
        var silent = (IPEndPoint)full.LocalEndPoint!;
        // The system ignores further requests to a full listener, as a firewall does.
        using var guest = NewSocket(silent);
        guest.Connect(silent);
        var refusing = new IPEndPoint(IPAddress.Parse("127.0.0.3"), open.Port);

        using var patience = new CancellationTokenSource(Patience.Limit);
        foreach (var addresses in (IPEndPoint[][])[[open], [silent, refusing, open], [refusing, silent, open], [open, silent]])
        {
            using var socket = await ServerConnection.Open(addresses, NewSocket, patience.Token);
            Assert.Equal(open, socket.RemoteEndPoint);
        }
        await Assert.ThrowsAnyAsync<SocketException>(() => ServerConnection.Open([refusing, refusing], NewSocket, patience.Token));
        using var briefly = new CancellationTokenSource(400);
        await Assert.ThrowsAnyAsync<Exception>(() => ServerConnection.Open([silent], NewSocket, briefly.Token));
    }

    static Socket Listen(string address, int port, int backlog)
    {
        var at = new IPEndPoint(IPAddress.Parse(address), port);
        var socket = NewSocket(at);
        socket.Bind(at);
        socket.Listen(backlog);
        return socket;
    }

    static Socket NewSocket(IPEndPoint to) => new(to.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
}
