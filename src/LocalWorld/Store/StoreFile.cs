namespace Larkfield.LocalWorld;

/// <summary>Opens the store's file for one world alone. A newer store is refused untouched; a damaged one is put aside.</summary>
sealed class StoreFile : IDisposable
{
    public const string Name = "progress.db";

    readonly FolderClaim claim;

    public StoreFile(string folder, int newestVersion)
    {
        // Two worlds on one folder would overwrite each other's players.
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

    /// <summary>As the file was found; 0 for a new one.</summary>
    public int Version { get; private set; }
    public string? DamagedFile { get; private set; }

    public void Dispose()
    {
        Database.Dispose();
        claim.Dispose();
    }

    // Null when the file is damaged.
    Database? Open(string path, int newestVersion)
    {
        if (new FileInfo(path) is { Exists: true, Length: 0 })
            return null;   // SQLite would take it for a new one, and nobody would be told
        var database = new Database(path);
        try
        {
            database.Execute("PRAGMA locking_mode = EXCLUSIVE");   // no system call for a lock in each transaction
            Version = (int)database.Number("PRAGMA user_version");
            if (Version > newestVersion)
                throw new IOException($"{path} was saved by a newer version of the game, which is needed to go on.");
            if (database.Texts("PRAGMA quick_check(1)") is not ["ok"] || HasDamagedDocument(database))
                throw new DatabaseException(SQLitePCL.raw.SQLITE_CORRUPT, "its check has failed");
            database.Execute("PRAGMA journal_mode = WAL");
            database.Execute("PRAGMA synchronous = FULL");   // what was confirmed outlives a power cut, too
            database.Execute("PRAGMA cache_size = -131072");   // up to 128 MB: a full world is read from memory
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

    // SQLite's own check doesn't look into texts.
    static bool HasDamagedDocument(Database database)
        => database.Texts("SELECT t.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE c.name = 'data'")
            .Select(table => table.Replace("\"", "\"\""))
            .Any(table => database.Number($"SELECT count(*) FROM \"{table}\" WHERE NOT json_valid(data)") > 0);

    Database Replace(string path, int newestVersion)
    {
        DamagedFile = $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";
        if (File.Exists($"{path}-wal"))
            File.Move($"{path}-wal", $"{DamagedFile}-wal");
        File.Move(path, DamagedFile);
        Log.Error($"The players' progress can't be read and starts anew. The old file is kept as {DamagedFile}.");
        return Open(path, newestVersion) ?? throw new IOException($"{path} can't be made anew.");
    }
}
