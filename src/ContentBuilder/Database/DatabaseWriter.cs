using SQLitePCL;

namespace Larkfield.ContentBuilder;

/// <summary>Writes a new SQLite database. The same calls always produce the same bytes.</summary>
sealed class DatabaseWriter : IDisposable
{
    readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("larkfield-database-");
    readonly sqlite3 db;

    string FilePath => Path.Combine(folder.FullName, "db");

    /// <summary>The open database. Allows reading what has been added so far.</summary>
    public sqlite3 Handle => db;

    public DatabaseWriter()
    {
        Batteries_V2.Init();
        Check(raw.sqlite3_open_v2(FilePath, out db, raw.SQLITE_OPEN_READWRITE | raw.SQLITE_OPEN_CREATE, null));
        // Don't use a write-ahead log, because the game opens the file as read-only.
        Run("PRAGMA page_size = 4096; PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; BEGIN");
    }

    /// <summary>Adds a table. Columns are given with name and type ("ITEM_IDX INTEGER"), indexes as a list of columns
    /// ("IDX, PART_IDX").</summary>
    public void Add(string table, IEnumerable<string> columns, IEnumerable<object[]> rows, params string[] indexes)
    {
        string[] all = [.. columns.Select(Quoted)];
        Run($"CREATE TABLE {table} ({string.Join(", ", all)})");
        Check(raw.sqlite3_prepare_v2(db, $"INSERT INTO {table} VALUES ({string.Join(",", all.Select(_ => "?"))})",
            out var insert));
        using (insert)
            foreach (var row in rows)
            {
                SQLiteConnection.BindState(insert, row);
                for (var i = 0; i < row.Length; i++)
                    if (row[i] is byte[] blob)
                        Check(raw.sqlite3_bind_blob(insert, i + 1, blob));
                Check(raw.sqlite3_step(insert));
                Check(raw.sqlite3_reset(insert));
            }
        foreach (var index in indexes)
            Run($"CREATE INDEX {table}_{index.Replace(", ", "_")} ON {table} ({index})");
    }

    // Quotes the column's name, because some names, such as ORDER, are SQL keywords.
    static string Quoted(string column) => column.Split(' ') is [var name, var type] ? $"\"{name}\" {type}" : column;

    public byte[] Finish()
    {
        Run("COMMIT");
        db.Dispose();
        return File.ReadAllBytes(FilePath);
    }

    void Run(string sql) => Check(raw.sqlite3_exec(db, sql));

    void Check(int result)
    {
        if (result is not (raw.SQLITE_OK or raw.SQLITE_DONE))
            throw new SQLiteException(result, raw.sqlite3_errmsg(db).utf8_to_string());
    }

    public void Dispose()
    {
        db.Dispose();
        folder.Delete(recursive: true);
    }
}
