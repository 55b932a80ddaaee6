using System.Security.Cryptography;

namespace Larkfield.LocalWorld;

/// <summary>Marks a method `static void Name(Transaction tx)` that upgrades the saved documents of an older store to
/// `version`. Needed only when a member is renamed or its meaning changes, not for new classes and members. The highest
/// version of all upgrades is the version of the store.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class UpgradeAttribute(int version) : Attribute
{
    public int Version => version;
}

/// <summary>Saves the world's progress in SQLite. Thread-safe: transactions run one at a time. Their changes are on
/// disk before any client is told about them.</summary>
public sealed class Store : IDisposable
{
    readonly Lock gate = new();
    readonly LocalWorldServer world;
    readonly StoreFile file;
    readonly HashSet<string> indexedQueries = [];
    Transaction? running;
    bool isClosed;

    internal Store(LocalWorldServer world, string folder)
    {
        this.world = world;
        file = new(folder, world.Features.Version);
        Shared = new(file.Database);
    }

    /// <summary>The file that keeps the data that was damaged when the world started. Null if nothing was
    /// damaged.</summary>
    public string? DamagedFile => file.DamagedFile;

    /// <summary>Whether the world continues in spite of the damage, and doesn't start anew.</summary>
    public bool IsRestored => DamagedFile != null && file.Version > 0;

    /// <summary>When the disk last refused a change, in Unix seconds of the world's clock. 0 if it never has.</summary>
    public long RefusedAt { get; private set; }

    internal Database Database => file.Database;
    internal SharedDocuments Shared { get; }

    /// <summary>Runs a transaction. Transactions can't be nested: inside one, pass it on as a parameter.</summary>
    public T Use<T>(Func<Transaction, T> work) => Run(new Transaction(world), work);

    public void Use(Action<Transaction> work) => Use(tx =>
    {
        work(tx);
        return true;
    });

    public void Dispose()
    {
        lock (gate)
        {
            if (isClosed)
                return;
            isClosed = true;
            file.Dispose();
        }
    }

    /// <summary>Upgrades the file to the tables and version that the features need, in one transaction.</summary>
    internal void Prepare(int? seed)
    {
        if (file.Version > 0 && file.Version < world.Features.Version)
            file.KeepOldVersion();
        Use(tx => Prepare(tx, seed));
        if (file.HasOldCopy)
            file.KeepCopy();
    }

    void Prepare(Transaction tx, int? seed)
    {
        Database.Execute("BEGIN IMMEDIATE");
        foreach (var kind in world.Features.Documents)
            kind.Prepare(Database);
        if (file.Version != 0 && DocumentKind.Of(typeof(Transaction.Core)).Load(Database, 0) == null)
            RestoreCounters(tx);
        var core = tx.Get<Transaction.Core>();
        world.Clock.OffsetMs = core.ClockOffsetMs;
        if (core.ChanceKey.Length == 0)
            core.ChanceKey = seed is { } known ? BitConverter.GetBytes(known) : RandomNumberGenerator.GetBytes(32);
        if (file.Version != 0)
            world.Features.Upgrade(tx, from: file.Version);
        var lastSeen = tx.All<Player>().ToList().Select(player => Math.Max(player.LastLoginAt, player.LastLogoutAt)).Append(0).Max();
        core.SkippedDays = world.Clock.CatchUpWith(lastSeen, core.SkippedDays);
        Database.Execute($"PRAGMA user_version = {world.Features.Version}");
        tx.Documents.Flush();
        Database.Execute("COMMIT");
    }

    // Makes new counters for a world whose own were damaged. Leaves a large gap, so that new keys differ from those of
    // documents that are lost, but still referred to.
    void RestoreCounters(Transaction tx)
    {
        const long unknownKeys = 1_000_000_000;
        var core = tx.Get<Transaction.Core>();
        core.LastSeq = unknownKeys + world.Features.Documents.Max(
            kind => Database.Number($"SELECT ifnull(max(seq), 0) FROM \"{kind.Table}\""));
        var latest = tx.All<Player>().ToList().Select(player => player.LastLogoutAt).Append(0).Max();
        core.ClockOffsetMs = Math.Max(0, latest - tx.Now) * 1000;
    }

    internal T Run<TTransaction, T>(TTransaction tx, Func<TTransaction, T> work) where TTransaction : Transaction
    {
        lock (gate)
        {
            ObjectDisposedException.ThrowIf(isClosed, this);
            if (running != null)
                throw new InvalidOperationException("A transaction is running on this thread: use that one.");
            T result;
            running = tx;
            try
            {
                tx.Open();
                result = work(tx);
                tx.RunConclusions();
                tx.Documents.Commit();
            }
            catch (DatabaseException e) when (e.TakesNoChanges)
            {
                RefusedAt = tx.Now;
                throw;
            }
            finally
            {
                running = null;
                tx.Close();
                if (Database.IsInTransaction)
                    Database.Execute("ROLLBACK");
            }
            tx.RunAfterCommit();
            return result;
        }
    }

    /// <summary>Throws if SQLite would read or sort a whole table for the query. This would be fast in a test but slow
    /// in a large world.</summary>
    internal void DemandIndex(string sql, bool isFiltered)
    {
        if (indexedQueries.Contains(sql))
            return;
        var plan = Database.Query($"EXPLAIN QUERY PLAN {sql}", row => Database.Text(row, 3));
        var isServed = isFiltered
            ? plan.Exists(step => step.StartsWith("SEARCH", StringComparison.Ordinal) || step.Contains("USING"))
            : !plan.Contains("USE TEMP B-TREE FOR ORDER BY");
        if (!isServed)
            throw new InvalidOperationException($"No [Index] serves this query: {sql}");
        indexedQueries.Add(sql);
    }
}
