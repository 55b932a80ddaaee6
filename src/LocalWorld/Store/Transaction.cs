namespace Larkfield.LocalWorld;

/// <summary>An atomic change of the world: a client's call, or the code passed to `Store.Use`. It changes documents
/// like normal objects. If the code returns, they are saved, and then the pushes are sent. If it throws, nothing
/// changes. Use `AfterCommit` to change anything outside the store, such as fields or sessions.</summary>
public class Transaction
{
    /// <summary>The world's data that belongs to no feature: the last id given to a document, the clock and the random
    /// numbers.</summary>
    [Saved("world")]
    internal sealed class Core : WorldState
    {
        /// <summary>The last id given to a saved document. The first one gets 10,001.</summary>
        public long LastSeq = 10_000;
        public long ClockOffsetMs;

        /// <summary>By how many days the world was ahead of the computer's clock when it started last.</summary>
        public int SkippedDays;

        /// <summary>The number of the last random number that was drawn.</summary>
        public ulong Chance;

        /// <summary>The secret from which the random numbers are computed.</summary>
        public byte[] ChanceKey = [];
    }

    readonly List<(object? Key, Action Action)> afterCommit = [];
    readonly List<(object Key, Lazy<object?> Result)> conclusions = [];

    internal Transaction(LocalWorldServer world)
    {
        World = world;
        Documents = new(this, world.Store.Database, world.Store.Shared);
    }

    public LocalWorldServer World { get; }
    public Tables Tables => World.Tables;

    /// <summary>The world's time, the same throughout the transaction.</summary>
    public DateTimeOffset Time { get; private set; }

    /// <summary>`Time` in Unix seconds, as all saved times are.</summary>
    public long Now => Time.ToUnixTimeSeconds();

    /// <summary>The world's random numbers. Their state is saved with the transaction, so a repeated call gets the same
    /// numbers if the first one was refused.</summary>
    public Chance Chance => field ??= new(Get<Core>());

    internal DocumentSet Documents { get; }
    internal bool IsOpen { get; private set; }

    /// <summary>Returns a new id that is unique in the world, for example for an item.</summary>
    public long NextSeq() => ++Get<Core>().LastSeq;

    /// <summary>Moves the world's clock by `span`. The change is saved, so it survives a restart.</summary>
    public void MoveClock(TimeSpan span)
    {
        var offset = Get<Core>().ClockOffsetMs += (long)span.TotalMilliseconds;
        Time += span;
        AfterCommit(() => World.Clock.OffsetMs = offset);
    }

    public Player? FindPlayer(long userSeq) => Find<Player>(userSeq);

    /// <summary>Returns a player. If there is none with this key, throws an error that refuses the call.</summary>
    public Player GetPlayer(long userSeq) => FindPlayer(userSeq) ?? throw new CallError(ERR_CODE_USER_NO_INFO);

    public T Get<T>() where T : WorldState, new() => Documents.State<T>(0);

    public T? Find<T>(long seq) where T : Entity => Documents.Find<T>(seq);

    public Query<T> All<T>() where T : Entity => new(this);

    public T Add<T>(T entity) where T : Entity
    {
        Documents.Add(entity, entity.Seq != 0 ? entity.Seq : NextSeq());
        return entity;
    }

    public T FindOrAdd<T>(long seq) where T : Entity, new() => Find<T>(seq) ?? Add(new T { Seq = seq });

    public void Remove(Entity entity) => Documents.Remove(entity);

    /// <summary>Runs `action` after the transaction was saved, in order and before the next transaction. The action
    /// must not wait for another thread. If several actions have the same key, only the last one runs.</summary>
    public void AfterCommit(Action action, object? key = null)
    {
        if (!IsOpen)
            throw new InvalidOperationException("The transaction is over.");
        if (key != null)
            afterCommit.RemoveAll(earlier => key.Equals(earlier.Key));
        afterCommit.Add((key, action));
    }

    /// <summary>Computes a value at the end of the transaction, for use in `AfterCommit` actions. Actions that pass the
    /// same key share one value.</summary>
    public Lazy<object?> Conclude(object key, Func<object?> compute)
    {
        var known = conclusions.Find(conclusion => key.Equals(conclusion.Key)).Result;
        if (known == null)
            conclusions.Add((key, known = new(compute)));
        return known;
    }

    /// <summary>Sends a push to every client after the commit. `Player.Push` sends one to a single player.</summary>
    public void PushToAll(Push push) => AfterCommit(() => World.Push(push));

    internal void Open() => (IsOpen, Time) = (true, World.Clock.Now);

    internal void Close()
    {
        IsOpen = false;
        Documents.Release();
    }

    internal void RunConclusions()
    {
        // Computing a value may register further ones with `Conclude`, so don't use `foreach`.
        for (var i = 0; i < conclusions.Count; i++)
            _ = conclusions[i].Result.Value;
    }

    internal void RunAfterCommit()
    {
        foreach (var (_, action) in afterCommit)
            Guard.Run(action);   // The transaction is already saved, so an action that fails must not stop the others.
    }
}
