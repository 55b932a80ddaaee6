using System.Buffers;
using System.Text;
using System.Text.Unicode;
using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>Opens the store's file for exclusive use by one world. Refuses a file from a newer version without changing
/// it. Keeps a damaged file, or single damaged documents, as another file, and the world continues with all that could
/// be read, or is in the copy that each end of the world leaves. The copy also takes the place of a missing file.
/// </summary>
sealed class StoreFile : IDisposable
{
    public const string Name = "progress.db";
    const string Repaired = ".repaired";

    readonly FolderClaim claim;
    readonly string path, copy, beforeUpdate;

    public StoreFile(string folder, int newestVersion)
    {
        claim = FolderClaim.OfWorld(folder);   // Two worlds that use the same folder would overwrite each other's data.
        path = Path.Combine(folder, Name);
        copy = $"{path}.copy";
        beforeUpdate = $"{path}.before-update";
        try
        {
            FinishReplacement();
            HasOldCopy = File.Exists($"{path}-wal");   // SQLite deletes this file when it closes the store.
            Database = Open(newestVersion) ?? Replace(newestVersion);
            HasOldCopy |= DamagedFile != null || Version > 0 && (Version < newestVersion || !File.Exists(copy));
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

    /// <summary>Whether the copy doesn't show how the world ended last, because the program was killed, or must be made
    /// anew for another reason.</summary>
    public bool HasOldCopy { get; }

    /// <summary>Gives a new store a number by which its copy is recognised.</summary>
    public static void GiveIdentity(Database database)
        => database.Execute($"PRAGMA application_id = {Random.Shared.Next(1, int.MaxValue)}");

    public void Dispose()
    {
        KeepCopy();
        Database.Dispose();
        claim.Dispose();
    }

    /// <summary>Replaces the copy, unless the store has been damaged since the start. SQLite finds damaged pages itself,
    /// because it reads the whole store to write the copy.</summary>
    public void KeepCopy() => KeepCopy(copy);

    /// <summary>Keeps the store of an older version of the game beside the upgraded one, which that version can't
    /// open.</summary>
    public void KeepOldVersion() => KeepCopy(beforeUpdate);

    void KeepCopy(string target)
    {
        var draft = $"{target}.new";
        try
        {
            if (Database.Number("PRAGMA user_version") == 0)
                return;   // The world has failed to start for the first time.
            if (FindDamaged(Database).Count > 0)
                throw new IOException("some documents are damaged");
            CreateSecret(draft);
            Database.Execute("VACUUM INTO ?", draft);
            File.Move(draft, target, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"There is no new copy of the players' progress: {e.Message}");
            Guard.Run(() => File.Delete(draft));
        }
    }

    // Opens the database. Returns null if the file is damaged, or if it is missing or empty although there is a copy.
    // Throws if a newer version of the game has saved it.
    Database? Open(int newestVersion, bool isReplaced = false)
    {
        var mayBeNew = isReplaced || !File.Exists(copy);
        if (File.Exists(path) ? new FileInfo(path).Length == 0 : !mayBeNew)
            return null;
        var isNew = !File.Exists(path);
        if (!isNew)   // If the file belongs to another account, SQLite would only tell of a disk error.
            new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete).Dispose();
        var database = new Database(path);
        try
        {
            KeepSecret();
            // Keep the file locked, so that a transaction doesn't need system calls for locks.
            database.Execute("PRAGMA locking_mode = EXCLUSIVE");
            Version = (int)database.Number("PRAGMA user_version");
            if (Version > newestVersion)
                throw new IOException($"{path} was saved by a newer version of the game, which is needed to go on."
                    + (File.Exists(beforeUpdate) ? $" To go back to the time before the update, move it and, if it is there, {Name}-wal "
                        + $"elsewhere, and rename {beforeUpdate} to {Name}." : ""));
            if (Version == 0 && !mayBeNew)
                throw new DatabaseException(raw.SQLITE_CORRUPT, "it has lost its write-ahead log");
            if (database.Texts("PRAGMA quick_check(1)") is not ["ok"])
                throw new DatabaseException(raw.SQLITE_CORRUPT, "its check has failed");
            database.Execute("PRAGMA journal_mode = WAL");
            database.Execute("PRAGMA synchronous = FULL");   // Saved changes must also survive a power failure.
            // Cache up to 128 MB, so that even a large world is read from memory.
            database.Execute("PRAGMA cache_size = -131072");
            if (database.Number("PRAGMA application_id") == 0)
                GiveIdentity(database);
            PutDamagedDocumentsAside(database);
            return database;
        }
        catch (IOException e)
        {
            database.CloseUntouched();
            if (isNew)
                File.Delete(path);   // Without a free disk it is still empty, and the next start would take it for damaged.
            if (e is DatabaseException { IsDamage: true })
                return null;
            throw e is DatabaseException ? new IOException($"{path} can't be used: {e.Message}") : e;
        }
    }

    // Moves documents with invalid JSON to an SQL script, which can restore them after a manual repair.
    void PutDamagedDocumentsAside(Database database)
    {
        var damaged = FindDamaged(database);
        if (damaged.Count == 0)
            return;
        DamagedFile = $"{path}.{Now}.damaged.sql";
        var script = new ArrayBufferWriter<byte>();
        foreach (var (table, key, text) in damaged)
        {
            script.Write(Encoding.UTF8.GetBytes($"INSERT OR REPLACE INTO \"{table}\" (seq, data) VALUES ({key}, '"));
            foreach (var letter in text)
                script.Write(letter == '\'' ? "''"u8 : [letter]);
            script.Write("');\n"u8);
        }
        AtomicFile.Write(DamagedFile, script.WrittenSpan.ToArray(), secret: true);
        database.Execute("BEGIN IMMEDIATE");
        // Drop all indexes first. In older files they read the JSON, so SQLite couldn't delete a row with damaged JSON.
        foreach (var index in database.Texts("SELECT name FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL"))
            database.Execute($"DROP INDEX \"{index.Replace("\"", "\"\"")}\"");
        foreach (var (table, key, _) in damaged)
            database.Execute($"DELETE FROM \"{table}\" WHERE seq = ?", key);
        var replaced = StoreRescue.Replace(damaged.Select(document => (document.Table, document.Key)), copy, database);
        database.Execute("COMMIT");
        Log.Error($"{damaged.Count} damaged parts of the players' progress are put aside as {DamagedFile}. "
            + $"{replaced} of them are replaced by their last copy.");
    }

    // Returns the documents that aren't valid JSON. SQLite doesn't check whether they are valid UTF-8.
    static List<(string Table, long Key, byte[] Text)> FindDamaged(Database database)
    {
        var damaged = new List<(string, long, byte[])>();
        foreach (var table in database.Texts("SELECT t.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE c.name = 'data'")
            .Select(table => table.Replace("\"", "\"\"")))
            database.Query($"SELECT seq, data, json_valid(data) FROM \"{table}\"", row =>
            {
                if (raw.sqlite3_column_int(row, 2) == 0 || !Utf8.IsValid(raw.sqlite3_column_blob(row, 1)))
                    damaged.Add((table, raw.sqlite3_column_int64(row, 0), Database.Bytes(row, 1)));
                return true;
            });
        return damaged;
    }

    static string Now => $"{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}";

    // Replaces a damaged or missing file by one with everything that can be read from it and its copy.
    Database Replace(int newestVersion)
    {
        var draft = $"{path}.new";
        try
        {
            CreateSecret(draft);
            StoreRescue.Rebuild(path, copy, draft);
            File.Move(draft, $"{path}.{Now}{Repaired}");
        }
        finally
        {
            File.Delete(draft);
        }
        FinishReplacement();
        var aside = DamagedFile;
        var database = Open(newestVersion, isReplaced: true) ?? throw new IOException($"{path} can't be made anew.");
        DamagedFile = aside ?? DamagedFile;
        Log.Error($"The players' progress was damaged, and {(Version > 0 ? "is repaired as far as possible" : "starts anew")}. "
            + (aside == null ? "The old file is missing." : $"The old file is kept as {aside}."));
        return database;
    }

    // Puts a repaired file in the place of the damaged one. The program can be killed after each step: the next start
    // goes on with the others.
    void FinishReplacement()
    {
        foreach (var repaired in Directory.GetFiles(Path.GetDirectoryName(path)!, $"{Name}.*{Repaired}"))
        {
            var aside = $"{repaired[..^Repaired.Length]}.damaged";
            // The write-ahead log doesn't belong to the new file, and SQLite would apply it.
            foreach (var part in (string[])["-wal", ""])
                if (File.Exists(path + part))
                    File.Move(path + part, aside + part);
            File.Move(repaired, path);
            if (File.Exists(aside))
                DamagedFile = aside;
        }
    }

    // Creates an empty file for a store. Only its owner can read it.
    static void CreateSecret(string file) => AtomicFile.Write(file, [], secret: true);

    // Lets only the owner read the store, which contains the secret of the world's random numbers. SQLite gives a new
    // write-ahead log the same access rights.
    void KeepSecret()
    {
        if (OperatingSystem.IsWindows())
            return;
        try
        {
            foreach (var file in new[] { path, $"{path}-wal" }.Where(File.Exists))
                File.SetUnixFileMode(file, UnixFileMode.UserRead | UnixFileMode.UserWrite);
        }
        catch (UnauthorizedAccessException)
        {
            // The file belongs to another user, who shares it on purpose.
        }
    }
}
