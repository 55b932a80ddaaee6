using System.Buffers.Binary;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

public static class NetBenchmarks
{
    const int Block = 4096, Blocks = 100_000_000 / Block;

    [Measure("net 10,000 calls")]
    public static void Calls()
    {
        using var world = new World();
        world.Connect(IPEndPoint.Parse(world.Server.ProxyAddress));
        const int Count = 10_000;
        var time = Bench.Best(() =>
        {
            var answered = 0;
            for (var i = 0; i < Count; i++)
                RC.lua.call_server(Session.vsession!, new() { CallUrl = "a small call" }, (_, _) => answered++);
            World.Until(() => answered == Count);
        }, runs: 5);
        Bench.Within("net 10,000 calls", time, 1000);
    }

    /// 100 MB in each direction at once, beside a bare socket that moves the same in blocks of the same size.
    [Measure("net 100 MB exchange")]
    public static void Exchange()
    {
        using var world = new World();
        using var peer = new Peer();
        world.Connect(peer.Address);
        VLPipeStream? pipe = null;
        var connection = NetCommon.VirtualTCP("", 0);
        connection.ConnectAsync2(1, false, (_, _, opened) => pipe = opened);
        peer.Opened.Wait();

        var block = new byte[Block];
        var ours = Bench.Best(() => Together(
            () => peer.SendBlocks(Blocks),
            () => peer.AwaitBlocks(Blocks),
            () =>
            {
                for (var i = 0; i < Blocks; i++)
                    connection.Write2(block, 0, Block);
            },
            () => Drain(count => pipe!.Read(null, 0, count))), runs: 5);
        var bare = Bench.Best(BareExchange, runs: 5);
        Bench.Against("net 100 MB exchange", ours, bare, 4);

        // What comes in allocates nothing but a ping now and then; what goes out is kept until the server has it.
        var before = GC.GetTotalAllocatedBytes(precise: true);
        Together(() => peer.SendBlocks(Blocks), () => Drain(count => pipe!.Read(null, 0, count)));
        Bench.Within("net allocated a packet received", (GC.GetTotalAllocatedBytes(precise: true) - before) / (double)Blocks, 4, "bytes");
        before = GC.GetTotalAllocatedBytes(precise: true);
        for (var i = 0; i < Blocks; i++)
            connection.Write2(block, 0, Block);
        peer.AwaitBlocks(Blocks);
        Bench.Within("net allocated a packet sent", (GC.GetTotalAllocatedBytes(precise: true) - before) / (double)Blocks, Block + 100, "bytes");
    }

    static void BareExchange()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        using var here = new TcpClient { NoDelay = true };
        here.Connect((IPEndPoint)listener.LocalEndpoint);
        using var there = listener.AcceptTcpClient();
        there.NoDelay = true;
        Together([.. new[] { here.Client, there.Client }.SelectMany(socket => new[] { () => Send(socket), () => Receive(socket) })]);

        static void Send(Socket socket)
        {
            var block = new byte[Block];
            for (var i = 0; i < Blocks; i++)
                socket.Send(block);
        }

        static void Receive(Socket socket)
        {
            var block = new byte[Block];
            Drain(count => socket.Receive(block, 0, Math.Min(count, Block), SocketFlags.None));
        }
    }

    static void Drain(Func<int, int> read)
    {
        for (var left = Blocks * Block; left > 0;)
            left -= read(left);
    }

    static void Together(params Action[] works)
    {
        var threads = works.Select(work => new Thread(() => work())).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());
    }

    /// A world and a client of it; the measuring thread is the main thread.
    sealed class World : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;

        public World()
        {
            Log.ToConsole = false;
            new SceneObject("Hub").AddComponent<MainDataManager>();
            Server = new(new() { DataFolder = folder, ContentFolder = folder });
            Cert.connectCert = File.ReadAllBytes(Server.CertificateFile);
        }

        public LocalWorldServer Server { get; }

        public void Connect(IPEndPoint to)
        {
            var connected = false;
            MainDataManager.instance!.Connect(to.Address.ToString(), to.Port, (success, _) => connected = success);
            Until(() => connected && MainDataManager.socketManager!.isSetCookie());
        }

        public static void Until(Func<bool> done)
        {
            while (!done())
            {
                MainDataManager.RunMainActions();
                Thread.Yield();
            }
        }

        public void Dispose()
        {
            MainDataManager.socketManager!.StopThread();
            MainDataManager.socketManager.Close();
            Server.Dispose();
            Directory.Delete(folder, recursive: true);
            Log.ToConsole = true;
        }
    }

    /// The other end at its fastest: sends packets that are ready, counts those that come, answers pings.
    sealed class Peer : IDisposable
    {
        const ulong Cookie = 77;
        const int AtOnce = 16;

        readonly TcpListener listener = new(IPAddress.Loopback, 0);
        readonly object writing = new();
        readonly SemaphoreSlim gotBlock = new(0);
        Socket? socket;
        byte[] packets = [];
        long received, awaited;

        public Peer()
        {
            listener.Start();
            new Thread(Receive) { IsBackground = true }.Start();
        }

        public IPEndPoint Address => (IPEndPoint)listener.LocalEndpoint;
        public ManualResetEventSlim Opened { get; } = new();

        public void SendBlocks(int count)
        {
            for (; count > 0; count -= AtOnce)
                lock (writing)
                    socket!.Send(packets.AsSpan(0, Math.Min(count, AtOnce) * (Block + 4)));
        }

        public void AwaitBlocks(int count)
        {
            awaited += (long)count * (Block + 4);
            while (Volatile.Read(ref received) < awaited)
                Thread.Sleep(0);
        }

        void Receive()
        {
            using var accepted = socket = listener.AcceptSocket();
            accepted.NoDelay = true;
            var buffer = new byte[1 << 17];
            var answer = new byte[17];
            uint unreported = 0;
            for (int filled = 0, count; (count = Read(accepted, buffer, filled)) > 0;)
            {
                filled += count;
                var at = 0;
                while (filled - at >= 2 && BinaryPrimitives.ReadUInt16LittleEndian(buffer.AsSpan(at)) + 2 is var length && filled - at >= length)
                {
                    switch (buffer[at + 2])
                    {
                        case 0:
                            Answer(answer, 2, Cookie, buffer.AsSpan(at + 7, 5));
                            if (buffer[at + 7] == 0)
                                break;
                            byte[] packet = [(Block + 2) & 0xFF, (Block + 2) >> 8, 8, buffer[at + 11], .. new byte[Block]];
                            packets = [.. Enumerable.Repeat(packet, AtOnce).SelectMany(bytes => bytes)];
                            Opened.Set();
                            break;
                        case 8:
                            unreported += (uint)length;
                            Volatile.Write(ref received, received + length);
                            break;
                        case 9:
                            Answer(answer, 10, BinaryPrimitives.ReadUInt32LittleEndian(buffer.AsSpan(at + 3)) | (ulong)unreported << 32, []);
                            unreported = 0;
                            break;
                    }
                    at += length;
                }
                buffer.AsSpan(at, filled - at).CopyTo(buffer);
                filled -= at;
            }
        }

        void Answer(byte[] packet, byte control, ulong number, ReadOnlySpan<byte> rest)
        {
            var length = control == 2 ? 17 : 11;
            BinaryPrimitives.WriteUInt16LittleEndian(packet, (ushort)(length - 2));
            packet[2] = control;
            BinaryPrimitives.WriteUInt64LittleEndian(packet.AsSpan(3), number);
            rest.CopyTo(packet.AsSpan(11));
            lock (writing)
                socket!.Send(packet.AsSpan(0, length));
        }

        static int Read(Socket socket, byte[] buffer, int from)
        {
            try
            {
                return socket.Receive(buffer.AsSpan(from));
            }
            catch (SocketException)
            {
                return 0;
            }
        }

        public void Dispose() => listener.Dispose();
    }
}
