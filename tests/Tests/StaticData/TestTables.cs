using System.Text;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.StaticData;

/// Small tables for the game, each in a text: "ITEM: ITEM_IDX,ITEM_NAME; 1,등불; 2,기름". A row ends with a semicolon, or with the
/// line when there are several. What the content builder would object to is let through.
static class TestTables
{
    public static byte[] Database(params string[] tables) => DatabaseBuild.Make(tables.Select(File), _ => { });

    public static SourceFile File(string table) => table.Split(':', 2) is [var name, var rows]
        ? new($"tables/{name}.csv", Encoding.UTF8.GetBytes(string.Join('\n', rows.Split(rows.Contains('\n') ? '\n' : ';').Select(r => r.Trim()))))
        : throw new ArgumentException(table);

    static readonly Lazy<string> Folder = new(() =>
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-tables-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        return folder;
    });

    /// For tests of screens and managers: the game has these tables until `Forget`.
    public static void Use(params string[] tables)
    {
        if (!MainDataProvider.instance.Alive())
            new SceneObject("Root").AddComponent<MainDataProvider>();
        Load(Folder.Value, Database(tables));
    }

    public static void Forget()
    {
        MainDataProvider.Clear();
        DataProvider.Clear();
    }

    /// Makes them what the game's providers answer from. Tables that are not there are empty.
    public static void Load(string folder, byte[] database)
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
