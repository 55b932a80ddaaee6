using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using ServerField = Larkfield.LocalWorld.Battle.Field;

namespace Larkfield.Benchmarks;

using Viewer = LocalWorld.Battle.Viewer;

/// <summary>Measures battle fields without a server around them, and the decoding of their messages.</summary>
public static class BattleBenchmarks
{
    const int Meadow = 1002, StepsPerSecond = 1000 / ServerField.StepTime;

    // The number of bytes that the proxy adds to the messages of each battle step.
    const int FrameHeader = 4;

    /// <summary>Measures the simulation steps of a battle field in which many units fight.</summary>
    [Measure("battle field steps")]
    public static void Steps()
    {
        var content = ReadContent();
        var piece = Yardstick.Steps.WarmedUp();
        var (small, pieceTime, brawl) = Time(runs: 4, piece, () => new(content, units: 300, viewers: 10));
        Bench.Beside("battle step of 200 units, average", small.Average(), 0.5, piece, pieceTime);
        Bench.Beside("battle step of 200 units, 99th percentile", Percentile(small, 99), 0.75, piece, pieceTime);
        Bench.Within("battle step of 200 units, allocation in a second (median)", AllocatedASecond(brawl), 0.5, "bytes");
        var (large, _, _) = Time(runs: 2, piece, () => new(content, units: 3000, viewers: 10));
        Bench.Against("battle step of 2,000 units against 200", large.Average(), small.Average(), 15);
    }

    [Measure("battle traffic")]
    public static void Traffic()
    {
        var content = ReadContent();
        var idle = new ServerField(content, content.Stages[Meadow], seed: 1);
        var amongMonsters = new Arrival(new(new(0, 0, -12), 0));
        var hero = idle.Enter(HeroSheet.Plain(content, 1, "길손", 101, 12), amongMonsters, new());
        Bench.Within("battle bytes a second, idle in the meadow", BytesPerSecond(idle.Step, hero.Viewer!), 200, "bytes");
        var brawl = new Brawl(content, units: 60, viewers: 1);
        Bench.Within("battle bytes a second, 40 units fighting", BytesPerSecond(brawl.Step, brawl.Viewers[0]), 10_000, "bytes");
    }

    /// <summary>Measures how fast the client decodes messages. For comparison, a `BinaryReader` reads the same fields
    /// without creating any messages.</summary>
    [Measure("battle decoding")]
    public static void Decoding()
    {
        var brawl = new Brawl(ReadContent(), units: 60, viewers: 1, records: true);
        var recording = new MemoryStream();
        for (var step = 0; step < 120 * StepsPerSecond; step++)
        {
            brawl.Step();
            recording.Write(brawl.Viewers[0].Packet);
        }
        var bytes = recording.ToArray();
        var widths = FieldWidths(bytes);
        Bench.Against("battle decoding of a fight", () => Bench.Work(() =>
        {
            var reader = new BinaryReader(new MemoryStream(bytes));
            for (var stream = reader.BaseStream; stream.Position < bytes.Length;)
                GC.KeepAlive(vq.ServerPacket.Decode(reader, reader.ReadByte()));
        }, calls: 5), () => Bench.Work(() =>
        {
            var reader = new BinaryReader(new MemoryStream(bytes));
            foreach (var width in widths)
                _ = width switch
                {
                    1 => reader.ReadByte(),
                    2 => reader.ReadInt16(),
                    4 => reader.ReadInt32(),
                    _ => reader.ReadInt64()
                };
        }, calls: 5), 2);
    }

    internal static double Percentile(List<double> values, int percent) => values.Order().ElementAt(values.Count * percent / 100);

    internal static string ContentFolder => Path.GetFullPath("build/content");

    internal static BattleContent ReadContent()
    {
        var folder = new ContentFolder(ContentFolder);
        return BattleContent.Read(folder.FindDatabase(folder.Database!)!, folder.LoadMesh);
    }

    // Plays two minutes of the same fight several times. Returns the milliseconds for each step and for the reference
    // task, and the fight at the end of the last run.
    static (List<double> Times, double Piece, Brawl Brawl) Time(int runs, Yardstick piece, Func<Brawl> begin)
    {
        var brawl = begin();
        var (times, pieceTime) = Bench.Replay(runs, 120 * StepsPerSecond, piece, () =>
        {
            for (brawl = begin(); brawl.Field.Now < 60_000;)
                brawl.Step();
            return brawl.Step;
        });
        var fighting = brawl.Field.Units.Count(unit => unit.IsInBattle);
        Console.WriteLine($"({fighting} of {brawl.Field.Units.Count} units are fighting)");
        return (times, pieceTime, brawl);
    }

    // Returns the median of the bytes allocated per second. The median is used because pools occasionally grow.
    static long AllocatedASecond(Brawl brawl)
    {
        const int warmUp = 480, measured = 120;
        var seconds = Enumerable.Range(0, warmUp + measured).Select(_ => Enumerable.Range(0, StepsPerSecond).Sum(_ =>
        {
            brawl.GiveOrders();
            var before = GC.GetAllocatedBytesForCurrentThread();
            brawl.Field.Step();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        })).ToList();
        return seconds[warmUp..].Order().ElementAt(measured / 2);
    }

    static double BytesPerSecond(Action step, Viewer viewer)
    {
        const int settling = 5, measured = 120;
        var bytes = 0L;
        for (var i = 0; i < (settling + measured) * StepsPerSecond; i++)
        {
            step();
            bytes += i >= settling * StepsPerSecond ? viewer.Packet.Length + FrameHeader : 0;
        }
        return (double)bytes / measured;
    }

    // Returns the width in bytes of each field in the encoded battle messages, in the order in which the client reads
    // them.
    static byte[] FieldWidths(byte[] bytes)
    {
        var stream = new WatchedStream(bytes);
        for (var reader = new BinaryReader(stream); stream.Position < bytes.Length;)
            vq.ServerPacket.Decode(reader, reader.ReadByte());
        return [.. stream.Widths];
    }

    sealed class WatchedStream(byte[] bytes) : MemoryStream(bytes)
    {
        public List<byte> Widths { get; } = [];

        public override int ReadByte()
        {
            Widths.Add(1);
            return base.ReadByte();
        }

        public override int Read(Span<byte> buffer)
        {
            if (buffer.Length is 2 or 4 or 8)
                Widths.Add((byte)buffer.Length);
            else
                Widths.AddRange([.. Enumerable.Repeat((byte)8, buffer.Length / 8),
                    .. Enumerable.Repeat((byte)1, buffer.Length % 8)]);
            return base.Read(buffer);
        }
    }

    // Two camps of monsters that fight, die and respawn in the meadow, twenty at each spot, with heroes among them.
    sealed class Brawl
    {
        const int PerSpot = 20;

        static readonly int[] Kinds = [2001, 2003, 2004, 2005, 2006];

        readonly List<HeroUnit> heroes = [];

        public Brawl(BattleContent content, int units, int viewers, bool records = false)
        {
            var meadow = content.Stages[Meadow];
            var side = (int)Math.Ceiling(Math.Sqrt(units / PerSpot));
            var spots = Enumerable.Range(0, units / PerSpot).ToDictionary(i => i.ToString(),
                i => new Spot(new Vector3(i % side - side / 2, 0, i / side - side / 2) * 11 + new Vector3(0, 0, -8), 0));
            var spawns = Enumerable.Range(0, units - viewers).Select(i => new rk.StageMonster
            {
                MOB_IDX = Kinds[i / 2 % Kinds.Length], SPOT_NAME = (i / PerSpot).ToString(), CAMP = 1 + i % 2,
                RESPAWN_TYPE = "TIME",
            });
            Field = new(content, meadow with { Spots = spots, Spawns = [.. spawns] }, seed: 1);
            for (var i = 0; i < viewers; i++)
            {
                var viewer = new Viewer
                {
                    Records = records ? Enumerable.Range(0, 256).Select(code => (byte)code).ToHashSet() : null
                };
                var sheet = HeroSheet.Plain(content, i + 1, "길손", 101 + i % 3, 30);
                heroes.Add(Field.Enter(sheet, new(spots[(i * spots.Count / viewers).ToString()]), viewer));
                heroes[^1].Obey(new vq.CLoadedLevel());
                Viewers.Add(viewer);
            }
        }

        public ServerField Field { get; }
        public List<Viewer> Viewers { get; } = [];

        public void Step()
        {
            GiveOrders();
            Field.Step();
        }

        // Revives dead heroes and makes idle ones attack, as their players would.
        public void GiveOrders()
        {
            Field.Facts.Clear();
            foreach (var hero in heroes)
                if (!hero.IsAlive)
                    hero.Revive(atStart: false);
                else if (hero.Target == null && hero.NearestFoe(20) is { } foe)
                    hero.Obey(new vq.CMsgSetTrackTarget { TargetId = foe.Id, WALK_NOTIFY_ID = 1 });
        }
    }
}
