using System.Diagnostics.CodeAnalysis;
using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>Saves what can still be read of a damaged store, and takes the other documents from its last copy.</summary>
static class StoreRescue
{
    /// <summary>Writes a new store to `targetFile`. It is empty if nothing can be read.</summary>
    public static void Rebuild(string damagedFile, string copyFile, string targetFile)
    {
        using var target = new Database(targetFile);
        target.Execute("BEGIN");
        // If not even the list of tables can be read, everything comes from the copy.
        if (!TryRebuild(damagedFile, copyFile, target) && !TryRebuild(copyFile, copyFile, target))
            StoreFile.GiveIdentity(target);
        target.Execute("COMMIT");
    }

    static bool TryRebuild(string file, string copyFile, Database target)
    {
        if (!File.Exists(file))
            return false;
        var source = new Database(file);
        try
        {
            source.Execute("PRAGMA locking_mode = EXCLUSIVE");
            var tables = FindTables(source);
            if (tables.Count == 0)
                return false;
            foreach (var setting in (string[])["user_version", "application_id"])
                target.Execute($"PRAGMA {setting} = {source.Number($"PRAGMA {setting}")}");
            using var copy = OpenCopy(copyFile, target);
            foreach (var table in tables)
            {
                target.Execute($"CREATE TABLE \"{table}\" (seq INTEGER PRIMARY KEY, data TEXT NOT NULL)");
                Rebuild(table, source, copy, target);
            }
            return true;
        }
        finally
        {
            source.CloseUntouched();
        }
    }

    static void Rebuild(string table, Database damaged, Database? copy, Database target)
    {
        if (Take(damaged, target, table, "ORDER BY seq"))
            return;
        // Read the table also from its end. Then only documents between two keys are missing.
        var after = target.Number($"SELECT ifnull(max(seq), ?) FROM \"{table}\"", long.MinValue);
        Take(damaged, target, table, "WHERE seq > ? ORDER BY seq DESC", after);
        var before = target.Number($"SELECT ifnull(min(seq), ?) FROM \"{table}\" WHERE seq > ?", long.MaxValue, after);

        // SQLite reads the keys from an index, if there is one. Then no document comes back that was deleted after the
        // copy was made, for instance a mail whose gift was taken.
        var keys = new SortedSet<long>();
        if (!Read(damaged, $"SELECT seq FROM \"{table}\"", row => keys.Add(Key(row))) && Has(copy, table))
            Read(copy, $"SELECT seq FROM \"{table}\"", row => keys.Add(Key(row)));
        foreach (var key in keys.Where(key => key > after && key < before))
            if (!Take(damaged, target, table, "WHERE seq = ?", key))
                Replace(table, key, copy, target);
    }

    /// <summary>Puts the copies of lost documents back into the store. Returns how many there were.</summary>
    public static int Replace(IEnumerable<(string Table, long Key)> lost, string copyFile, Database target)
    {
        using var copy = OpenCopy(copyFile, target);
        return lost.Count(document => Replace(document.Table, document.Key, copy, target));
    }

    // Returns whether there was a copy.
    static bool Replace(string table, long key, Database? copy, Database target)
    {
        // The copy's counters may be older than the other documents. `Store.Prepare` makes new ones.
        if (table == DocumentKind.Of(typeof(Transaction.Core)).Table)
            return false;
        if (Has(copy, table) && Take(copy, target, table, "WHERE seq = ?", key)
            && target.Number($"SELECT count(*) FROM \"{table}\" WHERE seq = ?", key) > 0)
            return true;
        var players = DocumentKind.Of(typeof(Player));
        if (table == players.Table)
            // Nobody can sign in as this new player. It only keeps the references from friends and guilds valid.
            Insert(target, table, key, players.Write(new Player { Pid = $"{Guid.NewGuid()}" }));
        return false;
    }

    // Returns null if there is no copy of this store and of its version.
    static Database? OpenCopy(string file, Database target)
    {
        if (!File.Exists(file))
            return null;
        var copy = new Database(file, isReadOnly: true);
        if (FindTables(copy).Count > 0 && ((string[])["user_version", "application_id"]).All(
            setting => copy.Number($"PRAGMA {setting}") == target.Number($"PRAGMA {setting}")))
            return copy;
        copy.Dispose();
        return null;
    }

    static bool Has([NotNullWhen(true)] Database? copy, string table) => copy != null && FindTables(copy).Contains(table);

    // Adds documents up to the first damaged page. Returns whether it has read all of them.
    static bool Take(Database source, Database target, string table, string which, params ReadOnlySpan<object?> values)
        => Read(source, $"SELECT seq, data FROM \"{table}\" {which}",
            row => Insert(target, table, Key(row), Database.Bytes(row, 1)), values);

    static void Insert(Database target, string table, long key, byte[] json)
        => target.Execute($"INSERT OR IGNORE INTO \"{table}\" (seq, data) VALUES (?, ?)", key, json);

    static List<string> FindTables(Database file)
    {
        var tables = new List<string>();
        var isRead = Read(file, "SELECT t.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE c.name = 'data'",
            row => tables.Add(Database.Text(row, 0).Replace("\"", "\"\"")));
        return isRead ? tables : [];
    }

    static long Key(sqlite3_stmt row) => raw.sqlite3_column_int64(row, 0);

    // Returns false if it comes to a damaged page.
    static bool Read(Database file, string sql, Action<sqlite3_stmt> take, params ReadOnlySpan<object?> values)
    {
        try
        {
            file.Query(sql, row =>
            {
                take(row);
                return true;
            }, values);
            return true;
        }
        catch (DatabaseException e) when (e.IsDamage)
        {
            return false;
        }
    }
}
