using System.Buffers;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>Opens the store's file for exclusive use by one world. Refuses a file from a newer version without changing
/// it. Moves a damaged file, or single damaged documents, to another file, and the world continues without
/// them.</summary>
sealed class StoreFile : IDisposable
{
    public const string Name = "progress.db";

    readonly FolderClaim claim;

    public StoreFile(string folder, int newestVersion)
    {
        // Two worlds that use the same folder would overwrite each other's data.
        claim = new(Path.Combine(folder, "progress.lock"), $"Another world is running on {folder}.");
        var path = Path.Combine(folder, Name);
        try
        {
            Database = Open(path, newestVersion) ?? Replace(path, newestVersion);
        }
        catch
        {
            claim.Dispose();
            throw;
        }
    }

    public Database Database { get; }

    /// <summary>The version of the file when it was opened; 0 for a new file.</summary>
    public int Version { get; private set; }

    /// <summary>The file to which the damaged store or its damaged documents were moved; null if nothing was
    /// damaged.</summary>
    public string? DamagedFile { get; private set; }

    /// <summary>The tables and keys of the damaged documents that were moved out of the store.</summary>
    public List<(string Table, long Key)> Lost { get; } = [];

    public void Dispose()
    {
        Database.Dispose();
        claim.Dispose();
    }

    // Opens the database. Returns null if the file is damaged. Throws if a newer version of the game has saved it.
    Database? Open(string path, int newestVersion)
    {
        if (new FileInfo(path) is { Exists: true, Length: 0 })
            return null;   // An empty file counts as damaged. SQLite would silently turn it into a new database.
        var database = new Database(path);
        try
        {
            // Keep the file locked, so that a transaction doesn't need system calls for locks.
            database.Execute("PRAGMA locking_mode = EXCLUSIVE");
            Version = (int)database.Number("PRAGMA user_version");
            if (Version > newestVersion)
                throw new IOException($"{path} was saved by a newer version of the game, which is needed to go on.");
            if (database.Texts("PRAGMA quick_check(1)") is not ["ok"])
                throw new DatabaseException(SQLitePCL.raw.SQLITE_CORRUPT, "its check has failed");
            database.Execute("PRAGMA journal_mode = WAL");
            database.Execute("PRAGMA synchronous = FULL");   // Saved changes must also survive a power failure.
            // Cache up to 128 MB, so that even a large world is read from memory.
            database.Execute("PRAGMA cache_size = -131072");
            PutDamagedDocumentsAside(database, path);
            return database;
        }
        catch (IOException e)
        {
            database.CloseUntouched();
            if (e is DatabaseException { IsDamage: true })
                return null;
            throw e is DatabaseException ? new IOException($"{path} can't be used: {e.Message}") : e;
        }
    }

    // Moves documents with invalid JSON to an SQL script, which can restore them after a manual repair.
    void PutDamagedDocumentsAside(Database database, string path)
    {
        var script = new ArrayBufferWriter<byte>();
        Lost.Clear();
        foreach (var table in database.Texts("SELECT t.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE c.name = 'data'")
            .Select(table => table.Replace("\"", "\"\"")))
            foreach (var (key, text) in database.Query($"SELECT seq, data FROM \"{table}\" WHERE NOT json_valid(data)",
                row => (SQLitePCL.raw.sqlite3_column_int64(row, 0), Database.Bytes(row, 1))))
            {
                Lost.Add((table, key));
                script.Write(Encoding.UTF8.GetBytes($"INSERT OR REPLACE INTO \"{table}\" (seq, data) VALUES ({key}, '"));
                foreach (var letter in text)
                    script.Write(letter == '\'' ? "''"u8 : [letter]);
                script.Write("');\n"u8);
            }
        if (Lost.Count == 0)
            return;
        DamagedFile = $"{NameAside(path)}.sql";
        AtomicFile.Write(DamagedFile, script.WrittenSpan.ToArray(), secret: true);
        database.Execute("BEGIN IMMEDIATE");
        // Drop all indexes first. In older files they read the JSON, so SQLite couldn't delete a row with damaged JSON.
        foreach (var index in database.Texts("SELECT name FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL"))
            database.Execute($"DROP INDEX \"{index.Replace("\"", "\"\"")}\"");
        foreach (var (table, key) in Lost)
            database.Execute($"DELETE FROM \"{table}\" WHERE seq = ?", key);
        database.Execute("COMMIT");
        Log.Error($"{Lost.Count} damaged parts of the players' progress are put aside as {DamagedFile}. The world goes on without them.");
    }

    static string NameAside(string path) => $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";

    Database Replace(string path, int newestVersion)
    {
        DamagedFile = NameAside(path);
        if (File.Exists($"{path}-wal"))
            File.Move($"{path}-wal", $"{DamagedFile}-wal");
        File.Move(path, DamagedFile);
        Log.Error($"The players' progress can't be read and starts anew. The old file is kept as {DamagedFile}.");
        return Open(path, newestVersion) ?? throw new IOException($"{path} can't be made anew.");
    }
}
