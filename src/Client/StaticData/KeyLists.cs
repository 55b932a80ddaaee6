namespace Larkfield;

/// <summary>Looks up the rows for a list of keys.</summary>
static class KeyLists
{
    /// <summary>Returns the rows in which `value`, a column or an SQL expression, equals one of the keys. Runs one
    /// statement per 999 keys; `rest` is added to each and may sort its rows. For an expression, the keys must have its
    /// exact type, because SQLite only converts them for a column.</summary>
    public static List<T> GetRowsIn<T, K>(this DataProviderDataCache<T> table, string value, IEnumerable<K> keys,
        string rest = "")
        where T : class, new() where K : notnull
        => [.. keys.Chunk(MotiveConst.SQLITE_MAX_VARIABLES).SelectMany(some
            => table.GetRows($"{value} IN ({string.Join(",", some.Select(_ => "?"))}){rest}", [.. some]))];
}
