namespace Larkfield;

/// <summary>Finds the rows of a data table whose key is in a list.</summary>
static class KeyLists
{
    /// <summary>Returns the rows in which `value`, a column or an SQL expression, equals one of the keys. For an
    /// expression, the keys must have its exact type. `rest`, such as an ORDER BY, is added to the end of each query.
    /// There is one query for every 999 keys, so a longer list isn't sorted as a whole.</summary>
    public static List<T> GetRowsIn<T, K>(this DataProviderDataCache<T> table, string value, IEnumerable<K> keys,
        string rest = "")
        where T : class, new() where K : notnull
        => [.. keys.Chunk(MotiveConst.SQLITE_MAX_VARIABLES).SelectMany(some
            => table.GetRows($"{value} IN ({string.Join(",", some.Select(_ => "?"))}){rest}", [.. some]))];
}
