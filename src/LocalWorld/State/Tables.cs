using System.Reflection;
using SQLitePCL;

namespace Larkfield.LocalWorld;

/// The game's tables, in the database that clients fetch: the world goes by the same rules as they do. Without content they
/// are empty. A new build is read when it comes.
public sealed class Tables(ContentFolder content)
{
    readonly Lock gate = new();
    readonly Dictionary<Type, object> known = [];
    string? database;

    static Tables() => Batteries_V2.Init();

    /// All rows, as records of the client: their plain fields, by the names of the columns.
    public IReadOnlyList<T> Of<T>(string table) where T : new()
    {
        lock (gate)
        {
            if (database != content.Database)
                known.Clear();
            database = content.Database;
            if (!known.TryGetValue(typeof(T), out var rows))
                known[typeof(T)] = rows = database == null ? [] : Read<T>(content.FindDatabase(database)!, table);
            return (IReadOnlyList<T>)rows;
        }
    }

    static List<T> Read<T>(string file, string table) where T : new()
    {
        Check(raw.sqlite3_open_v2(file, out var db, raw.SQLITE_OPEN_READONLY, null), file);
        using (db)
        {
            Check(raw.sqlite3_prepare_v2(db, $"SELECT * FROM \"{table}\"", out var statement), table);
            using (statement)
            {
                var fields = Enumerable.Range(0, raw.sqlite3_column_count(statement))
                    .Select(i => typeof(T).GetField(raw.sqlite3_column_name(statement, i).utf8_to_string(), BindingFlags.Instance | BindingFlags.Public)).ToArray();
                var rows = new List<T>();
                while (raw.sqlite3_step(statement) == raw.SQLITE_ROW)
                    rows.Add(Fill(new T(), fields, statement));
                return rows;
            }
        }
    }

    static T Fill<T>(T row, FieldInfo?[] fields, sqlite3_stmt statement)
    {
        for (var i = 0; i < fields.Length; i++)
            if (fields[i] is { } field && ValueOf(field.FieldType, statement, i) is { } value)
                field.SetValue(row, value);
        return row;
    }

    static object? ValueOf(Type type, sqlite3_stmt statement, int column) => Type.GetTypeCode(type) switch
    {
        TypeCode.String => raw.sqlite3_column_text(statement, column).utf8_to_string(),
        TypeCode.Int32 => raw.sqlite3_column_int(statement, column),
        TypeCode.Int64 => raw.sqlite3_column_int64(statement, column),
        TypeCode.Single => (float)raw.sqlite3_column_double(statement, column),
        _ => null,
    };

    static void Check(int result, string what)
    {
        if (result != raw.SQLITE_OK)
            throw new InvalidDataException($"{what} can't be read ({result}).");
    }
}
