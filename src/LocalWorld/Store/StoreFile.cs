using System.Buffers;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>Opens the store's file for exclusive use by one world. Refuses a file from a newer version without changing
/// it. Keeps a damaged file, or single damaged documents, as another file, and the world continues with all that could
/// be read, or is in the copy that each end of the world leaves.</summary>
sealed class StoreFile : IDisposable
{
    public const string Name = "progress.db";

    readonly FolderClaim claim;
    readonly string copy;

    public StoreFile(string folder, int newestVersion)
    {
        // Two worlds that use the same folder would overwrite each other's data.
        claim = new(Path.Combine(folder, "progress.lock"), $"Another world is running on {folder}.");
        var path = Path.Combine(folder, Name);
        copy = $"{path}.copy";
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

    /// <summary>The file that keeps the damaged store or its damaged documents; null if nothing was damaged.</summary>
    public string? DamagedFile { get; private set; }

    /// <summary>The tables and keys of damaged documents that are no longer in the store.</summary>
    public List<(string Table, long Key)> Lost { get; } = [];

    public void Dispose()
    {
        KeepCopy();
        Database.Dispose();
        claim.Dispose();
    }

    // SQLite reads the whole store to write the copy, and fails at damaged pages. So a good copy is never replaced by a
    // bad one.
    void KeepCopy()
    {
        var draft = $"{copy}.new";
        try
        {
            File.Delete(draft);
            Database.Execute("VACUUM INTO ?", draft);
            File.Move(draft, copy, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The players' progress is saved, but there is no new copy of it: {e.Message}");
        }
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
        var count = Lost.Count;
        StoreRescue.Restore(Lost, copy, database);
        database.Execute("COMMIT");
        Log.Error($"{count} damaged parts of the players' progress are put aside as {DamagedFile}. "
            + $"{count - Lost.Count} of them are replaced by their last copy.");
    }

    static string NameAside(string path) => $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";

    // Replaces a damaged file by one with everything that can be saved from it and its copy.
    Database Replace(string path, int newestVersion)
    {
        var (draft, aside) = ($"{path}.new", NameAside(path));
        File.Delete(draft);
        var lost = StoreRescue.Rebuild(path, copy, draft);
        // The damaged file stays in its place until the new one is complete, so this can be interrupted at any time.
        File.Copy(path, aside);
        if (File.Exists($"{path}-wal"))
        {
            File.Copy($"{path}-wal", $"{aside}-wal");
            File.Delete($"{path}-wal");   // It doesn't belong to the new file.
        }
        if (File.Exists(draft))
            File.Move(draft, path, overwrite: true);
        else
            File.Delete(path);
        var database = Open(path, newestVersion) ?? throw new IOException($"{path} can't be made anew.");
        DamagedFile = aside;
        Lost.AddRange(lost);
        Log.Error($"The players' progress was damaged, and {(Version > 0 ? "is repaired as far as possible" : "starts anew")}. "
            + $"The old file is kept as {aside}.");
        return database;
    }
}
