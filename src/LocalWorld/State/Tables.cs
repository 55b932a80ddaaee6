using System.Globalization;
using System.Text.Json;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The game's tables, from the database that clients fetch, so that the world and its clients follow the same
/// rules. Without content they are empty. Any thread may read. Rows are shared: never change one. Use only their
/// fields, for their properties need the client's managers.</summary>
public sealed class Tables(ContentFolder content) : IDisposable
{
    // The tables whose names don't follow from their records' names, as LEVEL_EXP follows from LevelExp.
    static readonly Dictionary<Type, string> OddNames = new()
    {
        [typeof(FieldBossSetting)] = "FIELDBOSS",
        [typeof(ListSource)] = "LISTSOURCE",
    };

    readonly Lock gate = new();
    readonly Dictionary<object, object> known = [];
    Database? database;
    string? build;

    /// <summary>Returns all rows of the table that belongs to one of the client's records.</summary>
    public IReadOnlyList<T> All<T>() where T : new() => Cached(typeof(T), () => Of<T>(NameOf(typeof(T))));

    /// <summary>Returns all rows of any table. The public fields of `T` get the columns of their names.</summary>
    public IReadOnlyList<T> Of<T>(string table) where T : new()
        => Cached((typeof(T), table), () => database == null ? [] : TableRows.Read<T>(database, table));

    /// <summary>Returns the row with this key, or null. The key is the column ITEM_IDX in ITEM and so on, or the first
    /// column where there is none of that name. Where several rows share a value, use `Where`.</summary>
    public T? Find<T>(long key) where T : class, new() => ByKey<T>().GetValueOrDefault(key);
    public T? Find<T>(string? key) where T : class, new() => ByKey<T>().GetValueOrDefault(key ?? "");

    /// <summary>Returns the row with a key that a client has sent, or refuses the call when there is none.</summary>
    public T Get<T>(long key) where T : class, new()
        => Find<T>(key) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    /// <summary>
    /// Returns the rows with this value, by an index that is made at the first use:
    /// <code>
    ///   tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("QUEST", 3))
    /// </code>
    /// `column` must use nothing but the row: the index is cached for this lambda, whatever else it captures.
    /// </summary>
    public IEnumerable<T> Where<T, TKey>(Func<T, TKey> column, TKey value) where T : new()
        => Cached(column.Method, () => All<T>().ToLookup(column))[value];

    /// <summary>Returns the value of a key of SETTING, or null.</summary>
    public string? Setting(string key) => Find<Setting>(key)?.SETTING_VALUE;

    public int Number(string setting, int otherwise = 0)
        => Setting(setting) is { } text ? int.Parse(text, CultureInfo.InvariantCulture) : otherwise;

    /// <summary>Computes a setting that is a formula, and returns the whole part: `Formula("UNIT_MAX_EXP", ("LV",
    /// 3))`.</summary>
    public int Formula(string setting, params (string Name, float Value)[] variables)
        => Formulas.Value(Setting(setting), variables);

    /// <summary>Changes to the newest build of the content, and returns the name of its database; null without
    /// content.</summary>
    public string? Refresh()
    {
        lock (gate)
        {
            var newest = content.Database;
            if (newest == build)
                return build;
            Dispose();
            // It stays open while it is used, because the next build deletes the file.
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
