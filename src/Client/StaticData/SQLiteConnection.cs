using SQLitePCL;

namespace Larkfield;

/// <summary>An error of SQLite, with its result code.</summary>
public sealed class SQLiteException(int result, string message) : Exception(message)
{
    public int Result { get; } = result;
}

/// <summary>An open database. Any thread may ask; one statement runs at a time.
/// The lazy sequences hold the connection until their end: take them whole, or break off.</summary>
public sealed class SQLiteConnection : IDisposable
{
    const int BusyTimeout = 100, MaxKept = 256;

    // A statement with what reads its rows. Making the two takes several times as long as finding a row by its key.
    sealed class Prepared(sqlite3_stmt statement)
    {
        public readonly sqlite3_stmt Statement = statement;
        public Delegate? Reader;
    }

    readonly sqlite3 db;
    readonly Dictionary<string, Prepared> kept = [];   // those that are not running, by their text

    static SQLiteConnection() => Batteries_V2.Init();

    public SQLiteConnection(string path, int openFlags = raw.SQLITE_OPEN_READONLY)
    {
        ArgumentException.ThrowIfNullOrEmpty(path);
        // no locks inside SQLite: `db` is the lock here, and a row has many columns
        var result = raw.sqlite3_open_v2(path, out db, openFlags | raw.SQLITE_OPEN_NOMUTEX, null);
        if (result != raw.SQLITE_OK)
        {
            db.Dispose();
            Log.Error("!!!! " + path);
            throw new SQLiteException(result, $"Could not open database file: {path} ({result})");
        }
        raw.sqlite3_busy_timeout(db, BusyTimeout);
        // The game's databases never change under their names. This keeps the read lock, so that no query asks the
        // system for it
        if (openFlags == raw.SQLITE_OPEN_READONLY)
            raw.sqlite3_exec(db, "PRAGMA locking_mode = EXCLUSIVE");
    }

    public void Dispose()
    {
        lock (db)
        {
            DropKept();
            db.Dispose();
        }
    }

    public List<T> VLFastQuery<T>(string query, object[] args) => [.. VLFastQueryIter<T>(query, args)];

    /// <summary>The first row of a query; the type's default when there is none.</summary>
    public T? VLFastQueryOne<T>(string query, object[] args)
    {
        foreach (var row in VLFastQueryIter<T>(query, args))
            return row;
        return default;
    }

    /// <summary>A record for each row, or a number out of its first column.</summary>
    public IEnumerable<T> VLFastQueryIter<T>(string query, object[] args) => typeof(T).IsValueType
        ? FirstColumn(query, args, (row, i) => VLReflectMgr.Get<T>().FromSQLiteT(row, i)!)
        : Rows<T>(query, args, statement => new RowReader<T>(statement).Read);

    public IEnumerable<int> VLFastQueryInts(string query, object[] args) => FirstColumn(query, args, raw.sqlite3_column_int);
    public IEnumerable<string?> VLFastQueryStrings(string query, object[] args)
        => FirstColumn(query, args, SQLite3.ColumnStringNullCheck);
    public IEnumerable<byte[]?> VLFastQueryBlobs(string query, object[] args)
        => FirstColumn(query, args, SQLite3.ColumnBytesArrayNullCheck);

    /// <summary>Returns the first column of the first row. Throws when there is no row.</summary>
    public int FastQueryScalarInt(string query, object[] args)
    {
        foreach (var value in VLFastQueryInts(query, args))
            return value;
        throw new SQLiteException(raw.SQLITE_DONE, $"No row: {query}");
    }

    public string? FastQueryScalarString(string query, object[] args) => VLFastQueryStrings(query, args).FirstOrDefault();
    public byte[]? FastQueryScalarBlob(string query, object[] args) => VLFastQueryBlobs(query, args).FirstOrDefault();

    IEnumerable<V> FirstColumn<V>(string query, object[] args, Func<sqlite3_stmt, int, V> read)
        => Rows<V>(query, args, statement => () => read(statement, 0));

    // Runs a query. `prepareReader` is called once for a statement, and what it gives once for each row.
    IEnumerable<V> Rows<V>(string query, object[] args, Func<sqlite3_stmt, Func<V>> prepareReader)
    {
        lock (db)
        {
            if (!kept.Remove(query, out var prepared))
                prepared = new(Prepare(query));
            try
            {
                BindState(prepared.Statement, args);
                if (prepared.Reader?.GetType() != typeof(Func<V>))
                    prepared.Reader = prepareReader(prepared.Statement);
                var read = (Func<V>)prepared.Reader;
                int result;
                while ((result = raw.sqlite3_step(prepared.Statement)) == raw.SQLITE_ROW)
                    yield return read();
                if (result != raw.SQLITE_DONE)
                    throw Error(result);   // what was read so far must not pass for the whole
            }
            finally
            {
                Keep(query, prepared);
            }
        }
    }

    void Keep(string query, Prepared prepared)
    {
        raw.sqlite3_reset(prepared.Statement);
        raw.sqlite3_clear_bindings(prepared.Statement);
        if (kept.Count == MaxKept)   // texts with lists in them have no end
            DropKept();
        if (db.IsClosed || !kept.TryAdd(query, prepared))
            prepared.Statement.Dispose();
    }

    void DropKept()
    {
        foreach (var prepared in kept.Values)
            prepared.Statement.Dispose();
        kept.Clear();
    }

    sqlite3_stmt Prepare(string query)
    {
        var result = raw.sqlite3_prepare_v2(db, query, out var statement);
        if (result != raw.SQLITE_OK)
            throw Error(result);
        // For a text without a statement SQLite reports success and gives a null pointer, on which it would crash
        // later.
        return statement.IsInvalid ? throw new SQLiteException(raw.SQLITE_MISUSE, "The query is empty.") : statement;
    }

    SQLiteException Error(int result) => new(result, raw.sqlite3_errmsg(db).utf8_to_string());

    /// <summary>Binds the values to the "?" in their order. A value of a type not listed here is bound as
    /// NULL.</summary>
    public static void BindState(sqlite3_stmt statement, object[] args)
    {
        for (var i = 0; i < args.Length; i++)
            _ = args[i] switch
            {
                string text => raw.sqlite3_bind_text(statement, i + 1, text),
                int n => raw.sqlite3_bind_int(statement, i + 1, n),
                uint n => raw.sqlite3_bind_int64(statement, i + 1, n),
                long n => raw.sqlite3_bind_int64(statement, i + 1, n),
                ulong n => raw.sqlite3_bind_int64(statement, i + 1, (long)n),
                float n => raw.sqlite3_bind_double(statement, i + 1, n),
                double n => raw.sqlite3_bind_double(statement, i + 1, n),
                null => throw new ArgumentNullException(nameof(args)),
                _ => 0,
            };
    }
}
