using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using SQLitePCL;

namespace Larkfield;

/// <summary>Columns of the current row that raw SQLite leaves to its caller.</summary>
public static partial class SQLite3
{
    /// <summary>Reads a text column as a shared instance; null for NULL.</summary>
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

    // The column's characters. They hold until the row is left or the column is read in another form.
    static unsafe ReadOnlySpan<byte> Text(sqlite3_stmt statement, int index, out bool isNull)
    {
        fixed (byte* text = raw.sqlite3_column_text(statement, index))
        {
            isNull = text == null;
            return MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text);
        }
    }
}

/// <summary>Finds what a result column sets in a record: the field of exactly its name, if any.</summary>
public static class VLliteMemberSetter<T>
{
    public static ISQLiteMemberSetter<T>? Get(string columnName)
        => columnName == "EXTRA_S" ? new VLMemeJson<T>() : VLReflectMgr.Get<T>().GetFieldMetaT(columnName);
}

/// <summary>Reads a column of JSON text, whose members set the record's fields of the same names. Arrays and nested
/// records are stored like this.</summary>
public sealed class VLMemeJson<T> : ISQLiteMemberSetter<T>
{
    public void SetFromStatement(T o, sqlite3_stmt statement, int index)
        => VLJson.FromJsonOverwrite(raw.sqlite3_column_text(statement, index).utf8_to_string(), o!);
}

/// <summary>Turns the rows of one statement into records. The columns are matched to fields once, when it is
/// made.</summary>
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

    /// <summary>A new record from the row the statement stands on. Columns apply from left to right, so the later one
    /// wins.</summary>
    public T Read()
    {
        var record = meta.NewInstanceT()!;
        for (var i = 0; i < setters.Length; i++)
            setters[i]?.SetFromStatement(record, statement, i);
        return record;
    }
}
