using System.Text;
using Larkfield.ContentBuilder;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.StaticData;

/// <summary>Base class for tests with small tables. `Load("ITEM: ITEM_IDX,ITEM_NAME; 1,등불; 2,기름")` creates the database
/// and loads all data providers. All other tables are empty. Errors that the content builder would report are
/// ignored.</summary>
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
        // Other tests may have changed these static values.
        ItemProvider.DEFAULT_PET = ItemProvider.DEFAULT_RIDE = 0;
        Step();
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

    /// <summary>Creates a database from tables. Rows are separated by line breaks if the text contains any, otherwise
    /// by semicolons.</summary>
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

    /// <summary>Loads tables for tests that don't derive from this class. The scene must contain a
    /// `MainDataProvider`.</summary>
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
