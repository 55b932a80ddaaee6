namespace Larkfield.Tests.Screens;

/// <summary>Opens the content built by ./test, like a client that has downloaded all files.</summary>
static class BuiltContent
{
    public static readonly string Root = FindRoot();
    public static readonly string Folder = Path.Combine(Root, "build", "content");

    // The download folder that `Install` has last filled.
    static string? installed;

    static BuiltContent() => SharedFiles.FindOriginal = path
        => path.StartsWith(Folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? path
        : Path.GetDirectoryName(path) == installed ? Path.Combine(Folder, "ab", Path.GetFileName(path))
        : null;

    /// <summary>Fills a download folder as if the game had been started before. Large bundles are created as empty
    /// files of the right length, because the title screen checks only that. Their data is read from the build folder,
    /// once per process.</summary>
    public static void Install(string downloads)
    {
        const int Large = 1 << 20;
        installed = Directory.CreateDirectory(downloads).FullName;
        var manifest = Manifest.Value;
        foreach (var file in (ResourceFileInfo[])[manifest.introFileInfo!, .. manifest.filesInfos!, .. manifest.streamFileInfos!])
        {
            var target = Path.Combine(downloads, file.FileName);
            if (File.Exists(target))
                continue;
            if (file is ResourceAssetBundleInfo { size: > Large } && file.name != VLAssetManager.LUA)
                using (var hollow = File.Create(target))
                    hollow.SetLength(file.size);
            else
                File.Copy(Path.Combine(Folder, "ab", file.FileName), target);
        }
    }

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

    static readonly Lazy<BundledFile[]> BuiltIn =
        new(() => BundleFile.Read(SharedFiles.Read(Path.Combine(Folder, "built-in"))).Files);

    /// <summary>Returns the game's font, and its sprites without pixel data, for tests that don't draw. Adds the
    /// sprites "any" and "framed" to the atlas.</summary>
    public static (Font, Atlas) Look()
    {
        var bundle = new Bundle("", BuiltIn.Value, (_, _) => null);
        var index = BuiltIn.Value.Single(file => Path.GetFileName(file.Path) == ProgramContent.DefaultAtlas + ".atlas");
        var text = System.Text.Encoding.UTF8.GetString(index.Content.Span)
            + "any\t0\t0\t64\t64\nframed\t0\t0\t64\t64\t16\t16\t16\t16\n";
        return (bundle.Load<Font>("Korean")!, Atlas.Read(ProgramContent.DefaultAtlas, _ => Page, text));
    }

    static readonly Texture Page = new("Page", 2048, 2048, TextureFormat.Color);

    static readonly Lazy<ResourcePackagesInfo> Manifest = new(() => ProgramContent.ReadManifest(Folder));

    static readonly Lazy<Dictionary<string, BundledFile[]>> UnitFiles = new(() => Manifest.Value.filesInfos!
        .Where(bundle => bundle.name is "models" or VLAssetManager.UNIT or VLAssetManager.SOUNDSET or VLAssetManager.RES)
        .ToDictionary(b => b.name!, b => BundleFile.Read(SharedFiles.Read(Path.Combine(Folder, "ab", b.hash!))).Files));

    /// <summary>Opens only the bundles needed to create units, for tests that read their layouts from the
    /// sources.</summary>
    public static void OpenUnits(params BundledFile[] moreFieldAssets)
    {
        var bundles = new List<Bundle> { new("", BuiltIn.Value, (_, _) => null) };
        foreach (var (name, files) in UnitFiles.Value)
        {
            var all = name == VLAssetManager.RES ? files.Concat(moreFieldAssets) : files;
            bundles.Add(new(name, all, (type, asset) => bundles.Select(b => b.Load(type, asset)).FirstOrDefault(a => a != null)));
            if (name is VLAssetManager.UNIT or VLAssetManager.SOUNDSET or VLAssetManager.RES)
                VLAssetBundleManager.AssetBundles[name] = new(bundles[^1]);
        }
        ProgramContent.UseStreamFiles(Folder, Manifest.Value);
    }

    public static void Close()
    {
        Bundles.Reset();
        VLAssetBundleManager.AssetBundles.Clear();
        VLAssetBundleManager.ResourceAssetBundleInfos.Clear();
        VLAssetBundleManager.ResourceStreamFileInfo.Clear();
        Font.Default = null;
        Atlas.Default = null;
    }
}
