namespace Larkfield;

public enum LoadSceneMode { Single, Additive }

// Loads assets from bundles. Opened bundles stay open until the program ends, even if a new manifest replaces their
// files.
public static partial class VLAssetBundleManager
{
    public const string PrefixSceneAssetBundleName = "scenes";

    public sealed record AssetBundleInfo(Bundle assetBundle);

    public static readonly Dictionary<string, AssetBundleInfo> AssetBundles = [];
    static readonly HashSet<string> opening = [];

    /// <summary>Opens a bundle after its dependencies. Returns false if any of them is missing or can't be
    /// opened.</summary>
    public static bool LoadAssetBundle(string assetBundleName, bool isDependency)
    {
        if (AssetBundles.ContainsKey(assetBundleName))
            return true;
        if (!ResourceAssetBundleInfos.TryGetValue(assetBundleName, out var info) || !opening.Add(assetBundleName))
            return false;
        try
        {
            foreach (var dependency in info.dependenciesInfos ?? [])
                if (!LoadAssetBundle(dependency.name ?? "", true))
                    return false;
            return File.Exists(LocalPath(info)) && !DeleteIfDamaged(info) && Open(assetBundleName, LocalPath(info));
        }
        finally
        {
            opening.Remove(assetBundleName);
        }
    }

    // Deletes a downloaded script bundle whose hash is wrong, so that it is downloaded again, and returns whether it was.
    // The bundle contains code, so its size alone doesn't tell enough. Other files are never deleted.
    static bool DeleteIfDamaged(ResourceFileInfo info)
    {
        if (info.name != VLAssetManager.LUA || CheckFile(LocalPath(info), info.hash!, true))
            return false;
        deleteFile(LocalPath(info));
        return true;
    }

    static bool Open(string name, string path)
    {
        try
        {
            AssetBundles.Add(name, new(Bundles.Open(name, path)));
            return true;
        }
        catch (BundleException e)
        {
            Log.Exception(e);
            // The file is damaged but has the right size, so it would never be downloaded again. Delete it.
            deleteFile(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Exception(e);
        }
        return false;
    }

    static Bundle? OpenBundle(string name) => LoadAssetBundle(name, false) ? AssetBundles[name].assetBundle : null;

    public static T? GetAsset<T>(string assetBundleName, string assetName) where T : class
    {
        if (OpenBundle(assetBundleName) is not { } bundle)
            return null;
        var asset = bundle.Load<T>(assetName);
        if (!asset.Alive())
            LogMissing(bundle, assetName);
        return asset;
    }

    /// <summary>Whether a bundle contains a layout. Doesn't log an error if it is missing, so use this for optional
    /// layouts.</summary>
    internal static bool HasLayout(string assetBundleName, string name)
        => OpenBundle(assetBundleName)?.Load<SceneObject>(name).Alive() == true;

    public static AsyncAssetRequest<T> GetAssetAsync<T>(string assetBundleName, string assetName) where T : class
    {
        if (OpenBundle(assetBundleName) is not { } bundle)
            return new(null);
        var load = bundle.LoadLater(typeof(T), assetName);
        if (load == null)
            LogMissing(bundle, assetName);
        return new(load);
    }

    static void LogMissing(Bundle bundle, string asset)
    {
        if (bundle.NoteMissing(asset))
            Log.Error($"There is no asset with name \"{asset}\" in {bundle.Name}");
    }

    /// <summary>Returns the names of all assets, without folder and extension, in stored order. Null if the bundle
    /// can't be opened.</summary>
    public static string[]? GetAllAssetNames(string assetBundleName)
        => OpenBundle(assetBundleName) is { } bundle ? [.. bundle.Paths.Select(p => Path.GetFileNameWithoutExtension(p))] : null;

    /// <summary>Does nothing: bundles stay open, because objects in the scene use their contents.</summary>
    public static void UnloadAssetBundle(string assetBundleName, bool allObjects) { }
    public static void UnloadAllAssetBundles() { }

    /// <summary>The path of a content file that isn't part of a bundle, such as "unitcfg.db".</summary>
    public static string GetAssetBundleStreamingPath(string fileNameExt) => LocalPath(ResourceStreamFileInfo[fileNameExt]);

    static bool loadSceneAssetBundle(string sceneName)
    {
        var name = sceneName.ToLowerInvariant();
        var bundle = $"{PrefixSceneAssetBundleName}_{name}";
        if (!ResourceAssetBundleInfos.ContainsKey(bundle))
            bundle = name.StartsWith("ui_", StringComparison.Ordinal) ? "scenes_ui" : PrefixSceneAssetBundleName;
        if (LoadAssetBundle(bundle, false))
            return true;
        Log.Error("err!! load scene assetbundle.");
        return false;
    }

    public static void LoadScene(string sceneName) => LoadScene(sceneName, LoadSceneMode.Single);

    public static void LoadScene(string sceneName, LoadSceneMode mode)
    {
        if (MainDataManager.instance.Alive())
            MainDataManager.instance.IsLoadedUIDefault = true;
        LoadSceneAsync(sceneName, mode);
    }

    public static SceneChange? LoadSceneAsync(string sceneName) => LoadSceneAsync(sceneName, LoadSceneMode.Single);

    /// <summary>Loads a scene from its bundle. Returns null if the bundle can't be opened.</summary>
    public static SceneChange? LoadSceneAsync(string sceneName, LoadSceneMode mode)
    {
        if (!loadSceneAssetBundle(sceneName))
            return null;
        return mode == LoadSceneMode.Single ? Scenes.Load(sceneName) : Scenes.LoadAdditive(sceneName);
    }

    public static List<int> LoadedScenes() => [.. World.LoadedScenes.Select(s => s.Index)];
}

/// <summary>An asset that is being loaded in the background. If there is nothing to load, it is done immediately and
/// `asset` is null.</summary>
public sealed class AsyncAssetRequest<T>(AssetLoad? req) where T : class
{
    public bool isDone => req == null || req.IsOver;
    public T? asset => req?.Asset as T;
}
