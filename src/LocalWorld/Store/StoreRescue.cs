using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>Saves what can still be read of a damaged store, and takes the other documents from its last copy.</summary>
static class StoreRescue
{
    /// <summary>Writes a new store to `targetFile`, or no file if nothing can be read. Returns the tables and keys of the
    /// documents that are lost.</summary>
    public static List<(string Table, long Key)> Rebuild(string damagedFile, string copyFile, string targetFile)
    {
        // If not even the list of tables can be read, everything comes from the copy.
        foreach (var file in new[] { damagedFile, copyFile }.Where(File.Exists))
        {
            var source = new Database(file);
            try
            {
                source.Execute("PRAGMA locking_mode = EXCLUSIVE");
                var tables = FindTables(source);
                if (tables.Count > 0)
                    return Rebuild(source, tables, copyFile, targetFile);
            }
            finally
            {
                source.CloseUntouched();
            }
        }
        return [];
    }

    /// <summary>Puts lost documents from the copy back into the store, and removes them from the list.</summary>
    public static void Restore(List<(string Table, long Key)> lost, string copyFile, Database target)
    {
        using var copy = OpenCopy(copyFile, target);
        lost.RemoveAll(document =>
        {
            var (table, key) = document;
            TakeCopied(copy, target, table, key - 1, key + 1);
            // The copy's counters may be older than the other documents, so these must be made anew.
            return table != DocumentKind.Of(typeof(Transaction.Core)).Table
                && target.Number($"SELECT count(*) FROM \"{table}\" WHERE seq = ?", key) > 0;
        });
    }

    static List<(string Table, long Key)> Rebuild(Database damaged, List<string> tables, string copyFile, string targetFile)
    {
        using var target = new Database(targetFile);
        target.Execute("BEGIN");
        target.Execute($"PRAGMA user_version = {damaged.Number("PRAGMA user_version")}");
        using var copy = OpenCopy(copyFile, target);
        var lost = new List<(string, long)>();
        foreach (var table in tables)
        {
            target.Execute($"CREATE TABLE \"{table}\" (seq INTEGER PRIMARY KEY, data TEXT NOT NULL)");
            if (Take(damaged, target, table, long.MinValue, long.MaxValue))
                continue;
            // Read the table also from its end. Then only the documents between two keys are missing.
            var after = target.Number($"SELECT ifnull(max(seq), ?) FROM \"{table}\"", long.MinValue);
            Take(damaged, target, table, after, long.MaxValue, "DESC");
            var before = target.Number($"SELECT ifnull(min(seq), ?) FROM \"{table}\" WHERE seq > ?", long.MaxValue, after);
            TakeCopied(copy, target, table, after, before);
            lost.AddRange(FindLost(damaged, target, table));
        }
        target.Execute("COMMIT");
        return lost;
    }

    // Returns the documents of which only an index still knows, and the world's counters.
    static List<(string Table, long Key)> FindLost(Database damaged, Database target, string table)
    {
        if (table == DocumentKind.Of(typeof(Transaction.Core)).Table)
            return [(table, 0)];
        var present = target.Query($"SELECT seq FROM \"{table}\"", Key).ToHashSet();
        var known = new List<long>();
        Read(damaged, $"SELECT seq FROM \"{table}\"", row => known.Add(Key(row)));
        return [.. known.Where(key => !present.Contains(key)).Select(key => (table, key))];
    }

    // Returns null if there is no copy that the target's version can read.
    static Database? OpenCopy(string file, Database target)
    {
        if (!File.Exists(file))
            return null;
        var copy = new Database(file, isReadOnly: true);
        if (FindTables(copy).Count > 0 && copy.Number("PRAGMA user_version") == target.Number("PRAGMA user_version"))
            return copy;
        copy.Dispose();
        return null;
    }

    static void TakeCopied(Database? copy, Database target, string table, long after, long before)
    {
        if (copy != null && FindTables(copy).Contains(table))
            Take(copy, target, table, after, before);
    }

    // Adds the documents between two keys, up to the first damaged page. Returns whether it has read all of them.
    static bool Take(Database source, Database target, string table, long after, long before, string order = "ASC")
        => Read(source, $"SELECT seq, data FROM \"{table}\" WHERE seq > {after} AND seq < {before} ORDER BY seq {order}",
            row => target.Execute($"INSERT OR IGNORE INTO \"{table}\" (seq, data) VALUES (?, ?)", Key(row), Database.Bytes(row, 1)));

    static List<string> FindTables(Database file)
    {
        var tables = new List<string>();
        var isRead = Read(file, "SELECT t.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE c.name = 'data'",
            row => tables.Add(Database.Text(row, 0).Replace("\"", "\"\"")));
        return isRead ? tables : [];
    }

    static long Key(sqlite3_stmt row) => raw.sqlite3_column_int64(row, 0);

    // Returns false if it comes to a damaged page.
    static bool Read(Database file, string sql, Action<sqlite3_stmt> take)
    {
        try
        {
            file.Query(sql, row =>
            {
                take(row);
                return true;
            });
            return true;
        }
        catch (DatabaseException e) when (e.IsDamage)
        {
            return false;
        }
    }
}
