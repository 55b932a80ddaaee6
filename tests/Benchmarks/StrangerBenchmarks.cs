/*
 * Puts one kind of load at a time on a fresh local server and measures what it costs the others.
 * Drops fills a mailbox, Entries piles up admissions that nobody uses, and Strangers opens many
 * short connections while one player keeps calling. InWorld gives each of them a server with an
 * empty data folder and cleans up afterwards; other benchmarks use it too. The clients here run in
 * the server's own process, so their memory and processor time are part of the results.
 */
using System.Buffers.Binary;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Measures how much a single client can delay all others, by cheating or by playing for a very long
/// time.</summary>
public static class StrangerBenchmarks
{
    /// <summary>Measures how long it takes to send loot to a player's mailbox because his bag is full. Compares an
    /// empty mailbox with one that contains 20,000 mails.</summary>
    [Measure("store drop with a full bag")]
    public static void Drops() => InWorld(world =>
    {
        const int waiting = 20_000, sword = 12201;
        // Player 0 keeps an empty mailbox and player 1 gets the 20,000 mails.
        var players = new[] { "none", "many" }.Select((pid, i) => StartingStates.Make(world, "full-bag", pid, $"사냥꾼{i}")).ToArray();
        world.Store.Use(tx =>
        {
            for (var i = 0; i < waiting; i++)
                tx.Add(new Mail { UserSeq = players[1], Goods = Goods.Item(sword), SentAt = tx.Now, ClosesAt = tx.Now + 3600 });
        });
        void Drop(int player) => world.Store.Use(
            tx => BattleFacts.Loot(tx.GetPlayer(players[player]), Goods.Item(sword), new("FIELD")));
        // Sends the same item straight to the mailbox, without the loot code and its full bag.
        // These times are only printed, to show how much of a drop is the mail itself.
        void Write(int player) => world.Store.Use(
            tx => tx.GetPlayer(players[player]).Mailbox().Send(new() { Goods = Goods.Item(sword) }));
        // The times come back in this order: even indexes belong to the empty mailbox, odd ones to
        // the full one.
        Action[] calls = [() => Drop(0), () => Drop(1), () => Write(0), () => Write(1)];
        var times = Bench.InTurns(15, Array.ConvertAll<Action, Func<double>>(calls, call => () => Bench.Elapsed(call, calls: 20)));
        Bench.Against("store drop with a full bag, 20,000 waiting mails against none", times[1], times[0], 1.5);
        Console.WriteLine($"(a new mail: {times[3]:0.##} ms against {times[2]:0.##})");
    });

    [Measure("battle unused entries")]
    public static void Entries() => InWorld(world =>
    {
        // The battles then advance only through the explicit Step below, so no other step
        // interferes with the measured one.
        world.Battles.IsSteppedByHand = true;
        var userSeq = StartingStates.Make(world, "fresh", "bench");
        var lobby = world.Places.Lobby;
        double Enter(int times)
        {
            // Each admission gets a new private id and the player never goes there. The admissions
            // themselves stay outside the measured work, which is only the step.
            for (var i = 0; i < times; i++)
                world.Store.Use(tx => tx.GetPlayer(userSeq).Admit(lobby, server: world.Battles.NewPrivateId()));
            return Bench.Work(world.Battles.Step);
        }
        var times = Bench.InTurns(5, () => Enter(2000), Yardstick.Steps.Run);
        Bench.Beside("battle step after 2,000 unused entries of one player", times[0], 6, Yardstick.Steps, times[1]);
    });

    /// <summary>Measures how long a player's calls take while 2,000 other clients connect, complete the key exchange
    /// and disconnect.</summary>
    [Measure("net 2,000 strangers")]
    public static void Strangers() => InWorld(world =>
    {
        var userSeq = StartingStates.Make(world, "fresh", "bench");
        using var certificate = X509CertificateLoader.LoadCertificateFromFile(world.CertificateFile);
        // Encrypted once and reused for all visits, so the visitors spend little processor time of
        // their own.
        byte[] key = [0, .. certificate.GetRSAPublicKey()!.Encrypt(new byte[16], RSAEncryptionPadding.Pkcs1)];
        var address = IPEndPoint.Parse(world.ProxyAddress);
        void Visit(int times)
        {
            // The last byte of the address runs from 1 to 100, so 2,000 visits use each address 20
            // times. Port 0 lets the system choose a free one.
            for (var i = 0; i < times; i++)
            {
                using var socket = new TcpClient();
                // Visitors use different addresses, because the server refuses too many connections from the same one.
                socket.Client.Bind(new IPEndPoint(new IPAddress([127, 0, 1, (byte)(1 + i % 100)]), 0));
                socket.Connect(address);
                // The message has a length field of 2 bytes, a header of 12 bytes and the key. The
                // length field doesn't count itself: a key of 257 bytes makes 271 bytes in all and
                // a length of 269. The last two bytes of the header hold the key's own length.
                var syn = new byte[2 + 12 + key.Length];
                BinaryPrimitives.WriteUInt16LittleEndian(syn, (ushort)(syn.Length - 2));
                syn[11] = 1;   // the id of the new connection
                BinaryPrimitives.WriteUInt16LittleEndian(syn.AsSpan(12), (ushort)key.Length);
                key.CopyTo(syn, 14);
                socket.GetStream().Write(syn);
                // Waits for the start of the server's answer, so a visit doesn't end before the
                // server has dealt with the key. If the server closes the connection earlier, this
                // throws.
                socket.GetStream().ReadExactly(new byte[3]);
            }
        }
        // The first visits cause one-time allocations, which should not count as growth.
        Visit(100);
        GC.Collect();
        var (before, clock, calls) = (Environment.WorkingSet, Stopwatch.StartNew(), new List<double>());
        var visits = Task.Run(() => Visit(2000));
        // Leaves up to 10 ms between two calls and ends the loop when the visits are over. Wait
        // also rethrows an exception from a failed visit.
        while (!visits.Wait(10))
        {
            var start = Stopwatch.GetTimestamp();
            world.Call<RC.user.set_game_option_res>(userSeq, "REJECT_PARTY");
            calls.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Console.WriteLine($"(they came within {clock.Elapsed.TotalSeconds:0.#} s)");
        Bench.Within("net 2,000 strangers, memory", (Environment.WorkingSet - before) / 1e6, 50, "MB");
        Bench.Within("net 2,000 strangers, a player's call, 99th percentile", BattleBenchmarks.Percentile(calls, 99), 50);
    });

    internal static void InWorld(Action<LocalWorldServer> measure)
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;
        // The inner block disposes the server before its data folder is deleted.
        using (var world = new LocalWorldServer(new() { DataFolder = folder, ContentFolder = BattleBenchmarks.ContentFolder }))
            measure(world);
        Directory.Delete(folder, recursive: true);
    }
}
