using System.Net;
using System.Net.Sockets;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Net;

public class PlainSocketTests : EngineTest
{
    sealed class Owner : Component;

    [Fact]
    public void A_socket_client_sends_and_reads_values_between_frames()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var client = new SocketClient();
        var heard = new List<SocketClient.ConnectStatus>();
        client.Connect(new SceneObject("Owner").AddComponent<Owner>(), "127.0.0.1",
            ((IPEndPoint)listener.LocalEndpoint).Port, (status, _) => heard.Add(status), _ => { });
        using var server = listener.AcceptTcpClient();
        var texts = new[] { 0, 253, 254, 65_535, 65_536 }.Select(length => new string('x', length)).ToArray();
        foreach (var text in texts)
            client.WriteString(text);
        client.WriteInt16((short)-2);
        client.WriteInt32(-3);
        client.WriteToJson(new vw.SessionMessage { Type = "한글" });

        // The server returns the data in parts. An incomplete value can't be read yet, but must be readable later.
        var head = new byte[259];
        var stream = server.GetStream();
        var echoing = Task.Run(() =>
        {
            stream.ReadExactly(head);
            stream.Write(head);
            stream.CopyTo(stream, 5000);
        });
        Assert.Equal(texts, texts.Select(_ => Read(client.ReadString)));
        Assert.Equal([0, 253, (byte)'x'], head[..3]);
        Assert.Equal([254, 254, 0, (byte)'x'], head[255..]);
        Assert.Equal(-2, Read(client.ReadShort));
        Assert.Equal(-3, Read(client.ReadInt));
        var length = -1;
        StepUntil(() => client.availableBytes > 0 && (length = client.ReadFlexibleLength(0)) >= 0);
        Assert.Equal("한글", client.ToObject<vw.SessionMessage>(length).Type);

        server.Client.Shutdown(SocketShutdown.Send);
        StepUntil(() => heard.Count == 2);
        Step(5);
        Assert.Equal([SocketClient.ConnectStatus.CONNECTED, SocketClient.ConnectStatus.DISCONNECTED], heard);
        Assert.True(echoing.Wait(Patience.Limit));
    }

    static T Read<T>(Func<T> read)
    {
        T value = default!;
        StepUntil(() =>
        {
            try
            {
                value = read();
                return true;
            }
            catch (SocketException e) when (e.SocketErrorCode == SocketError.WouldBlock)
            {
                return false;
            }
        });
        return value;
    }

    [Fact]
    public void A_connection_goes_back_to_its_pool_for_the_next_request()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var pool = new HttpConnectionPool();
        var uri = new Uri($"http://127.0.0.1:{((IPEndPoint)listener.LocalEndpoint).Port}/");
        var first = pool.Get(uri);
        Assert.NotSame(first, pool.Get(uri));
        first.Write("GET"u8);
        first.Flush();
        using var server = listener.AcceptTcpClient();
        server.GetStream().ReadExactly(new byte[3]);
        first.SetReuse();
        Assert.Same(first, pool.Get(uri));
        first.SetReuse();
        pool.Clear();
        Assert.Equal(0, server.GetStream().Read(new byte[1]));
    }
}
