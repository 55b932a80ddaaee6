namespace Larkfield;

/// <summary>Rows for lists of keys.</summary>
static class KeyLists
{
    /// <summary>The rows in which `value`, a column or an expression, is one of the keys; one statement for each 999 of
    /// them. `rest` may order the rows of a statement. Keys of an expression must be of its type: only a column
    /// converts them.</summary>
    public static List<T> GetRowsIn<T, K>(this DataProviderDataCache<T> table, string value, IEnumerable<K> keys,
        string rest = "")
        where T : class, new() where K : notnull
        => [.. keys.Chunk(MotiveConst.SQLITE_MAX_VARIABLES).SelectMany(some
            => table.GetRows($"{value} IN ({string.Join(",", some.Select(_ => "?"))}){rest}", [.. some]))];
}
