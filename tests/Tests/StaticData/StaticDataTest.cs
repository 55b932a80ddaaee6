using Larkfield.ContentBuilder;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.StaticData;

/// Gives the game small tables: `Load("ITEM: ITEM_IDX,ITEM_NAME; 1,등불; 2,기름")` makes the database and loads all providers.
/// Tables that are not named are empty.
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

    protected static byte[] Database(params string[] tables) => TestTables.Database(tables);

    protected static List<string> Problems(params string[] tables)
    {
        var problems = new List<string>();
        DatabaseBuild.Make(tables.Select(TestTables.File), problem => problems.Add(problem.ToString()));
        return problems;
    }

    protected void Load(params string[] tables) => LoadFile(Database(tables));
    protected void LoadFile(byte[] database) => TestTables.Load(Folder, database);
}
