using System.Text;
using Larkfield.ContentBuilder;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.StaticData;

/// <summary>Gives the game small tables: `Load("ITEM: ITEM_IDX,ITEM_NAME; 1,등불; 2,기름")` makes the database and loads
/// all providers. Tables that are not named are empty. What the content builder would object to is let
/// through.</summary>
public abstract class StaticDataTest : EngineTest
{
    protected readonly string Folder = Directory.CreateTempSubdirectory("larkfield-static-").FullName;
    protected readonly SceneObject Root;

    protected StaticDataTest()
    {
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Root = new("Root");
        Root.AddComponent<MainDataProvider>();
        ItemProvider.DEFAULT_PET = ItemProvider.DEFAULT_RIDE = 0;   // they outlive a load
        Step();
        TimerUtil.setServerTime(DateTimeOffset.UtcNow.ToUnixTimeSeconds());
    }

    public override void Dispose()
    {
        MainDataProvider.Clear();
        DataProvider.Clear();
        MainDataManager.instance = null;
        base.Dispose();
        Directory.Delete(Folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    /// <summary>A row ends with a semicolon, or with the line when there are several.</summary>
    protected static byte[] Database(params string[] tables) => DatabaseBuild.Make(tables.Select(File), _ => { });

    protected static List<string> Problems(params string[] tables)
    {
        var problems = new List<string>();
        DatabaseBuild.Make(tables.Select(File), problem => problems.Add(problem.ToString()));
        return problems;
    }

    static SourceFile File(string table) => table.Split(':', 2) is [var name, var rows]
        ? new($"tables/{name}.csv",
            Encoding.UTF8.GetBytes(string.Join('\n', rows.Split(rows.Contains('\n') ? '\n' : ';').Select(r => r.Trim()))))
        : throw new ArgumentException(table);

    protected void Load(params string[] tables) => LoadFile(Database(tables));

    protected void LoadFile(byte[] database) => LoadFile(database, Folder);

    /// <summary>For other tests that need some tables: MainDataProvider must stand in the scene.</summary>
    internal static void LoadInto(string folder, params string[] tables) => LoadFile(Database(tables), folder);

    internal static void LoadFile(byte[] database, string folder)
    {
        DataProvider.Clear();
        MainDataProvider.SQLiteDBFullPath = Path.Combine(folder, $"{Guid.NewGuid()}.db");
        System.IO.File.WriteAllBytes(MainDataProvider.SQLiteDBFullPath, database);
        var providers = MainDataProvider.initProviderList();
        foreach (var provider in providers)
            Guard.Run(provider.ThreadInit);
        foreach (var provider in providers)
            Guard.Run(provider.InitSerial);
    }
}
