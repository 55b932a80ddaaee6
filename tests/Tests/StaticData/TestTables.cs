namespace Larkfield.Tests.StaticData;

/// Tables for tests of the running game, as StaticDataTest takes them. They stay until `Forget`.
static class TestTables
{
    static readonly Lazy<string> Folder = new(() =>
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-tables-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        return folder;
    });

    public static void Use(params string[] tables)
    {
        if (!MainDataProvider.instance.Alive())
            new SceneObject("Tables").AddComponent<MainDataProvider>();
        StaticDataTest.LoadInto(Folder.Value, tables);
    }

    public static void Forget()
    {
        MainDataProvider.Clear();
        DataProvider.Clear();
    }
}
