using System.Collections.Concurrent;
using System.Diagnostics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Runs all fields of a world. One thread steps those with a player in them, twenty times a second; another
/// saves what they report. Any thread may call: work on a field is queued, and done before its next step. Features use
/// it through `BattleOrders`.</summary>
public sealed partial class BattleServer : IConnectionServer, IDisposable
{
    /// <summary>The smallest id of fields that aren't channels.</summary>
    public const uint FirstPrivateId = 1_000_000_000;

    const int StepsBetweenSaves = 5;

    // How many missed steps a thread makes up for at most after it was held up.
    const int MostStepsBehind = 5;

    readonly LocalWorldServer world;
    readonly ConcurrentQueue<Action> inbox = [];
    readonly ConcurrentQueue<Fact> facts = [];
    readonly Lock stepping = new(), saving = new(), reading = new();
    readonly ManualResetEventSlim closing = new();
    readonly Thread[] threads;
    (string? Database, BattleContent? Content) known;

    // Begins at a random number: some ids are saved, and after a restart they must not name a new field of somebody
    // else.
    uint lastPrivateId = FirstPrivateId + (uint)Random.Shared.Next();
    long steps, lastMinute, lastSecond;

    internal BattleServer(LocalWorldServer world, bool isSteppedByHand)
    {
        this.world = world;
        IsSteppedByHand = isSteppedByHand;
        threads =
        [
            Start("Battle steps", Field.StepTime, StepFields), Start("Battle facts",
                Field.StepTime * StepsBetweenSaves, UpdateWorld)
        ];
    }

    /// <summary>While set, fields move only when `Step` is called.</summary>
    public bool IsSteppedByHand { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Whether field bosses and guild battles come at their times. Tests that use the real clock turn it off,
    /// so as not to depend on the minute.</summary>
    public bool KeepsTimetable { get; set; } = true;

    /// <summary>Whether players wait for a match or have yet to accept one. `Matchmaker` then looks at them once a
    /// second.</summary>
    internal bool HasMatches { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Whether players may be rolling dice for loot. `DiceRolls` then checks once a second for rolls whose
    /// time is up. True at the start, as rolls are saved.</summary>
    internal bool HasDiceRolls { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); } = true;

    /// <summary>Whether players have signed out a moment ago. `Absences` then looks once a second for those who stay
    /// away.</summary>
    internal bool HasAbsences { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Called after each step of all fields with the time that it took, on the thread that made the
    /// step.</summary>
    public Action<TimeSpan>? OnStepped { get; set; }

    /// <summary>Called after facts were saved with the time that it took, on the thread that saved them.</summary>
    public Action<TimeSpan>? OnSaved { get; set; }

    /// <summary>The battle tables; null in a world without tables. They are read anew when new content has been
    /// built.</summary>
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
            UpdateWorld();
    }

    /// <summary>Calls `look` between two steps, when it can safely read the fields.</summary>
    public T Inspect<T>(Func<T> look)
    {
        lock (stepping)
            return look();
    }

    public uint NewPrivateId() => Interlocked.Increment(ref lastPrivateId);

    public IConnectionEnd Accept(VirtualConnection connection) => new BattleConnection(this, connection);

    /// <summary>Ends the threads, then saves what the fields have reported.</summary>
    public void Dispose()
    {
        closing.Set();
        foreach (var thread in threads)
            thread.Join();
        UpdateWorld();
    }

    /// <summary>Saves what the fields have reported, and does what is due each minute or second.</summary>
    internal void UpdateWorld()
    {
        lock (saving)
        {
            KeepTimetable();
            DoEachSecond();
            if (!facts.IsEmpty)
                SaveFacts();
        }
    }

    // Saves all queued facts in one transaction. If that fails, each fact gets a transaction of its own, so that a
    // bad one doesn't take others with it.
    void SaveFacts()
    {
        var start = Stopwatch.GetTimestamp();
        var taken = new List<Fact>();
        while (facts.TryDequeue(out var fact))
            taken.Add(fact);
        var isSaved = Guard.Run(() => world.Store.Use(tx => taken.ForEach(fact => BattleFacts.Apply(tx, fact))));
        if (!isSaved && taken.Count > 1)
            foreach (var fact in taken)
                Guard.Run(() => world.Store.Use(tx => BattleFacts.Apply(tx, fact)));
        OnSaved?.Invoke(Stopwatch.GetElapsedTime(start));
    }

    // Begins and ends the visits of field bosses and the guild battles, at whole minutes. A world in which nobody plays
    // needs none.
    void KeepTimetable()
    {
        var minute = world.Clock.Now.ToUnixTimeSeconds() / 60;
        if (minute == lastMinute || tickets.IsEmpty || closing.IsSet || !KeepsTimetable)
            return;
        lastMinute = minute;
        Guard.Run(() => world.Store.Use(tx => tx.Get<FieldBosses>().Update()));
        Guard.Run(() => world.Store.Use(GuildTimetable.Update));
    }

    // Makes matches, closes late dice rolls and ends absences, once a second, while there are any.
    void DoEachSecond()
    {
        var second = world.Clock.Now.ToUnixTimeSeconds();
        if (second == lastSecond || closing.IsSet)
            return;
        lastSecond = second;
        if (HasMatches)
            Guard.Run(MakeMatches);
        if (HasDiceRolls)
            Guard.Run(CloseLateDiceRolls);
        if (HasAbsences)
            Guard.Run(EndAbsences);
    }

    void MakeMatches()
    {
        HasMatches = false;   // a player who applies meanwhile sets it again
        if (world.Store.Use(Matchmaker.Update))
            HasMatches = true;   // not `|=`, which reads it before the update
    }

    void CloseLateDiceRolls()
    {
        HasDiceRolls = false;
        if (world.Store.Use(DiceRolls.CloseLate))
            HasDiceRolls = true;
    }

    void EndAbsences()
    {
        HasAbsences = false;
        if (world.Store.Use(Absences.Update))
            HasAbsences = true;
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
