namespace Larkfield.Tests.Screens;

/// The content as ./test has built it, opened as a client does that has downloaded all of it.
static class BuiltContent
{
    public static readonly string Root = FindRoot();
    public static readonly string Folder = Path.Combine(Root, "build", "content");

    static string FindRoot()
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "global.json")))
            at = Path.GetDirectoryName(at)!;
        return at;
    }

    public static void Open()
    {
        Close();
        ProgramContent.OpenAll(Folder);
    }

    public static void Close()
    {
        Bundles.Reset();
        VLAssetBundleManager.AssetBundles.Clear();
        VLAssetBundleManager.ResourceAssetBundleInfos.Clear();
        Font.Default = null;
        Atlas.Default = null;
    }
}
