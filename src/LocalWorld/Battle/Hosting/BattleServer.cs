using System.Collections.Concurrent;
using System.Diagnostics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Runs all fields of a world. One thread steps the fields that have players, twenty times a second. Another
/// one saves the facts that they report. All public methods are thread-safe: work on a field is queued until its next
/// step. Features should use `BattleOrders` instead.</summary>
public sealed partial class BattleServer : IConnectionServer, IDisposable
{
    /// <summary>The lowest id of private fields, such as dungeons and matches. Fields that anyone can enter have lower
    /// ids.</summary>
    public const uint FirstPrivateId = 1_000_000_000;

    const int StepsBetweenSaves = 5;

    // Each thread works in regular steps. After a delay, it makes up for at most this many missed steps.
    const int MostStepsBehind = 5;

    readonly LocalWorldServer world;
    readonly ConcurrentQueue<Action> inbox = [];
    readonly Lock stepping = new(), saving = new(), reading = new();
    readonly ManualResetEventSlim closing = new();
    readonly Thread[] threads;
    (string? Database, BattleContent? Content) known;

    // The last id given to a field that isn't a channel, such as a dungeon. Begins at a random number, so that an id
    // saved before a restart doesn't match a new field.
    uint lastPrivateId = FirstPrivateId + (uint)Random.Shared.Next();
    long steps, lastMinute, lastSecond;

    internal BattleServer(LocalWorldServer world)
    {
        this.world = world;
        threads =
        [
            Start("Battle steps", Field.StepTime, StepFields), Start("Battle facts",
                Field.StepTime * StepsBetweenSaves, UpdateWorld)
        ];
    }

    /// <summary>While set, fields advance only when `Step` is called. Set at first, because the threads can't work
    /// before the world has prepared its store.</summary>
    public bool IsSteppedByHand { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); } = true;

    /// <summary>Whether field bosses and guild battles start at their scheduled times. Tests with a real clock turn
    /// this off, so that they don't depend on the current minute.</summary>
    public bool KeepsTimetable { get; set; } = true;

    /// <summary>Whether players are waiting for a match or haven't accepted one yet. If so, `Matchmaker` runs once a
    /// second.</summary>
    internal bool HasMatches { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Whether there may be unfinished dice rolls for loot. If so, `DiceRolls` checks once a second whether
    /// their time is up. True at the start, because saved rolls may exist.</summary>
    internal bool HasDiceRolls { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); } = true;

    /// <summary>Whether players have signed out recently. If so, `Absences` checks once a second who hasn't
    /// returned.</summary>
    internal bool HasAbsences { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Whether the leader of a party may be gone. If so, `Parties` checks once a second whether another member has to
    /// lead.</summary>
    internal bool HasLostLeaders { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>Called each time the server has advanced all battle fields by one step. Receives the computing time of
    /// the step.</summary>
    public Action<TimeSpan>? OnStepped { get; set; }

    /// <summary>Called after kills, deaths and other events of the fields were saved. Receives the time that saving
    /// took. Runs on the thread that saved them.</summary>
    public Action<TimeSpan>? OnSaved { get; set; }

    /// <summary>The battle tables, or null in a world without tables. They are loaded again after new content was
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

    /// <summary>Advances all fields by 50 ms. Also saves kills, deaths and other events of the fields, as often as the
    /// background thread would.</summary>
    public void Step()
    {
        StepFields();
        if (steps % StepsBetweenSaves == 0)
            UpdateWorld();
    }

    /// <summary>Calls `look` while no field is being simulated, so that it can read the fields safely.</summary>
    public T Inspect<T>(Func<T> look)
    {
        lock (stepping)
            return look();
    }

    public uint NewPrivateId() => Interlocked.Increment(ref lastPrivateId);

    public IConnectionEnd Accept(VirtualConnection connection) => new BattleConnection(this, connection);

    /// <summary>Stops the threads, then saves the fields' remaining events, such as kills and victories.</summary>
    public void Dispose()
    {
        closing.Set();
        foreach (var thread in threads)
            thread.Join();
        foreach (var running in fields.Values.Where(running => running.Field.Rules.OwesResult).ToList())
            Try(running, () =>
            {
                running.Field.Rules.ReportResult();
                TakeFacts(running);
            });
        if (!TrySaveAll())
            Log.Error("The world ends without what players have won since the disk refuses changes.");
    }

    /// <summary>Saves the events that battle fields have reported, such as kills, and runs the tasks that are due every
    /// minute or second.</summary>
    internal void UpdateWorld()
    {
        lock (saving)
        {
            // The rest judges by what has happened. A won siege, for example, must not end as lost while its victory waits.
            if (!TrySaveAll())
                return;
            KeepTimetable();
            DoEachSecond();
            TellOfRecovery();
        }
    }

    // Starts and ends field bosses and guild battles. Runs once a minute.
    void KeepTimetable()
    {
        var minute = world.Clock.Now.ToUnixTimeSeconds() / 60;
        if (minute == lastMinute || tickets.IsEmpty || closing.IsSet || !KeepsTimetable)
            return;
        lastMinute = minute;
        Guard.Run(() => world.Store.Use(tx => tx.Get<FieldBosses>().Update()));
        Guard.Run(() => world.Store.Use(GuildTimetable.Update));
    }

    // Creates matches, closes expired dice rolls, gives up the places of players who have been signed out for too long,
    // replaces party leaders who are gone, and tells who has lost the connection. Runs once a second, and only does what is
    // pending.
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
        if (HasLostLeaders)
            Guard.Run(ReplaceLostLeaders);
        Guard.Run(UpdatePresence);
    }

    void UpdatePresence()
    {
        try
        {
            world.Api.UpdatePresence();
        }
        catch (DatabaseException e) when (e.TakesNoChanges)
        {
            TellOfRefusal(e);   // once, while this fails each second
        }
    }

    void MakeMatches() => Watch(Matchmaker.Update, isOn => HasMatches = isOn);
    void CloseLateDiceRolls() => Watch(DiceRolls.CloseLate, isOn => HasDiceRolls = isOn);
    void EndAbsences() => Watch(Absences.Update, isOn => HasAbsences = isOn);
    void ReplaceLostLeaders() => Watch(Parties.ReplaceLostLeaders, isOn => HasLostLeaders = isOn);

    // Runs `update`, and turns its watch off if nothing more is pending.
    void Watch(Func<Transaction, bool> update, Action<bool> turn)
    {
        // Turn it off before the update, because a player who applies in the meantime turns it on again.
        turn(false);
        try
        {
            if (world.Store.Use(update))
                turn(true);
        }
        catch (DatabaseException e) when (e.TakesNoChanges)
        {
            turn(true);
            TellOfRefusal(e);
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
            ForgetCancelled();
            steps++;
            OnStepped?.Invoke(Stopwatch.GetElapsedTime(start));
        }
    }

    Thread Start(string name, int milliseconds, Action work)
    {
        var thread = new Thread(Run) { Name = name, IsBackground = true };
        thread.Start();
        return thread;

        void Run()
        {
            var clock = Stopwatch.StartNew();
            for (long due = milliseconds; !closing.Wait((int)Math.Max(0, due - clock.ElapsedMilliseconds));)
            {
                if (!IsSteppedByHand)
                    Guard.Run(work);
                due = Math.Max(due + milliseconds, clock.ElapsedMilliseconds - MostStepsBehind * milliseconds);
            }
        }
    }
}
