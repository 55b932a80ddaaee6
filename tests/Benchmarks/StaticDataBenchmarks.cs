using System.Diagnostics;
using System.Reflection;
using System.Text;
using Larkfield.ContentBuilder;
using SQLitePCL;

namespace Larkfield.Benchmarks;

/// <summary>Benchmarks with a generated database. It has 200,000 rows in the tables that are kept in memory, and a
/// table of items, which are read on demand.</summary>
public static class StaticDataBenchmarks
{
    const int Rows = 200_000, Keys = 5_000;

    static readonly int RowsEach = Rows / Held().Count + 1;

    static readonly Lazy<string> Database = new(() =>
    {
        var path = Path.GetTempFileName();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => File.Delete(path);
        File.WriteAllBytes(path,
            DatabaseBuild.Make(Held().Append(("ITEM", typeof(rk.Item))).Select(Generate).Append(StatNames()), _ => { }));
        return path;
    });

    // Returns the tables that are kept in memory, with their record types.
    static List<(string Table, Type Record)> Held()
        => [.. from type in typeof(DataProvider).Assembly.GetTypes()
               where !type.IsAbstract && type.IsSubclassOf(typeof(DataProvider)) && type.GetField("list") != null
                   && type != typeof(SettingProvider)
               let provider = (DataProvider)Activator.CreateInstance(type)!
               select (provider.RESOURCE_NAME, (Type)type.GetMethod("getDataType")!.Invoke(provider, null)!)];

    static SourceFile Generate((string Table, Type Record) table)
    {
        var columns = RkTypes.MapFields(table.Record)
            .Where(f => !f.FieldType.IsArray && f.FieldType != typeof(DateTime)).ToArray();
        var text = new StringBuilder(string.Join(',', columns.Select(c => c.Name))).Append('\n');
        // Creates typical data: keys, names and descriptions are unique, and other values repeat over several rows.
        for (var row = 0; row < RowsEach; row++)
            text.AppendJoin(',', columns.Select((c, i) => c.FieldType != typeof(string) ? $"{(i == 0 ? row : row / 20 * i)}"
                : IsOwn(c.Name) ? $"{c.Name} 등불 아래의 {row}번째 이야기" : $"{c.Name}_{row % 40}")).Append('\n');
        return new($"tables/{table.Table}.csv", Encoding.UTF8.GetBytes(text.ToString()));
    }

    // Creates the table of stat names. The battle code needs a name for each stat, and the first three must exist.
    static SourceFile StatNames() => new("tables/GUID.csv", Encoding.UTF8.GetBytes("GUKEY,GUIDX\nHP,0\nF_MOVE_SPEED,1\nB_MON,2\n"
        + string.Concat(Enumerable.Range(3, RowsEach).Select(idx => $"STAT_{idx},{idx}\n"))));

    static bool IsOwn(string column)
        => column.Contains("NAME", StringComparison.Ordinal) || column.Contains("DESC", StringComparison.Ordinal);

    [Measure("static data load")]
    public static void Load()
    {
        var runs = Enumerable.Range(0, 20).Select(_ => (Ours: Time(() => LoadAll()), Peer: Time(ReadBare))).ToList();
        Bench.Against("static data load", runs.Min(run => run.Ours), runs.Min(run => run.Peer), 2);
    }

    // Measures a load in milliseconds, without any data left from earlier loads, as at a login.
    static double Time(Action load)
    {
        Prepare();
        GC.Collect();
        var start = Stopwatch.GetTimestamp();
        load();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    [Measure("static data lookup")]
    public static void Lookup()
    {
        Prepare();
        LoadAll();
        Bench.Beside("static data lookup", () => 1_000_000 / Keys * Bench.Work(() =>
        {
            for (var key = 1; key <= Keys; key++)
                Found(MainDataProvider.getProductProvider()!.getInfo(key)!.PRODUCT_IDX, key);
        }), 12, Yardstick.Steps, "ns");
    }

    /// <summary>Measures queries to the widest table that isn't kept in memory. Compares them with direct SQLite calls
    /// that reuse one prepared statement and create no records.</summary>
    [Measure("static data query")]
    public static void Query()
    {
        Prepare();
        LoadAll();
        using var db = OpenBare();
        raw.sqlite3_prepare_v2(db, "SELECT * FROM ITEM WHERE ITEM_IDX = ?", out var statement);
        using var _ = statement;
        var isText = TextColumns(statement, typeof(rk.Item));
        Bench.Against("static data query", () => 1000.0 / Keys * Bench.Work(() =>
        {
            for (var key = 1; key <= Keys; key++)
                Found(MainDataProvider.getItemProvider()!.getInfo(key)!.ITEM_IDX, key);
        }), () => 1000.0 / Keys * Bench.Work(() =>
        {
            for (var key = 1; key <= Keys; key++)
            {
                raw.sqlite3_bind_int(statement, 1, key);
                ReadRows(statement, isText);
                raw.sqlite3_reset(statement);
            }
        }), 2, "µs");
    }

    static void Found(int row, int key) => ArgumentOutOfRangeException.ThrowIfNotEqual(row, key);

    [Measure("static data memory")]
    public static void Memory()
    {
        Prepare();
        LoadAll();
        MainDataProvider.initProviderList();   // Releases the rows of the first load, which was only a warm-up.
        var before = GC.GetTotalMemory(true);
        var loaded = LoadAll();
        var ours = GC.GetTotalMemory(true) - before;
        var copies = loaded.Select(CopyByHand).ToList();
        var peer = GC.GetTotalMemory(true) - before - ours;
        GC.KeepAlive(loaded);
        GC.KeepAlive(copies);
        Bench.Against("static data memory", ours / 1e6, peer / 1e6, 1.3, "MB");
    }

    static void Prepare()
    {
        World.Reset();
        new SceneObject("Hub").AddComponent<MainDataManager>();
        new SceneObject("Root").AddComponent<MainDataProvider>();
        DataProvider.Clear();
        MainDataProvider.SQLiteDBFullPath = Database.Value;
    }

    static List<DataProvider> LoadAll()
    {
        var providers = MainDataProvider.initProviderList();
        using var done = new CountdownEvent(providers.Count);
        var pool = new LoadThreadPool(Environment.ProcessorCount - 1);
        foreach (var provider in providers.Order(new MainDataProvider.ProvSort()))
            provider.LoadData2(pool, (_, _) => done.Signal());
        done.Wait();
        pool.Done();
        foreach (var provider in providers)
            Guard.Run(provider.InitSerial);
        // Check that all rows are loaded. The game ignores a table that fails to load, which would make the result too
        // good.
        ArgumentOutOfRangeException.ThrowIfLessThan(providers.Sum(provider => ListOf(provider)?.Count ?? 0), Rows);
        return providers;
    }

    static System.Collections.IList? ListOf(DataProvider provider)
        => provider.GetType().GetField("list")?.GetValue(provider) as System.Collections.IList;

    static sqlite3 OpenBare()
    {
        raw.sqlite3_open_v2(Database.Value, out var db, raw.SQLITE_OPEN_READONLY | raw.SQLITE_OPEN_NOMUTEX, null);
        return db;
    }

    static void ReadBare()
    {
        using var db = OpenBare();
        foreach (var (table, record) in Held())
        {
            raw.sqlite3_prepare_v2(db, "SELECT * FROM " + table, out var statement);
            using var _ = statement;
            ReadRows(statement, TextColumns(statement, record));
        }
    }

    static bool[] TextColumns(sqlite3_stmt statement, Type record) => [.. Enumerable.Range(0, raw.sqlite3_column_count(statement))
        .Select(
            i => record.GetField(
                raw.sqlite3_column_name(statement, i).utf8_to_string())?.FieldType is not { IsPrimitive: true })];

    static void ReadRows(sqlite3_stmt statement, bool[] isText)
    {
        while (raw.sqlite3_step(statement) == raw.SQLITE_ROW)
            for (var i = 0; i < isText.Length; i++)
                if (isText[i])
                    raw.sqlite3_column_text(statement, i).utf8_to_string();
                else
                    raw.sqlite3_column_int(statement, i);
    }

    static readonly MethodInfo Clone = typeof(object).GetMethod("MemberwiseClone",
        BindingFlags.NonPublic | BindingFlags.Instance)!;

    // Copies the records to a plain list and index. The provider's memory is compared with theirs.
    static object CopyByHand(DataProvider provider)
    {
        var texts = new Dictionary<string, string>();
        var records = new List<object>();
        if (ListOf(provider) is not { } list)
            return records;
        var fields = list.Count == 0 ? [] : list[0]!.GetType().GetFields().Where(f => f.FieldType == typeof(string)).ToArray();
        records.Capacity = list.Count;
        foreach (var record in list)
        {
            var copy = Clone.Invoke(record, null)!;
            foreach (var field in fields)
                if (field.GetValue(copy) is string { Length: > 0 } text)
                    field.SetValue(copy, texts.TryGetValue(text, out var known)
                        ? known : texts[text] = new string(text.AsSpan()));
            records.Add(copy);
        }
        return (records, provider.GetType()
            .GetField("dic")?.GetValue(provider) is System.Collections.IDictionary { Count: > 0 } index
            ? Activator.CreateInstance(index.GetType(), index) : null);
    }
}
