namespace Larkfield;

/// <summary>Provides one table of the static data. First, `ThreadInit` loads the tables in parallel on several threads.
/// Once all are loaded, `InitSerial` is called for one table after the other.</summary>
public abstract class DataProvider
{
    static readonly object lock2 = new();
    static SQLiteConnection? connSqlite;
    static int s_tryToReleaseCnt;

    [ThreadStatic] static bool isLoader;
    [ThreadStatic] static SQLiteConnection? ownConnection;

    /// <summary>Providers with a higher priority are loaded first.</summary>
    public int priority;

    /// <summary>The name of the table in the static database that this provider reads.</summary>
    public abstract string RESOURCE_NAME { get; }

    public virtual void InitSerial() { }
    public virtual void ThreadInit() { }

    /// <summary>Loads the table on a thread of the pool. Calls `onDone` even if loading fails, because one broken table
    /// must not block the game.</summary>
    public void LoadData2(LoadThreadPool pool, Action<DataProvider, string?> onDone) => pool.AddJob(() =>
    {
        isLoader = true;
        Guard.Run(ThreadInit);
        onDone(this, null);
    });

    /// <summary>Closes the database connection of the current loader thread. The thread shares it between its tables,
    /// because each new connection has to parse the schema of all tables.</summary>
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

    /// <summary>Returns the first column of the first row. Throws if there is no row.</summary>
    public static int QueryScalarInt(string query, params object[] args) => Ask(c => c.FastQueryScalarInt(query, args));
    public static string? QueryScalarString(string query, params object[] args) => Ask(c => c.FastQueryScalarString(query, args));
    public static byte[]? QueryBlob(string query, params object[] args) => Ask(c => c.FastQueryScalarBlob(query, args));

    public static List<T> FastQueryOther<T>(string query, params object[] args) => Ask(c => c.VLFastQuery<T>(query, args));
    public static T? FastQueryOtherOne<T>(string query, params object[] args) => Ask(c => c.VLFastQueryOne<T>(query, args));

    // Runs a query on the shared connection. `question` must return a complete result, not a lazy one, because the next
    // query may use or close the connection.
    static V Ask<V>(Func<SQLiteConnection, V> question)
    {
        if (isLoader)
            return question(ownConnection ??= new(MainDataProvider.SQLiteDBFullPath));
        lock (lock2)
            return question(__getConn());
    }

    static SQLiteConnection __getConn() => connSqlite ??= new(MainDataProvider.SQLiteDBFullPath);

    /// <summary>Closes the shared connection when it has been unused for more than 10 calls in a row. Called in every
    /// frame of a battle, and never waits for a running query. The next query opens the connection again.</summary>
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

    /// <summary>Closes the shared connection to the static data, so that its file can be replaced.</summary>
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
