using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>Thrown when SQLite reports an error, for instance that the disk is full or read-only, or that the file is
/// damaged.</summary>
public sealed class DatabaseException(int result, string message) : IOException(message)
{
    public bool IsDamage => (result & 0xFF) is raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB;
    public bool IsDiskFull => (result & 0xFF) == raw.SQLITE_FULL;

    /// <summary>Whether the disk takes no changes, because it is full, read-only or gone. The same transaction may succeed
    /// later. An error while reading doesn't count: it may concern one document only, which must not hold up the
    /// others.</summary>
    public bool TakesNoChanges => IsDiskFull || (result & 0xFF) == raw.SQLITE_READONLY
        || result is raw.SQLITE_IOERR_WRITE or raw.SQLITE_IOERR_FSYNC or raw.SQLITE_IOERR_DIR_FSYNC or raw.SQLITE_IOERR_TRUNCATE;

    /// <summary>What players read if the disk takes no changes.</summary>
    public string Notice(bool isShared)
        => $"{(isShared ? "서버 " : "")}저장 장치{(IsDiskFull ? "의 공간이 부족합니다." : "에 기록할 수 없습니다.")}";
}

/// <summary>An SQLite connection that caches its prepared statements. Only one thread may use it at a time.</summary>
sealed class Database : IDisposable
{
    const int NoCheckpointOnClose = 1006;

    readonly sqlite3 db;
    readonly Dictionary<string, sqlite3_stmt> statements = [];

    static Database() => Batteries_V2.Init();

    public Database(string file, bool isReadOnly = false)
    {
        var mode = isReadOnly ? raw.SQLITE_OPEN_READONLY : raw.SQLITE_OPEN_READWRITE | raw.SQLITE_OPEN_CREATE;
        var result = raw.sqlite3_open_v2(file, out db, mode | raw.SQLITE_OPEN_NOMUTEX, null);
        if (result == raw.SQLITE_OK)
        {
            raw.sqlite3_extended_result_codes(db, 1);
            return;
        }
        db.Dispose();
        throw new DatabaseException(result, $"{file} can't be opened: {raw.sqlite3_errstr(result).utf8_to_string()}");
    }

    public bool IsInTransaction => raw.sqlite3_get_autocommit(db) == 0;

    public void Execute(string sql, params ReadOnlySpan<object?> values) => Query(sql, _ => 0, values);

    /// <summary>Runs a statement that changes rows, and returns how many it has changed.</summary>
    public int Change(string sql, params ReadOnlySpan<object?> values)
    {
        Execute(sql, values);
        return raw.sqlite3_changes(db);
    }

    public long Number(string sql, params ReadOnlySpan<object?> values)
        => Query(sql, row => raw.sqlite3_column_int64(row, 0), values)[0];

    /// <summary>Returns the first column of each row.</summary>
    public List<string> Texts(string sql, params ReadOnlySpan<object?> values)
        => Query(sql, row => Text(row, 0), values);

    /// <summary>Runs a query and reads each row with `read`, which must not use the connection. Binds a byte array
    /// among the values as UTF-8 text.</summary>
    public List<T> Query<T>(string sql, Func<sqlite3_stmt, T> read, params ReadOnlySpan<object?> values)
    {
        if (!statements.TryGetValue(sql, out var statement))
        {
            Check(raw.sqlite3_prepare_v2(db, sql, out statement));
            statements[sql] = statement;
        }
        try
        {
            for (var i = 0; i < values.Length; i++)
                Check(Bind(statement, i + 1, values[i]));
            var rows = new List<T>();
            while (Check(raw.sqlite3_step(statement)) == raw.SQLITE_ROW)
                rows.Add(read(statement));
            return rows;
        }
        finally
        {
            raw.sqlite3_reset(statement);
        }
    }

    public static string Text(sqlite3_stmt row, int column) => raw.sqlite3_column_text(row, column).utf8_to_string();
    public static byte[] Bytes(sqlite3_stmt row, int column) => raw.sqlite3_column_blob(row, column).ToArray();

    /// <summary>Closes the connection without merging the write-ahead log into the file, so that the file stays
    /// unchanged.</summary>
    public void CloseUntouched()
    {
        raw.sqlite3_db_config(db, NoCheckpointOnClose, 1, out _);
        Dispose();
    }

    public void Dispose()
    {
        foreach (var statement in statements.Values)
            statement.Dispose();
        statements.Clear();
        db.Dispose();
    }

    static int Bind(sqlite3_stmt statement, int index, object? value) => value switch
    {
        null => raw.sqlite3_bind_null(statement, index),
        string text => raw.sqlite3_bind_text(statement, index, text),
        byte[] text => raw.sqlite3_bind_text(statement, index, text),
        float or double => raw.sqlite3_bind_double(statement, index, Convert.ToDouble(value)),
        _ => raw.sqlite3_bind_int64(statement, index, Convert.ToInt64(value)),
    };

    int Check(int result) => result is raw.SQLITE_OK or raw.SQLITE_ROW or raw.SQLITE_DONE
        ? result
        : throw new DatabaseException(result, raw.sqlite3_errmsg(db).utf8_to_string());
}
