using Larkfield.Tests.Screens;

namespace Larkfield.Tests.StaticData;

/// <summary>Loads small tables for tests of the running game, for example with `Use("ITEM: ITEM_IDX,GRADE; 1,3; 2,4")`.
/// They stay loaded until `Forget` is called.</summary>
static class TestTables
{
    static readonly Lazy<string> Folder = new(() =>
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-tables-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        return folder;
    });

    // Battle tables can't be loaded without these stats. They are added unless the test defines GUID or STAT_DEF
    // itself.
    static readonly string[] Basics = ["GUID: GUKEY,GUIDX; HP,1; F_MOVE_SPEED,2; B_MON,3", "STAT_DEF: STAT_IDX; 1; 2; 3"];

    public static void Use(params string[] tables)
    {
        var hasOwn = tables.Any(table => table.StartsWith("GUID:") || table.StartsWith("STAT_DEF:"));
        Load(() => StaticDataTest.LoadInto(Folder.Value, hasOwn ? tables : [.. tables, .. Basics]));
    }

    /// <summary>The path of the database with the game's real static data, from the latest build of the
    /// content.</summary>
    public static string Built
        => Directory.GetFiles(Path.Combine(BuiltContent.Folder, "resource")).MaxBy(File.GetLastWriteTimeUtc)!;

    public static void UseContent() => Load(() => StaticDataTest.LoadFile(File.ReadAllBytes(Built), Folder.Value));

    static void Load(Action load)
    {
        if (!MainDataProvider.instance.Alive())
            new SceneObject("Tables").AddComponent<MainDataProvider>();
        load();
    }

    public static void Forget()
    {
        MainDataProvider.Clear();
        DataProvider.Clear();
    }
}
