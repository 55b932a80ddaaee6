namespace Larkfield;

/// <summary>Serves one table of the static data. ThreadInit runs on a loader thread, beside those of the others;
/// InitSerial when all are loaded, one provider after the other. Then lookups begin, mostly on the main thread.
/// All lookups of the process share one read-only connection, and run one at a time. Each loader thread has its
/// own.</summary>
public abstract class DataProvider
{
    static readonly object lock2 = new();
    static SQLiteConnection? connSqlite;
    static int s_tryToReleaseCnt;

    [ThreadStatic] static bool isLoader;
    [ThreadStatic] static SQLiteConnection? ownConnection;

    /// <summary>Providers with a higher priority are loaded first.</summary>
    public int priority;

    /// <summary>The table's name.</summary>
    public abstract string RESOURCE_NAME { get; }

    public virtual void InitSerial() { }
    public virtual void ThreadInit() { }

    /// <summary>Loads the table on a thread of the pool. Calls back in any case: a table that can't be loaded must not
    /// hold up the game.</summary>
    public void LoadData2(LoadThreadPool pool, Action<DataProvider, string?> onDone) => pool.AddJob(() =>
    {
        isLoader = true;
        Guard.Run(ThreadInit);
        onDone(this, null);
    });

    /// <summary>Closes the connection of the loader thread that calls it. One for each table would parse the schema of
    /// all tables as often.</summary>
    internal static void EndLoading()
    {
        ownConnection?.Dispose();
        (ownConnection, isLoader) = (null, false);
    }

    public int[] FastQueryInts(string query, params object[] args) => Ask(c => c.VLFastQueryInts(query, args).ToArray());
    public static string?[] FastQueryStrings(string query, params object[] args)
        => Ask(c => c.VLFastQueryStrings(query, args).ToArray());
    public static byte[]?[] FastQueryBlobs(string query, params object[] args)
        => Ask(c => c.VLFastQueryBlobs(query, args).ToArray());

    /// <summary>Returns the first column of the first row. Throws when there is no row.</summary>
    public static int QueryScalarInt(string query, params object[] args) => Ask(c => c.FastQueryScalarInt(query, args));
    public static string? QueryScalarString(string query, params object[] args) => Ask(c => c.FastQueryScalarString(query, args));
    public static byte[]? QueryBlob(string query, params object[] args) => Ask(c => c.FastQueryScalarBlob(query, args));

    public static List<T> FastQueryOther<T>(string query, params object[] args) => Ask(c => c.VLFastQuery<T>(query, args));
    public static T? FastQueryOtherOne<T>(string query, params object[] args) => Ask(c => c.VLFastQueryOne<T>(query, args));

    // Asks the shared connection. The answer must be complete when it leaves here, because the next query may close or
    // use the connection.
    static V Ask<V>(Func<SQLiteConnection, V> question)
    {
        if (isLoader)
            return question(ownConnection ??= new(MainDataProvider.SQLiteDBFullPath));
        lock (lock2)
            return question(__getConn());
    }

    static SQLiteConnection __getConn() => connSqlite ??= new(MainDataProvider.SQLiteDBFullPath);

    /// <summary>Called every frame of a battle: closes the connection at the 11th call in a row that finds it open and
    /// unused. Never waits for a query. The next query opens it again.</summary>
    public static void ReleaseSQLiteConn()
    {
        if (!Monitor.TryEnter(lock2))
        {
            s_tryToReleaseCnt = 0;
            return;
        }
        try
        {
            s_tryToReleaseCnt = connSqlite == null ? 0 : s_tryToReleaseCnt + 1;
            if (s_tryToReleaseCnt > 10)
                Close();
        }
        finally
        {
            Monitor.Exit(lock2);
        }
    }

    /// <summary>Closes the database, at the return to the title and before the file is replaced.</summary>
    [ResetAt(Moment.Title, Order = 1)]
    public static void Clear()
    {
        lock (lock2)
        {
            Close();
            s_tryToReleaseCnt = 0;
        }
    }

    static void Close()
    {
        connSqlite?.Dispose();
        connSqlite = null;
    }
}
