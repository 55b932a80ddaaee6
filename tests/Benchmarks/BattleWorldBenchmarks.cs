using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Benchmarks;

/// <summary>Measures the speed and processor load of a whole game server, with its own threads and real
/// sockets.</summary>
public static class BattleWorldBenchmarks
{
    const int Meadow = 1002, Channels = 3;

    /// <summary>Measures each step of the battle server while 200 players hunt.</summary>
    [Measure("battle 200 hunters")]
    public static void Hunters() => InWorld(world =>
    {
        // Raise the player limit of the meadow's channels, so that all 200 hunters fit in.
        world.Places.Find(Meadow)!.CHANNEL_MAX_USER = 200;
        var hunters = Enumerable.Range(0, 200).Select(i => new Hunter(world, i)).ToList();
        var piece = Yardstick.Steps.WarmedUp();
        var (times, steps, pieces, saving) = (new List<double>(), new List<double>(), new List<double>(), 0.0);
        var (clock, gate, lastStep, lastSave) = (Stopwatch.StartNew(), new object(), 0.0, 0.0);
        // Both are called on threads that do nothing else, so the processor time since the last call is that of the work.
        world.Battles.OnSaved = _ =>
        {
            lock (gate)
                saving += ThreadTime.Now - lastSave;
            lastSave = ThreadTime.Now;
        };
        world.Battles.OnStepped = _ =>
        {
            var (step, saved) = (ThreadTime.Now - lastStep, 0.0);
            lock (gate)
            {
                saved = saving;
                saving = 0;
            }
            if (clock.Elapsed.TotalSeconds > 15)
            {
                times.Add(step + saved);
                steps.Add(step);
                pieces.Add(piece.Run());
            }
            lastStep = ThreadTime.Now;
        };
        var random = new Random(1);
        while (clock.Elapsed.TotalSeconds < 60)
        {
            var orders = world.Battles.Inspect(
                () => hunters.ConvertAll(hunter => PreyOf(world.Battles.HeroOf(hunter.UserSeq), random)));
            foreach (var (hunter, prey) in hunters.Zip(orders).Where(order => order.Second != 0))
                hunter.Send(new vq.CMsgSetTrackTarget { TargetId = prey, WALK_NOTIFY_ID = 1 });
            Thread.Sleep(300);
        }
        world.Battles.IsSteppedByHand = true;
        var kills = world.Battles.Inspect(() => hunters.Sum(hunter => world.Battles.HeroOf(hunter.UserSeq)!.Kills));
        Console.WriteLine($"({kills} kills; {times.Average():0.##} ms on average; without saving "
            + $"{steps.Average():0.##} ms, and {BattleBenchmarks.Percentile(steps, 99):0.##} ms at the 99th percentile)");
        Bench.Beside("battle 200 hunters, step and saving, 99th percentile", BattleBenchmarks.Percentile(times, 99), 15,
            piece, Bench.Low(pieces));
        hunters.ForEach(hunter => hunter.Dispose());
    });

    /// <summary>Measures the time from a key press to the server's answer.</summary>
    [Measure("battle press to answer")]
    public static void Press() => InWorld(world =>
    {
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Cert.connectCert = File.ReadAllBytes(world.CertificateFile);
        var (address, isConnected) = (IPEndPoint.Parse(world.ProxyAddress), false);
        var connection = new KBattleNetConnect();
        var clock = Stopwatch.StartNew();
        double Frames(Func<object?, bool> until)
        {
            for (var start = clock.Elapsed; ; Thread.Sleep(16))
            {
                Frame.Step(clock.Elapsed.TotalSeconds - Clock.RealTime);
                MainDataManager.RunMainActions();
                connection.UpdateClientTick();
                var isOver = until(null);
                while (connection.GetMessage() is { } message)
                {
                    if (message is vq.VMsgDebugMsg { Code: "DELAY" } delay)
                        KBattleNetConnect.MAX_DELAY = delay.Msg![0] * 1000;
                    isOver |= until(message);
                }
                if (isOver)
                    return (clock.Elapsed - start).TotalMilliseconds;
            }
        }

        MainDataManager.instance!.Connect(address.Address.ToString(), address.Port, (success, _) => isConnected = success);
        Frames(_ => isConnected);
        var (userSeq, server) = (StartingStates.Make(world, "meadow", "bench"), 0u);
        RC.user.cipher_login(Session.vsession!, userSeq, "", 1, "bench", "", "", (_, _) => { });
        RC.user.enter_field(Session.vsession!, Meadow, 0, (reply, _) => server = reply.battleServerId);
        Frames(_ => server != 0);
        connection.Connect(server);
        Frames(message => message is vq.VMsgSetupUI);
        connection.Send(new vq.CLoadedLevel());

        var (times, random) = (new List<double>(), new Random(1));
        while (times.Count < 31)
        {
            var readyAt = clock.ElapsedMilliseconds + 700 + random.Next(100);
            Frames(_ => clock.ElapsedMilliseconds > readyAt);
            connection.Send(new vq.CUnitMsgAttack { Pressing = true });
            connection.Send(new vq.CUnitMsgAttack { Pressing = false });
            times.Add(Frames(message => message is vq.VMsgSkillUsed));
        }
        Bench.Within("battle press to answer, median", BattleBenchmarks.Percentile(times, 50), 120);
        MainDataManager.socketManager!.StopThread();
    });

    /// <summary>Measures the additional processor load of the server-controlled townspeople, compared with a server
    /// that has only one player.</summary>
    [Measure("townsfolk")]
    public static void Dolls()
    {
        double alone = 0, withDolls = 0;
        InWorld(world => alone = LoadOf(world));
        InWorld(world => withDolls = LoadOf(world), hasTownsfolk: true);
        Console.WriteLine($"(one person alone {alone:0.##} %, with the dolls {withDolls:0.##} %)");
        Bench.Beside("thirty dolls in an idle world, of a core", withDolls - alone, 5, Yardstick.Steps,
            Bench.InTurns(Yardstick.Steps.Run)[0], "%");
    }

    // Returns the process's load in percent of one core after all townspeople have appeared. Measures several times and
    // uses the lowest value.
    static double LoadOf(LocalWorldServer world)
    {
        const int settling = 20, stretches = 8;
        using var person = new Hunter(world, 0);
        Thread.Sleep(TimeSpan.FromSeconds(settling));
        if (world.Townsfolk.IsOn && world.Townsfolk.Awake.Count < Doll.Count)
            throw new TimeoutException($"Only {world.Townsfolk.Awake.Count} dolls woke up");
        return Enumerable.Range(0, stretches).Min(_ =>
        {
            var (before, clock) = (Environment.CpuUsage.TotalTime, Stopwatch.StartNew());
            Thread.Sleep(TimeSpan.FromSeconds(4));
            return 100 * (Environment.CpuUsage.TotalTime - before) / clock.Elapsed;
        });
    }

    static void InWorld(Action<LocalWorldServer> measure, bool hasTownsfolk = false)
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;
        using (var world = new LocalWorldServer(new()
        {
            DataFolder = folder, ContentFolder = BattleBenchmarks.ContentFolder, HasTownsfolk = hasTownsfolk,
        }))
            measure(world);
        Directory.Delete(folder, recursive: true);
    }

    // Picks a random visible monster, so that the hunters spread over the field.
    static uint PreyOf(HeroUnit? hero, Random random)
        => hero is { IsAlive: true, Target: null } && hero.Viewer!.Seen.Where(hero.CanAttack).ToList() is [_, ..] prey
            ? prey[random.Next(prey.Count)].Id : 0;

    // A minimal client that signs in and enters the meadow. It discards all received data, but acknowledges it like the
    // game does.
    sealed class Hunter : IDisposable
    {
        const byte Syn = 0, Data = 8, ApiLine = 1, BattleLine = 2;

        readonly TcpClient socket = new() { NoDelay = true };
        readonly byte[] scramble;

        public Hunter(LocalWorldServer world, int number)
        {
            var (pid, channel) = ($"hunter{number}", 1 + number % Channels);
            UserSeq = StartingStates.Make(world, $"meadow:{101 + number / Channels % 3}:5", pid, $"사냥꾼{number}");
            // Use several source addresses, because the server limits the number of clients for each internet
            // connection.
            socket.Client.Bind(new IPEndPoint(new IPAddress([127, 0, 1, (byte)(1 + number % 4)]), 0));
            socket.Connect(IPEndPoint.Parse(world.ProxyAddress));
            using var certificate = X509CertificateLoader.LoadCertificateFromFile(world.CertificateFile);
            Open(0, ApiLine, [0, .. certificate.GetRSAPublicKey()!.Encrypt(new byte[16], RSAEncryptionPadding.Pkcs1)]);
            var accepted = new byte[3 + sizeof(ulong)];
            socket.GetStream().ReadExactly(accepted);
            socket.GetStream().ReadExactly(new byte[sizeof(ushort) + BitConverter.ToUInt16(accepted) - accepted.Length]);
            scramble = Encoding.ASCII.GetBytes(unchecked(BitConverter.ToUInt64(accepted, 3) + ApiLine).ToString());
            _ = DropAndAcknowledge();

            Call("user.cipher_login", $"""[{UserSeq},"",1,"{pid}","",""]""");
            Call("user.enter_field", $"[{Meadow},0]");
            Call("user.change_channel", $"[{Meadow},{channel}]");
            if (!SpinWait.SpinUntil(() => world.Battles.ServerOf(UserSeq) == Places.BattleServer(Meadow, channel), 10_000))
                throw new TimeoutException("A hunter got no ticket.");
            // Wait until the server has finished the call above. Only then does the field accept the client.
            world.Store.Use(_ => { });
            Open(world.Battles.ServerOf(UserSeq), BattleLine, []);
            Send(new vq.CConnAuth());
            Send(new vq.CLoadedLevel());
        }

        public long UserSeq { get; }

        public void Send(vq.IClientMessage message)
        {
            var bytes = new MemoryStream();
            message.EncodePacket(new(bytes));
            SendData(BattleLine, bytes.ToArray());
        }

        public void Dispose() => socket.Dispose();

        async Task DropAndAcknowledge()
        {
            var (stream, frame) = (new BufferedStream(socket.GetStream()), new byte[ushort.MaxValue]);
            var (received, sincePing) = (0u, Stopwatch.StartNew());
            while (true)
            {
                await stream.ReadExactlyAsync(frame.AsMemory(0, sizeof(ushort)));
                var length = BitConverter.ToUInt16(frame);
                await stream.ReadExactlyAsync(frame.AsMemory(0, length));
                received += frame[0] == Data ? (uint)(sizeof(ushort) + length) : 0;
                if (sincePing.Elapsed.TotalSeconds < SocketManager.DEFAULT_PING_MIN_WAIT_SEC)
                    continue;
                SendFrame(new WireWriter().Byte((byte)TCPControl.CTRL_PING).UInt(received));
                received = 0;
                sincePing.Restart();
            }
        }

        void Open(uint server, byte line, byte[] key)
            => SendFrame(new WireWriter().Byte(Syn).UInt(0).UInt(server).Byte(line).UShort((ushort)key.Length).Raw(key));

        void Call(string method, string arguments) => SendData(ApiLine, new WireWriter().UShort(1).UShort((ushort)method.Length)
            .Raw(Encoding.ASCII.GetBytes(method)).Byte(0).Int(arguments.Length)
            .Raw(Encoding.ASCII.GetBytes(arguments)).ToArray());

        void SendData(byte line, byte[] bytes)
            => SendFrame(new WireWriter().Byte(Data).Byte(line)
                .Raw([.. bytes.Select((b, i) => (byte)(b ^ scramble[i % scramble.Length]))]));

        void SendFrame(WireWriter frame)
        {
            lock (socket)
                socket.GetStream().Write(new WireWriter().UShort((ushort)frame.Length).Raw(frame.Written).Written);
        }
    }
}
