using System.Globalization;
using System.Text.Json;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The game's data tables. They come from the same database that clients download, so that server and clients
/// use the same rules. Without content, the tables are empty. Any thread can read them. Rows are shared, so never
/// change one. Use only their fields, because their properties need classes of the client.</summary>
public sealed class Tables(ContentFolder content) : IDisposable
{
    // Exceptions to the rule by which the record class LevelExp belongs to the table LEVEL_EXP.
    static readonly Dictionary<Type, string> OddNames = new()
    {
        [typeof(FieldBossSetting)] = "FIELDBOSS",
        [typeof(ListSource)] = "LISTSOURCE",
    };

    readonly Lock gate = new();
    readonly Dictionary<object, object> known = [];
    Database? database;
    string? build;

    /// <summary>Returns all rows of the table that corresponds to the record class `T`.</summary>
    public IReadOnlyList<T> All<T>() where T : new() => Cached(typeof(T), () => Of<T>(NameOf(typeof(T))));

    /// <summary>Returns all rows of the given table. Each public field of `T` gets the value of the column with the
    /// same name.</summary>
    public IReadOnlyList<T> Of<T>(string table) where T : new()
        => Cached((typeof(T), table), () => database == null ? [] : TableRows.Read<T>(database, table));

    /// <summary>Returns the row with this key, or null. The key column is named after the table, for example ITEM_IDX
    /// in ITEM. If there is no such column, it is the first one. Use `Where` if several rows can have the same
    /// value.</summary>
    public T? Find<T>(long key) where T : class, new() => ByKey<T>().GetValueOrDefault(key);
    public T? Find<T>(string? key) where T : class, new() => ByKey<T>().GetValueOrDefault(key ?? "");

    /// <summary>Returns the row with a key sent by a client. Throws an error if it doesn't exist.</summary>
    public T Get<T>(long key) where T : class, new()
        => Find<T>(key) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    /// <summary>
    /// Returns the rows with this value. An index for fast access is created at the first use. Example:
    /// <code>
    ///   tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("QUEST", 3))
    /// </code>
    /// `column` must only use the row and no captured variables, because the index is cached for the lambda.
    /// </summary>
    public IEnumerable<T> Where<T, TKey>(Func<T, TKey> column, TKey value) where T : new()
        => Cached(column.Method, () => All<T>().ToLookup(column))[value];

    /// <summary>Returns the value of a key in the table SETTING, or null.</summary>
    public string? Setting(string key) => Find<Setting>(key)?.SETTING_VALUE;

    public int Number(string setting, int otherwise = 0)
        => Setting(setting) is { } text ? int.Parse(text, CultureInfo.InvariantCulture) : otherwise;

    /// <summary>Evaluates a setting that contains a formula, and returns the result as an integer. For example:
    /// `Formula("UNIT_MAX_EXP", ("LV", 3))`.</summary>
    public int Formula(string setting, params (string Name, float Value)[] variables)
        => Formulas.Value(Setting(setting), variables);

    /// <summary>Switches to the latest build of the content. Returns the name of its database, or null if there is no
    /// content.</summary>
    public string? Refresh()
    {
        lock (gate)
        {
            var newest = content.Database;
            if (newest == build)
                return build;
            Dispose();
            // Keep the file open, so that it can still be read after the next content build has deleted it.
            database = newest == null ? null : new(content.FindDatabase(newest)!, isReadOnly: true);
            return build = newest;
        }
    }

    public void Dispose()
    {
        lock (gate)
        {
            database?.Dispose();
            (database, build) = (null, null);
            known.Clear();
        }
    }

    static string NameOf(Type record)
        => OddNames.GetValueOrDefault(record) ?? JsonNamingPolicy.SnakeCaseUpper.ConvertName(record.Name);

    Dictionary<object, T> ByKey<T>() where T : new() => Cached(typeof(Dictionary<object, T>), () =>
    {
        var table = NameOf(typeof(T));
        var key = typeof(T).GetField(typeof(T) == typeof(Monster) ? nameof(Monster.MOB_IDX) : $"{table}_IDX")
            ?? RkTypes.MapFields(typeof(T)).First();
        var rows = new Dictionary<object, T>();
        foreach (var row in All<T>())
            if (!rows.TryAdd(key.GetValue(row) switch { int number => (long)number, var other => other! }, row))
                throw new InvalidOperationException($"{table} has several rows of one {key.Name}: use Where.");
        return rows;
    });

    T Cached<T>(object key, Func<T> make) where T : class
    {
        lock (gate)
        {
            if (known.TryGetValue(key, out var value))
                return (T)value;
            if (build == null)
                Refresh();
            return (T)(known[key] = make());
        }
    }
}
