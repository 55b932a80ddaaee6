using System.Globalization;

namespace Larkfield;

// What the base classes keep in memory: `DataProvider<T>` all rows, the `Dic` classes all rows and an index. `DicIntPK`
// and `QueryCached` keep nothing and query the database each time.

public abstract class DataProviderBase<T> : DataProvider where T : class, new()
{
    static readonly T empty = new();

    /// <summary>Returned for a missing row. Shared, so never change it.</summary>
    public static T EMPTY => empty;

    public Type getDataType() => typeof(T);

    public static List<T> Query(string query, params object[] args) => FastQueryOther<T>(query, args);
    public static T? QueryONE(string query, params object[] args) => FastQueryOtherOne<T>(query, args);
}

public abstract class DataProvider<T> : DataProviderBase<T> where T : class, new()
{
    /// <summary>All rows in the table's order; empty until the table is loaded.</summary>
    public List<T> list = [];

    public override void ThreadInit() => list = Query("select * from " + RESOURCE_NAME);

    public List<T> getList() => list;
}

/// <summary>Keeps all rows, and indexes them if `key` is given. If several rows have the same key, the index has the
/// last one.</summary>
public abstract class DataProviderDicInt<T>(Func<T, int>? key = null) : DataProvider<T> where T : class, new()
{
    public Dictionary<int, T> dic = [];

    public override void ThreadInit()
    {
        base.ThreadInit();
        if (key != null)
            dic = list.IndexBy(key);
    }

    public virtual T? getInfo(int idx) => dic.GetValueOrDefault(idx);
    public virtual T? getInfo(string key) => TableKey.TryParse(key, out var idx) ? dic.GetValueOrDefault(idx) : null;
}

public abstract class DataProviderDicString<T>(Func<T, string?>? key = null) : DataProvider<T> where T : class, new()
{
    public Dictionary<string, T> dic = [];

    public override void ThreadInit()
    {
        base.ThreadInit();
        if (key != null)
            dic = list.IndexBy(key);
    }

    public T? getInfo(string key) => dic.GetValueOrDefault(key);
}

public abstract class DataProviderDataCache<T> : DataProviderBase<T> where T : class, new()
{
    /// <summary>Returns the rows that match a condition. `where` becomes part of the SQL text, so pass all values in
    /// `args`, one for each "?".</summary>
    public List<T> GetRows(string where, params object[] args) => Query($"SELECT * FROM {RESOURCE_NAME} WHERE {where}", args);
    public T? GetOneRow(string where, params object[] args) => QueryONE($"SELECT * FROM {RESOURCE_NAME} WHERE {where}", args);
}

public abstract class DataProviderDicIntPK<T>(string primaryKey) : DataProviderDataCache<T> where T : class, new()
{
    public readonly string PRIMARY_KEY = primaryKey;

    string? byKey;

    public virtual T? getInfo(int idx) => QueryONE(byKey ??= $"SELECT * FROM {RESOURCE_NAME} WHERE {PRIMARY_KEY} = ?", idx);
    public virtual T? getInfo(string key) => TableKey.TryParse(key, out var idx) ? getInfo(idx) : null;
}

/// <summary>Caches nothing in spite of its name: it queries the database each time.</summary>
public abstract class DataProviderQueryCached<T> : DataProviderDataCache<T> where T : class, new();

[UnusedHere]
public abstract class DataProviderX<T> : DataProviderBase<T> where T : class, new();

static class TableKey
{
    public static bool TryParse(string? text, out int idx)
        => int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out idx);

    /// <summary>Indexes rows by a key. Rows whose key is null are left out.</summary>
    public static Dictionary<K, T> IndexBy<K, T>(this List<T> rows, Func<T, K?> key) where K : notnull
    {
        var index = new Dictionary<K, T>(rows.Count);
        foreach (var row in rows)
            if (key(row) is { } k)
                index[k] = row;
        // Many rows had the same key, so free the memory that was reserved for them.
        if (index.Count < rows.Count / 2)
            index.TrimExcess();
        return index;
    }
}
