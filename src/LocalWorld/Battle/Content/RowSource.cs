using SQLitePCL;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Reads the rows of database tables, with all cells as text.</summary>
sealed class RowSource(sqlite3 db)
{
    public List<Dictionary<string, string>> Cells(string table)
    {
        if (raw.sqlite3_prepare_v2(db, $"SELECT * FROM \"{table}\"", out var statement) != raw.SQLITE_OK)
            throw new InvalidDataException($"The table {table} can't be read: build the content anew.");
        using (statement)
        {
            var rows = new List<Dictionary<string, string>>();
            while (raw.sqlite3_step(statement) == raw.SQLITE_ROW)
                rows.Add(Enumerable.Range(0, raw.sqlite3_column_count(statement)).ToDictionary(
                    i => raw.sqlite3_column_name(statement, i).utf8_to_string(),
                    i => raw.sqlite3_column_text(statement, i).utf8_to_string() ?? ""));
            return rows;
        }
    }

    public List<T> Rows<T>(string table, BattleNames names) => Cells(table)
        .ConvertAll(cells => (T)RowReader.Read(typeof(T), column => cells.GetValueOrDefault(column, ""), names));
}
