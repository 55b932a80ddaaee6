using System.Collections.Concurrent;
using System.Diagnostics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Runs all fields of a world. One thread steps those with a player in them, twenty times a second; a second
/// one turns their facts into transactions. Any thread may call: what touches a field is posted, and done before the
/// next step. Features use it through `BattleOrders`.</summary>
public sealed partial class BattleServer : IConnectionServer, IDisposable
{
    /// <summary>Fields that are no channels get their ids from here on.</summary>
    public const uint FirstPrivateId = 1_000_000_000;

    const int StepsBetweenSaves = 5;

    // Steps that the thread makes up for after it was held up.
    const int MostStepsBehind = 5;

    readonly LocalWorldServer world;
    readonly ConcurrentQueue<Action> inbox = [];
    readonly ConcurrentQueue<Fact> facts = [];
    readonly Lock stepping = new(), saving = new(), reading = new();
    readonly ManualResetEventSlim closing = new();
    readonly Thread[] threads;
    (string? Database, BattleContent? Content) known;

    // Begins anywhere: some ids are saved, and after a restart they must not be those of somebody else's field.
    uint lastPrivateId = FirstPrivateId + (uint)Random.Shared.Next();
    long steps, lastMinute, lastSecond;

    internal BattleServer(LocalWorldServer world, bool isSteppedByHand)
    {
        this.world = world;
        IsSteppedByHand = isSteppedByHand;
        threads =
        [
            Start("Battle steps", Field.StepTime, StepFields), Start("Battle facts",
                Field.StepTime * StepsBetweenSaves, SaveFacts)
        ];
    }

    /// <summary>While set, fields move only when `Step` is called.</summary>
    public bool IsSteppedByHand { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Off, no field boss comes: for tests that run on the real clock and must not depend on the minute.</summary>
    public bool KeepsTimetable { get; set; } = true;

    /// <summary>Somebody waits for a match, or hasn't answered yet.</summary>
    internal bool HasMatches { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Players may be rolling for loot. So they may after a start of the world.</summary>
    internal bool HasDiceRolls { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); } = true;

    /// <summary>Hears how long each step of all fields took, on the thread that made it.</summary>
    public Action<TimeSpan>? OnStepped { get; set; }

    /// <summary>The same for each saving of facts.</summary>
    public Action<TimeSpan>? OnSaved { get; set; }

    /// <summary>Null in a world without tables. A new build is read when it comes.</summary>
    public BattleContent? Content
    {
        get
        {
            lock (reading)
            {
                if (world.Content.Database is { } database && database != known.Database)
                    known = (database, world.Content.FindDatabase(database) is { } file
                        ? BattleContent.Read(file, world.Content.LoadMesh) : null);
                return known.Content;
            }
        }
    }

    /// <summary>Plays 50 ms in all fields, and saves their facts as often as the world's own thread would.</summary>
    public void Step()
    {
        StepFields();
        if (steps % StepsBetweenSaves == 0)
            SaveFacts();
    }

    /// <summary>Between two steps: for tests and tools that look into the fields.</summary>
    public T Inspect<T>(Func<T> look)
    {
        lock (stepping)
            return look();
    }

    public uint NewPrivateId() => Interlocked.Increment(ref lastPrivateId);

    public IConnectionEnd Accept(VirtualConnection connection) => new BattleConnection(this, connection);

    /// <summary>What the fields have reported is still saved.</summary>
    public void Dispose()
    {
        closing.Set();
        foreach (var thread in threads)
            thread.Join();
        SaveFacts();
    }

    /// <summary>One transaction for all. Should that fail, each gets its own, so that a bad one takes no others with
    /// it.</summary>
    internal void SaveFacts()
    {
        lock (saving)
        {
            KeepTimetable();
            SettleParties();
            if (facts.IsEmpty)
                return;
            var (start, taken) = (Stopwatch.GetTimestamp(), new List<Fact>());
            while (facts.TryDequeue(out var fact))
                taken.Add(fact);
            if (!Guard.Run(() => world.Store.Use(tx => taken.ForEach(fact => BattleFacts.Apply(tx, fact)))) && taken.Count > 1)
                foreach (var fact in taken)
                    Guard.Run(() => world.Store.Use(tx => BattleFacts.Apply(tx, fact)));
            OnSaved?.Invoke(Stopwatch.GetElapsedTime(start));
        }
    }

    // Field bosses come and go at whole minutes. A world in which nobody plays needs none.
    void KeepTimetable()
    {
        var minute = world.Clock.Now.ToUnixTimeSeconds() / 60;
        if (minute == lastMinute || ticketServers.IsEmpty || closing.IsSet || !KeepsTimetable)
            return;
        lastMinute = minute;
        Guard.Run(() => world.Store.Use(tx => tx.Get<FieldBosses>().Update()));
        Guard.Run(() => world.Store.Use(GuildTimetable.Update));
    }

    // Once a second while there is need.
    void SettleParties()
    {
        var second = world.Clock.Now.ToUnixTimeSeconds();
        if (second == lastSecond || closing.IsSet)
            return;
        lastSecond = second;
        if (HasMatches)
        {
            HasMatches = false;   // an application that comes meanwhile sets it anew
            Guard.Run(() =>
            {
                if (world.Store.Use(Matchmaker.Look))
                    HasMatches = true;   // not `|=`, which reads it before the look
            });
        }
        if (HasDiceRolls)
        {
            HasDiceRolls = false;
            Guard.Run(() =>
            {
                if (world.Store.Use(DiceRolls.CloseLate))
                    HasDiceRolls = true;
            });
        }
    }

    void StepFields()
    {
        lock (stepping)
        {
            var start = Stopwatch.GetTimestamp();
            for (var left = inbox.Count; left > 0 && inbox.TryDequeue(out var order); left--)
                Guard.Run(order);
            foreach (var running in fields.Values)
                Step(running);
            steps++;
            OnStepped?.Invoke(Stopwatch.GetElapsedTime(start));
        }
    }

    Thread Start(string name, int milliseconds, Action work)
    {
        var thread = new Thread(() =>
        {
            var clock = Stopwatch.StartNew();
            for (long due = milliseconds; !closing.Wait((int)Math.Max(0, due - clock.ElapsedMilliseconds));)
            {
                if (!IsSteppedByHand)
                    Guard.Run(work);
                due = Math.Max(due + milliseconds, clock.ElapsedMilliseconds - MostStepsBehind * milliseconds);
            }
        }) { Name = name, IsBackground = true };
        thread.Start();
        return thread;
    }
}
