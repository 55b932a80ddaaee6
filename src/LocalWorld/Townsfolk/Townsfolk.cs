using System.Collections.Concurrent;
using System.Collections.Frozen;

namespace Larkfield.LocalWorld;

/// <summary>Runs the lantern dolls, who keep a single player company. They pause while no real player is signed in.
/// Uses its own thread, except in a world with a `SteppedTime`, where the caller must call `Step`.</summary>
public sealed class Townsfolk : IDisposable
{
    // Times in milliseconds.
    const int StepTime = 250, BetweenRounds = 2000, BetweenTries = 5000;

    readonly LocalWorldServer world;
    readonly FrozenDictionary<string, DollRule[]> answers;
    readonly DollRule[] habits;
    readonly ConcurrentDictionary<long, bool> dolls = [];
    readonly ConcurrentQueue<(long UserSeq, Push Push)> heard = [];
    readonly PriorityQueue<Action, long> due = new();
    readonly Random chance;
    readonly Wanderers wanderers;
    readonly ManualResetEventSlim closing = new();
    readonly Lock stepping = new();
    readonly Thread? thread;
    long roundAt;

    internal Townsfolk(LocalWorldServer world, WorldOptions options)
    {
        this.world = world;
        IsOn = options.HasTownsfolk;
        chance = options.Seed is { } seed ? new(seed) : new();
        wanderers = new(world, chance);
        answers = world.Features.DollRules.Where(rule => rule.Push != null).GroupBy(rule => rule.Push!)
            .ToFrozenDictionary(same => same.Key, same => same.ToArray());
        habits = [.. world.Features.DollRules.Where(rule => rule.Push == null)];
        if (!IsOn || options.Time is SteppedTime)
            return;
        thread = new(Run) { Name = "Townsfolk", IsBackground = true };
        thread.Start();
    }

    public bool IsOn { get; }

    /// <summary>Whether the thread is idle and the caller calls `Step` instead. For tests in which time passes faster
    /// than the thread could follow.</summary>
    internal bool IsSteppedByHand { get => Volatile.Read(ref field); set => Volatile.Write(ref field, value); }

    /// <summary>The USER_SEQ of each doll that has come online since the world was started.</summary>
    public ICollection<long> Awake => dolls.Keys;

    long Now => world.Clock.Now.ToUnixTimeMilliseconds();

    /// <summary>Receives a server message for a player who has no client. If the player is a doll, it can respond to
    /// the message.</summary>
    internal void Hear(Push push, long userSeq)
    {
        if (answers.ContainsKey(push.Type) && dolls.ContainsKey(userSeq))
            heard.Enqueue((userSeq, push));
    }

    internal void HearAll(Push push)
    {
        if (answers.ContainsKey(push.Type))
            foreach (var doll in dolls.Keys)
                heard.Enqueue((doll, push));
    }

    /// <summary>Runs all actions of the lantern dolls that are due. Should be called about four times a
    /// second.</summary>
    public void Step()
    {
        lock (stepping)
            Think();
    }

    void Think()
    {
        if (!IsOn || !world.Api.HasPeople)
            return;
        if (dolls.Count < Doll.Count && world.Battles.Content != null)
            try
            {
                WakeNext();
            }
            catch (DatabaseException e) when (e.TakesNoChanges)
            {
                // The disk is full. This doll wakes when there is room, and those that are awake must still act.
            }
        while (heard.TryDequeue(out var news))
            foreach (var rule in answers[news.Push.Type])
                Plan(rule, news.UserSeq, news.Push, Now + (long)(rule.Seconds * 1000));
        while (due.TryPeek(out _, out var at) && at <= Now)
            Guard.Run(due.Dequeue());
        if (Now < roundAt)
            return;
        roundAt = Now + BetweenRounds;
        Guard.Run(() => wanderers.GoRound(dolls.Keys));
    }

    public void Dispose()
    {
        closing.Set();
        thread?.Join();
    }

    void Run()
    {
        while (!closing.Wait(StepTime))
            if (!IsSteppedByHand)
                Guard.Run(Step);
    }

    // Brings one doll online in each `Step`. Creating all thirty at once would delay the calls of real players.
    void WakeNext()
    {
        var number = dolls.Count;
        var userSeq = world.Store.Use(tx =>
        {
            var doll = Doll.Find(tx, number);
            tx.GetPlayer(doll).GoOnline();
            return doll;
        });
        dolls[userSeq] = true;
        foreach (var habit in habits)
            Plan(habit, userSeq, new(""), Next(habit));
    }

    void Plan(DollRule rule, long userSeq, Push push, long at) => due.Enqueue(() =>
    {
        if (rule.Push == null)
            Plan(rule, userSeq, push, Next(rule));
        try
        {
            rule.Act(new(world, userSeq, chance), push);
        }
        catch (DatabaseException e) when (e.TakesNoChanges)
        {
            // The disk is full. Answer later, because a player may be waiting for it, such as for a new friend.
            if (rule.Push != null)
                Plan(rule, userSeq, push, Now + BetweenTries);
        }
    }, at);

    // Returns when a doll repeats an action. The interval is random, so that the dolls don't all act at the same
    // moment.
    long Next(DollRule habit) => Now + (long)(habit.Seconds * 1000 * (0.5 + chance.NextDouble()));
}
