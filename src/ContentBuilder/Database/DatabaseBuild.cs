namespace Larkfield.ContentBuilder;

/// <summary>Makes the game's database from content/tables. Reports all errors instead of stopping at the first
/// one.</summary>
public static class DatabaseBuild
{
    public const string Folder = "tables";

    public static byte[] Make(IEnumerable<SourceFile> files, Action<Problem> report)
    {
        var isSound = true;
        report += _ => isSound = false;
        var tables = new TableSet(Read(files, report));
        if (!isSound)
            return [];   // Otherwise, hundreds of rows that refer to an unreadable table would hide the faulty one.
        foreach (var table in tables.All)
            if (!RecordTable.All.Any(t => t.Name == table.Name) && !BattleTables.Names.Contains(table.Name))
                report(new(table.File, 1,
                    $"The game has no table {table.Name}.{Engine.TypeTable.Suggest(table.Name, [.. RecordTable.All.Select(t => t.Name), .. BattleTables.Names])}"));
        using var database = new DatabaseWriter();
        foreach (var table in RecordTable.All)
            table.Write(tables[table.Name], database, report);
        new BattleTables(tables).Write(database, report);
        TableCheck.Run(tables, report);
        database.Add("B_SK", ["K INTEGER", "S INTEGER", "D BLOB"],
            isSound && tables["S_SKILL"].Rows.Count > 0 ? ServerTables.RecordPreviews(database) : []);
        return database.Finish();
    }

    static List<Table> Read(IEnumerable<SourceFile> files, Action<Problem> report)
    {
        var tables = new List<Table>();
        foreach (var file in files)
            try
            {
                if (file.Path.EndsWith(".csv", StringComparison.Ordinal))
                    tables.Add(new(file));
            }
            catch (Problem problem)
            {
                report(problem);
            }
        return tables;
    }
}
