using System.Globalization;
using System.Reflection;
using System.Text.Json;
using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>Reads a table of the static database into records. Each public field gets the value of the column with the
/// same name.</summary>
static class TableRows
{
    // The column that contains all arrays of a row as one JSON object.
    const string Arrays = "EXTRA_S";

    public static List<T> Read<T>(Database database, string table) where T : new()
    {
        var columns = database.Texts("SELECT name FROM pragma_table_info(?)", table);
        var fields = columns.ConvertAll(FieldOf<T>);
        var arrays = columns.IndexOf(Arrays);
        return database.Query($"SELECT * FROM \"{table}\"", statement =>
        {
            object row = new T();
            for (var i = 0; i < fields.Count; i++)
                fields[i]?.SetValue(row, ValueOf(fields[i]!.FieldType, statement, i));
            if (arrays >= 0)
                foreach (var array in JsonElement.Parse(Database.Bytes(statement, arrays)).EnumerateObject())
                    if (FieldOf<T>(array.Name) is { } field)
                        field.SetValue(row, array.Value.Deserialize(field.FieldType, Json.Wire));
            return (T)row;
        });
    }

    static FieldInfo? FieldOf<T>(string name) => typeof(T).GetField(name, BindingFlags.Instance | BindingFlags.Public);

    static object? ValueOf(Type type, sqlite3_stmt row, int column) => Type.GetTypeCode(type) switch
    {
        TypeCode.String => Database.Text(row, column),
        TypeCode.DateTime => DateTime.Parse(Database.Text(row, column), CultureInfo.InvariantCulture),
        TypeCode.Single or TypeCode.Double => Convert.ChangeType(raw.sqlite3_column_double(row, column), type),
        TypeCode.Object => type == typeof(byte[]) ? Database.Bytes(row, column) : null,
        _ when type.IsEnum => Enum.Parse(type, Database.Text(row, column), ignoreCase: true),
        _ => Convert.ChangeType(raw.sqlite3_column_int64(row, column), type),
    };
}
