using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

public static class NetBenchmarks
{
    const int Block = 4096, Packet = Block + 4, Blocks = 100_000_000 / Block;

    [Measure("net 10,000 calls")]
    public static void Calls()
    {
        using var world = new World();
        world.Connect(IPEndPoint.Parse(world.Server.ProxyAddress));
        var userSeq = LocalWorld.StartingStates.Make(world.Server, "fresh", "bench");
        RC.user.cipher_login(Session.vsession!, userSeq, "", 1, "bench", "", "", (_, _) => { });
        const int Count = 10_000;
        Bench.Beside("net 10,000 calls", () => Bench.Elapsed(() =>
        {
            var answered = 0;
            for (var i = 0; i < Count; i++)
                RC.lua.call_server(Session.vsession!, new() { CallUrl = "a small call" }, (_, _) => answered++);
            World.Until(() => answered == Count);
        }), 300, Yardstick.Steps);
    }

    /// <summary>Sends 100 MB in each direction at the same time, and compares the time with that of a plain
    /// socket.</summary>
    [Measure("net 100 MB exchange")]
    public static void Exchange()
    {
        using var world = new World();
        using var peer = new Peer();
        world.Connect(peer.Address);
        var stream = new Stream();
        peer.Opened.Wait();
        Bench.Against("net 100 MB exchange", () => Bench.Elapsed(() => Together(() => peer.SendBlocks(Blocks),
            () => peer.AwaitBytes(Blocks * Packet), stream.WriteBlocks, stream.ReadBlocks)),
            () => Bench.Elapsed(BareExchange), 4, rounds: 6);

        // Receiving a packet should allocate almost nothing. Sending one allocates memory for its data, which is kept
        // until the server has acknowledged it.
        Bench.Within("net allocated a packet received",
            Allocated(() => Together(() => peer.SendBlocks(Blocks), stream.ReadBlocks)) / Blocks, 4, "bytes");
        Bench.Within("net allocated a packet sent",
            Allocated(() => Together(stream.WriteBlocks, () => peer.AwaitBytes(Blocks * Packet))) / Blocks, Block
                + 100, "bytes");

        // Sending a packet of `Step` bytes should allocate only an array of 48 bytes. The limit of 64 bytes leaves some
        // room.
        const int Steps = 5000, Step = 20;
        Bench.Within("net allocated a small packet sent alone", Allocated(() =>
        {
            for (var i = 0; i < Steps; i++)
            {
                stream.Write(Step);
                peer.AwaitBytes(Step + 4);
            }
        }) / Steps, 64, "bytes");
    }

    /// <summary>Measures sending 100 MB through the local server's proxy to a server that sends the same data
    /// back.</summary>
    [Measure("net 100 MB through the local world")]
    public static void Echo()
    {
        using var world = new World();
        world.Server.Proxy.Serve(Stream.ServerId, new EchoServer());
        world.Connect(IPEndPoint.Parse(world.Server.ProxyAddress));
        var stream = new Stream();
        Bench.Against("net 100 MB through the local world",
            () => Bench.Elapsed(() => Together(stream.WriteBlocks, stream.ReadBlocks)), () => Bench.Elapsed(BareExchange), 6,
            rounds: 6);
    }

    // Returns how many bytes all threads allocate while `work` runs.
    static double Allocated(Action work)
    {
        var before = GC.GetTotalAllocatedBytes(precise: true);
        work();
        return GC.GetTotalAllocatedBytes(precise: true) - before;
    }

    // One virtual connection, which is multiplexed over the client's socket.
    sealed class Stream
    {
        public const uint ServerId = 1;

        readonly IVirtualTCP connection = NetCommon.VirtualTCP("", 0);
        readonly byte[] written = new byte[Block], read = new byte[Block];
        VLPipeStream? pipe;

        public Stream() => connection.ConnectAsync2(ServerId, false, (_, _, opened) => pipe = opened);

        public void Write(int count)
        {
            connection.Write2(written, 0, count);
            connection.Flush();
        }

        public void WriteBlocks()
        {
            for (var i = 0; i < Blocks; i++)
                Write(Block);
        }

        public void ReadBlocks() => Drain(count => pipe!.Read(read, 0, Math.Min(count, Block)));
    }

    sealed class EchoServer : IConnectionServer, IConnectionEnd
    {
        VirtualConnection? connection;

        public IConnectionEnd Accept(VirtualConnection accepted)
        {
            connection = accepted;
            return this;
        }

        public Task Receive(ReadOnlyMemory<byte> bytes)
        {
            connection!.Send(bytes.Span);
            return Task.CompletedTask;
        }

        public void Closed() { }
    }

    static void BareExchange()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        using var here = new TcpClient { NoDelay = true };
        here.Connect((IPEndPoint)listener.LocalEndpoint);
        using var there = listener.AcceptTcpClient();
        there.NoDelay = true;
        Together(
            [.. new[] { here.Client,
                there.Client }.SelectMany(socket => new[] { () => Send(socket), () => Receive(socket) })]);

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

    // A local server, and a client that uses the benchmark's thread as its main thread.
    sealed class World : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;

        public World()
        {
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
            MainDataManager.socketManager = null;
            Engine.World.Reset();
            Server.Dispose();
            Directory.Delete(folder, recursive: true);
        }
    }

    // The remote side. Sends a prepared packet repeatedly, counts received packets and answers pings.
    sealed class Peer : IDisposable
    {
        const ulong Cookie = 77;

        readonly TcpListener listener = new(IPAddress.Loopback, 0);
        readonly object writing = new(), counting = new();
        Socket? socket;
        byte[] packet = [];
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
            for (; count > 0; count--)
                lock (writing)
                    socket!.Send(packet);
        }

        // Waits until this many more bytes have arrived in DATA packets.
        public void AwaitBytes(long count)
        {
            lock (counting)
                for (awaited += count; received < awaited;)
                    Monitor.Wait(counting);
        }

        void Count(int length)
        {
            lock (counting)
                if ((received += length) >= awaited)
                    Monitor.Pulse(counting);
        }

        void Receive()
        {
            using var accepted = socket = listener.AcceptSocket();
            accepted.NoDelay = true;
            var buffer = new byte[2 * Packet];
            var answer = new byte[17];
            uint unreported = 0;
            for (int filled = 0, count; (count = Read(accepted, buffer, filled)) > 0;)
            {
                filled += count;
                var at = 0;
                while (filled - at >= 2 && BinaryPrimitives.ReadUInt16LittleEndian(buffer.AsSpan(at)) + 2 is var length
                    && filled - at >= length)
                {
                    switch (buffer[at + 2])
                    {
                        case 0:
                            Answer(answer, 2, Cookie, buffer.AsSpan(at + 7, 5));
                            if (buffer[at + 7] == 0)
                                break;
                            packet = [(Block + 2) & 0xFF, (Block + 2) >> 8, 8, buffer[at + 11], .. new byte[Block]];
                            Opened.Set();
                            break;
                        case 8:
                            unreported += (uint)length;
                            Count(length);
                            break;
                        case 9:
                            Answer(answer, 10,
                                BinaryPrimitives.ReadUInt32LittleEndian(
                                    buffer.AsSpan(at + 3)) | (ulong)unreported << 32, []);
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
                return socket.Receive(buffer.AsSpan(from, Packet));
            }
            catch (SocketException)
            {
                return 0;
            }
        }

        public void Dispose() => listener.Dispose();
    }
}
