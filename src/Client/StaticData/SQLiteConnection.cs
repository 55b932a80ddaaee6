using SQLitePCL;

namespace Larkfield;

/// <summary>An SQLite error with its result code.</summary>
public sealed class SQLiteException(int result, string message) : Exception(message)
{
    public int Result { get; } = result;
}

/// <summary>An open database. Can be used from any thread, but runs one statement at a time. A lazy result locks the
/// connection until it is read to the end or disposed.</summary>
public sealed class SQLiteConnection : IDisposable
{
    const int BusyTimeout = 100, MaxKept = 256;

    // A statement together with the delegate that reads its rows. Both are reused, because creating them takes several
    // times as long as finding a row by its key.
    sealed class Prepared(sqlite3_stmt statement)
    {
        public readonly sqlite3_stmt Statement = statement;
        public Delegate? Reader;
    }

    readonly sqlite3 db;
    readonly Dictionary<string, Prepared> kept = [];   // Statements that aren't running, by their SQL text.

    static SQLiteConnection() => Batteries_V2.Init();

    public SQLiteConnection(string path, int openFlags = raw.SQLITE_OPEN_READONLY)
    {
        ArgumentException.ThrowIfNullOrEmpty(path);
        // Turn off SQLite's own locking, because `db` is already used as the lock and SQLite would lock for every
        // column.
        var result = raw.sqlite3_open_v2(path, out db, openFlags | raw.SQLITE_OPEN_NOMUTEX, null);
        if (result != raw.SQLITE_OK)
        {
            db.Dispose();
            Log.Error("!!!! " + path);
            throw new SQLiteException(result, $"Could not open database file: {path} ({result})");
        }
        raw.sqlite3_busy_timeout(db, BusyTimeout);
        // Keep the read lock of the file, because requesting it again for each query takes time. This blocks nobody,
        // because the database files never change while they are in use.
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

    /// <summary>Returns the first row of a query, or the type's default value if there is none.</summary>
    public T? VLFastQueryOne<T>(string query, object[] args)
    {
        foreach (var row in VLFastQueryIter<T>(query, args))
            return row;
        return default;
    }

    /// <summary>Returns a record for each row. If `T` is a value type, returns the first column of each row.</summary>
    public IEnumerable<T> VLFastQueryIter<T>(string query, object[] args) => typeof(T).IsValueType
        ? FirstColumn(query, args, (row, i) => VLReflectMgr.Get<T>().FromSQLiteT(row, i)!)
        : Rows<T>(query, args, statement => new RowReader<T>(statement).Read);

    public IEnumerable<int> VLFastQueryInts(string query, object[] args) => FirstColumn(query, args, raw.sqlite3_column_int);
    public IEnumerable<string?> VLFastQueryStrings(string query, object[] args)
        => FirstColumn(query, args, SQLite3.ColumnStringNullCheck);
    public IEnumerable<byte[]?> VLFastQueryBlobs(string query, object[] args)
        => FirstColumn(query, args, SQLite3.ColumnBytesArrayNullCheck);

    /// <summary>Returns the first column of the first row. Throws if there is no row.</summary>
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

    // Runs a query, and reads each row with the function that `prepareReader` returns.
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
                    // The query has failed, so the rows read so far aren't the complete result.
                    throw Error(result);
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
        // Queries that contain lists of keys keep changing, so limit the number of cached statements.
        if (kept.Count == MaxKept)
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
        // For an empty query, SQLite reports success but returns a null pointer, which would crash later.
        return statement.IsInvalid ? throw new SQLiteException(raw.SQLITE_MISUSE, "The query is empty.") : statement;
    }

    SQLiteException Error(int result) => new(result, raw.sqlite3_errmsg(db).utf8_to_string());

    /// <summary>Binds the values to the "?" placeholders in order. A value of an unsupported type is bound as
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
