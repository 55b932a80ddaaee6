namespace Larkfield.ContentBuilder;

/// <summary>The settings in content/content.xml. The folders in `BuiltInFolders` are installed with the program. All
/// others are downloaded by the game.</summary>
public sealed record Settings(string Version, IReadOnlySet<string> BuiltInFolders)
{
    public const string FileName = "content.xml", StreamFolder = "stream", BannerFolder = "banner";

    public static Settings Read(IEnumerable<SourceFile> files)
    {
        var file = files.FirstOrDefault(f => f.Path == FileName)
            ?? throw new Problem(FileName, 1,
                "This file is missing. It should read <Content version=\"1.0\" builtIn=\"folders that ship with the program\" />");
        var root = Xml.Read(file);
        if (root.Text("version").Split('.').Length != 2)
            throw root.Error("The version has two numbers, such as 1.0. The build adds the third");
        return new(root.Text("version"), root.Text("builtIn").Split(' ', StringSplitOptions.RemoveEmptyEntries).ToHashSet());
    }
}
