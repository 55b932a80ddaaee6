using System.Text;
using Larkfield.Engine;
using nietras.SeparatedValues;

namespace Larkfield.ContentBuilder;

/// <summary>A table from one file of content/tables, or from all files with the same name. The first line of a file
/// contains the column names. Files of the same table may have different columns.</summary>
public sealed class Table
{
    readonly Dictionary<string, int> columns = [];
    readonly Table[] files;

    public string Name { get; }
    public string File { get; }
    public IReadOnlyList<Row> Rows { get; }
    public IEnumerable<string> Columns => files.SelectMany(file => file.columns.Keys).Distinct();
    public TableSet Set { get; internal set; } = null!;

    /// <summary>Joins the rows of several files into one table, in the order of the files. Without files, the table is
    /// empty.</summary>
    public Table(string name, params Table[] files)
    {
        this.files = files;
        Name = name;
        File = files.Length > 0 ? files[0].File : $"tables/{name}.csv";
        Rows = [.. files.SelectMany(file => file.Rows)];
    }

    public Table(SourceFile file)
    {
        (Name, File) = (file.Name, file.Path);
        files = [this];
        var rows = new List<Row>();
        try
        {
            // Don't check the column count here, because rows of the wrong length are reported below with their line.
            using var reader = Sep.New(',').Reader(o => o with { Unescape = true, DisableColCountCheck = true })
                .From(new MemoryStream(file.Content.ToArray()));
            foreach (var name in reader.Header.ColNames)
                if (!columns.TryAdd(name, columns.Count))
                    throw new Problem(File, 1, $"There are two columns {name}");
            foreach (var row in reader)
            {
                var cells = new string[row.ColCount];
                for (var i = 0; i < cells.Length; i++)
                    cells[i] = row[i].ToString();
                if (cells is [""])
                    continue;
                if (cells.Length != columns.Count)
                    throw new Problem(File, row.LineNumberFrom,
                        $"This row has {cells.Length} cells for {columns.Count} columns. A text with a comma needs quotation marks");
                rows.Add(new(this, row.LineNumberFrom, cells));
            }
        }
        catch (Exception e) when (e is InvalidDataException or ArgumentException or DecoderFallbackException)
        {
            throw new Problem(File, 1, e.Message);
        }
        Rows = rows;
    }

    /// <summary>Reports all columns that aren't in `names`. Otherwise misspelt columns would be ignored
    /// silently.</summary>
    public void AllowOnly(string[] names, Action<Problem> report)
    {
        foreach (var file in files)
            foreach (var unknown in file.columns.Keys.Except(names))
                report(new(file.File, 1, $"{Name} has no column {unknown}.{TypeTable.Suggest(unknown, names)}"));
    }

    internal int Find(string column) => columns.GetValueOrDefault(column, -1);
}

public sealed record Row(Table Table, int Line, string[] Cells)
{
    /// <summary>The text in this column; empty if the row's file doesn't have the column.</summary>
    public string this[string column] => Table.Find(column) is >= 0 and var i ? Cells[i] : "";

    /// <summary>Returns the values of these columns as one text for comparisons, such as "1001, 3". Names from the
    /// table GUID are replaced by their numbers.</summary>
    public string Key(params string[] columns) => string.Join(", ", columns.Select(column => Table.Set.Resolve(this[column])));

    public Problem Error(string message) => new(Table.File, Line, message);
}

/// <summary>All tables by name. Files with the same name are merged: first the one directly in tables/, then those in
/// subfolders in alphabetical order. A table without a file is empty.</summary>
public sealed class TableSet
{
    readonly Dictionary<string, Table> byName = [];
    readonly Dictionary<string, string> numbers = [];

    public TableSet(IEnumerable<Table> tables)
    {
        var inOrder = tables.OrderBy(file => file.File.Count('/')).ThenBy(file => file.File, StringComparer.Ordinal);
        foreach (var files in inOrder.GroupBy(file => file.Name))
        {
            byName[files.Key] = new(files.Key, [.. files]) { Set = this };
            foreach (var file in files)
                file.Set = this;
        }
        foreach (var row in this["GUID"].Rows)
            numbers[row["GUKEY"]] = row["GUIDX"];
    }

    public IEnumerable<Table> All => byName.Values;

    public Table this[string name] => byName.TryGetValue(name, out var table) ? table : byName[name] = new(name) { Set = this };

    /// <summary>Returns the number that the table GUID assigns to a name. Any other text is returned
    /// unchanged.</summary>
    public string Resolve(string text) => numbers.GetValueOrDefault(text, text);
}

static class RowLists
{
    /// <summary>Converts each row with `make`. If that throws a `Problem`, reports it and skips the row.</summary>
    public static List<T> Convert<T>(this IEnumerable<Row> rows, Action<Problem> report, Func<Row, T> make)
    {
        var made = new List<T>();
        foreach (var row in rows)
            try
            {
                made.Add(make(row));
            }
            catch (Problem problem)
            {
                report(problem);
            }
        return made;
    }
}
