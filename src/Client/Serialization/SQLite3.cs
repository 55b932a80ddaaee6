using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using SQLitePCL;

namespace Larkfield;

/// <summary>Reads columns of the current row in forms that the raw SQLite API doesn't offer.</summary>
public static class SQLite3
{
    /// <summary>Reads a text column as an interned string. Returns null for NULL.</summary>
    public static string? ColumnStringNullCheck(sqlite3_stmt statement, int index)
    {
        var bytes = Text(statement, index, out var isNull);
        if (isNull)
            return null;
        if (bytes.Length > 256)
            return SoftStringIntern.Intern(Encoding.UTF8.GetString(bytes));
        Span<char> chars = stackalloc char[256];
        return SoftStringIntern.Intern(chars[..Encoding.UTF8.GetChars(bytes, chars)]);
    }

    public static byte[]? ColumnBytesArrayNullCheck(sqlite3_stmt statement, int index)
        => raw.sqlite3_column_type(statement, index) == raw.SQLITE_NULL
            ? null : raw.sqlite3_column_blob(statement, index).ToArray();

    public static DateTime ColumnDateTime(sqlite3_stmt statement, int index)
    {
        var text = ColumnStringNullCheck(statement, index);
        return DateTime.TryParse(text, CultureInfo.InvariantCulture, out var time) ? time
            : throw new FormatException(
                $"Column {raw.sqlite3_column_name(statement, index).utf8_to_string()} holds no date: {text ?? "NULL"}");
    }

    // Returns the column's bytes. They are valid until the next row, or until the column is read as another type.
    static unsafe ReadOnlySpan<byte> Text(sqlite3_stmt statement, int index, out bool isNull)
    {
        fixed (byte* text = raw.sqlite3_column_text(statement, index))
        {
            isNull = text == null;
            return MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text);
        }
    }
}

/// <summary>Finds the field that a result column sets: the one with exactly the column's name. Only the column EXTRA_S
/// sets several fields, from JSON.</summary>
public static class VLliteMemberSetter<T>
{
    public static ISQLiteMemberSetter<T>? Get(string columnName)
        => columnName == "EXTRA_S" ? new VLMemeJson<T>() : VLReflectMgr.Get<T>().GetFieldMetaT(columnName);
}

/// <summary>Reads a column of JSON text. Each of its members sets the record's field with the same name. Tables store
/// arrays and nested records like this.</summary>
public sealed class VLMemeJson<T> : ISQLiteMemberSetter<T>
{
    public void SetFromStatement(T o, sqlite3_stmt statement, int index)
        => VLJson.FromJsonOverwrite(raw.sqlite3_column_text(statement, index).utf8_to_string(), o!);
}

/// <summary>Converts the rows of one statement to records. Matches the columns to fields only once, in the
/// constructor.</summary>
public sealed class RowReader<T>
{
    readonly sqlite3_stmt statement;
    readonly ISQLiteMemberSetter<T>?[] setters;
    readonly IVLRMetaT<T> meta = VLReflectMgr.Get<T>();

    public RowReader(sqlite3_stmt statement)
    {
        this.statement = statement;
        setters = [.. Enumerable.Range(0, raw.sqlite3_column_count(statement))
            .Select(i => VLliteMemberSetter<T>.Get(raw.sqlite3_column_name(statement, i).utf8_to_string()))];
    }

    /// <summary>Creates a record from the current row. If two columns set the same field, the later one wins.</summary>
    public T Read()
    {
        var record = meta.NewInstanceT()!;
        for (var i = 0; i < setters.Length; i++)
            setters[i]?.SetFromStatement(record, statement, i);
        return record;
    }
}
