using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Larkfield.Tests.Net;

/// <summary>The server's side of the game socket, controlled by a test byte by byte. It can send data that a real
/// server never would.</summary>
sealed class BareServer : IDisposable
{
    public const ulong Cookie = 0x8000000000000005;

    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    TcpClient? client;

    public BareServer() => listener.Start();

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public BareServer Accept()
    {
        var accepting = listener.AcceptTcpClientAsync();
        Assert.True(accepting.Wait(Patience.Limit), "No client comes.");
        client = accepting.Result;
        client.ReceiveTimeout = (int)Patience.Limit.TotalMilliseconds;
        return this;
    }

    /// <summary>Accepts a client and opens its session. Returns the id of its connection.</summary>
    public byte Open()
    {
        var id = Accept().Read(0)[8];
        Send($"0F00 02 {Hex(Cookie)} 00000000 {id:X2} 00");
        return id;
    }

    public void Hang() => client!.Dispose();

    /// <summary>Returns the next packet without its length and control code. Fails if it has another control code, but
    /// skips pings, which can arrive at any time.</summary>
    public byte[] Read(byte control)
    {
        while (true)
        {
            var packet = Take(BinaryPrimitives.ReadUInt16LittleEndian(Take(2)));
            if (packet[0] == 9 && control != 9)
                continue;
            Assert.Equal(control, packet[0]);
            return packet[1..];
        }
    }

    public byte[] Take(int count)
    {
        var bytes = new byte[count];
        client!.GetStream().ReadExactly(bytes);
        return bytes;
    }

    public void Send(byte[] bytes) => client!.GetStream().Write(bytes);

    public void Send(string hex) => Send(Convert.FromHexString(hex.Replace(" ", "")));

    /// <summary>Encrypts data and sends it over the connection `id`. The encryption key depends on `firstId`, the id of
    /// the connection that opened the session.</summary>
    public void SendData(byte id, byte firstId, byte[] plain)
        => Send([.. BitConverter.GetBytes((ushort)(plain.Length + 2)), 8, id, .. Scramble(plain, firstId)]);

    public static byte[] Scramble(byte[] bytes, byte firstId)
    {
        var key = Encoding.ASCII.GetBytes((Cookie + firstId).ToString());
        return [.. bytes.Select((b, i) => (byte)(b ^ key[i % key.Length]))];
    }

    public static string Hex(ulong number) => Convert.ToHexString(BitConverter.GetBytes(number));

    public void Dispose()
    {
        client?.Dispose();
        listener.Dispose();
    }
}
