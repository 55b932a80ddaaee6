namespace Larkfield;

/// <summary>The content that is shipped with the program: the first scenes, shared templates, the images of the user
/// interface and its font.</summary>
public static class ProgramContent
{
    /// <summary>The atlas for sprites that don't specify one.</summary>
    public const string DefaultAtlas = "Interface";

    /// <summary>Registers the names that layouts use for components, layers, colours and text styles. Must run before
    /// any layout is read.</summary>
    public static void DefineNames()
    {
        Theme.Current = Look.Theme;
        TypeTable.Add(typeof(ProgramContent).Assembly);
        MotiveConst.DefineLayers();
    }

    /// <summary>Loads the content that comes with the program, such as its font and sprites. Call it before the first
    /// scene is loaded.</summary>
    public static void Open(string folder)
    {
        DefineNames();
        var bundle = Bundles.OpenBuiltIn(Path.Combine(folder, "built-in"));
        // Load the font in parallel with the atlas, because each takes about 200 ms.
        var font = Task.Run(() => bundle.Load<Font>("Korean"));
        Atlas.Default = bundle.Load<Atlas>(DefaultAtlas);
        Font.Default = font.GetAwaiter().GetResult();
        AudioMixer.Default = bundle.Load<AudioMixer>("Main");
    }

    /// <summary>Also opens the content that players normally download, directly from the folder where it was built.
    /// This allows playing without a content server.</summary>
    public static void OpenAll(string folder)
    {
        Open(folder);
        var manifest = ReadManifest(folder);
        UseStreamFiles(folder, manifest);
        foreach (var bundle in manifest.filesInfos!)
            VLAssetBundleManager.AssetBundles[bundle.name!] =
                new(Bundles.Open(bundle.name!, Path.Combine(folder, "ab", bundle.hash!)));
    }

    internal static ResourcePackagesInfo ReadManifest(string folder)
        => VLJson.ToObject<ResourcePackagesInfo>(File.ReadAllText(Directory.GetFiles(Path.Combine(folder, "manifest")).Single()));

    internal static void UseStreamFiles(string folder, ResourcePackagesInfo manifest)
    {
        foreach (var file in manifest.streamFileInfos ?? [])
        {
            file.builtFolder = Path.Combine(folder, "ab");
            VLAssetBundleManager.ResourceStreamFileInfo[file.name!] = file;
        }
    }
}
