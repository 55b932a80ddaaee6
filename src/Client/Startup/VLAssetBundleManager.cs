using System.Text;

namespace Larkfield;

/// <summary>Manages the content that isn't installed with the program: the manifest that lists it, the download of
/// missing files, and the opened bundles. All files are in one folder, named by the hash of their content.</summary>
public static partial class VLAssetBundleManager
{
    static readonly bool isIntroFileStreaming = true;
    const bool isSupportASTCTextureFormat = false;   // Desktop graphics cards don't support ASTC textures.
    static string m_BaseDownloadingURL = "";
    static string? manifestPath;

    /// <summary>The commit hash that is part of the manifest's name. Empty until the build's version record has been
    /// read.</summary>
    public static string commitHash = "";

    public static readonly Dictionary<string, ResourceAssetBundleInfo> ResourceAssetBundleInfos = [];
    public static readonly Dictionary<string, ResourceStreamFileInfo> ResourceStreamFileInfo = [];
    public static ResourceStreamFileInfo IntroStreamFileInfo = new();

    /// <summary>The content server's URL, used if the server information file names none. Set at program
    /// start.</summary>
    public static string DefaultBaseURL { get; set; } = "http://127.0.0.1/content";

    public static string BaseDownloadingURL
    {
        get => m_BaseDownloadingURL;
        set => m_BaseDownloadingURL = value;
    }

    /// <summary>The folder for downloaded content. Don't store anything else there: files that the manifest doesn't
    /// list are deleted.</summary>
    public static string AssetBundleSavePath { get; set; } = Path.Combine(UserFolder.Of("Larkfield"), "content-cache");

    public static string AssetBundleStreamingPath => AssetBundleSavePath;

    public static void setAssetBundleServer() => BaseDownloadingURL = DefaultBaseURL;

    public static string getManifestFileName(string commitHash) => $"android-{commitHash}.txt";

    /// <summary>Reads the manifest from disk or downloads it, then runs `callback`. The callback also runs on failure,
    /// so check `IsInitialized` there.</summary>
    public static void Initialize(Component host, string? manifestUrl, Action callback)
    {
        codeDownload = 0;
        Log.Info($"isSupportASTCTextureFormat:{isSupportASTCTextureFormat} {manifestUrl}");
        Register(null);
        if (commitHash == "")
            commitHash = ProgramVersion.Load().model.commitHash;
        setAssetBundleServer();
        Guard.Run(() => Directory.CreateDirectory(AssetBundleSavePath));
        getResourcePackagesInfo(host, manifestUrl, info =>
        {
            Register(info);
            callback();
        });
    }

    static void Register(ResourcePackagesInfo? info)
    {
        IntroStreamFileInfo = info?.introFileInfo ?? new();
        ResourceAssetBundleInfos.Clear();
        ResourceStreamFileInfo.Clear();
        if (isIntroFileStreaming && info?.introFileInfo is { name: { } introName } intro)
            ResourceStreamFileInfo[introName] = intro;
        foreach (var bundle in info?.filesInfos ?? [])
            ResourceAssetBundleInfos[bundle.name!] = bundle;
        foreach (var file in info?.streamFileInfos ?? [])
            ResourceStreamFileInfo[file.name!] = file;
    }

    public static bool IsInitializedIntro() => IntroStreamFileInfo.size > 0;

    public static bool IsInitialized()
        => IsInitializedIntro() && ResourceAssetBundleInfos.Count > 0 && ResourceStreamFileInfo.Count > 0;

    // Downloads the manifest only if no file with its name is cached. Changed content always gets a new manifest name.
    static void getResourcePackagesInfo(Component host, string? manifestUrl, Action<ResourcePackagesInfo?> callback)
    {
        var defaultName = getManifestFileName(commitHash);
        if (string.IsNullOrEmpty(manifestUrl))
            manifestUrl = $"{BaseDownloadingURL}/manifest/{defaultName}";
        var name = manifestUrl[(manifestUrl.LastIndexOf('/') + 1)..];
        if (!IsPlainFileName(name))
        {
            Log.Error($"The manifest's address {manifestUrl} ends in no file name");
            callback(null);
            return;
        }
        if (name != defaultName)
            deleteFile(Path.Combine(AssetBundleSavePath, defaultName));
        var path = manifestPath = Path.Combine(AssetBundleSavePath, name);
        string? kept = null;
        if (File.Exists(path) && Guard.Run(() => kept = File.ReadAllText(path)))
        {
            generateResourcePackagesInfo(path, kept!, callback);
            return;
        }
        Log.Info("manifestUrl: " + manifestUrl);
        host.StartRoutine(VLUtil.RequestWWW2IE(manifestUrl, null, (text, error) =>
        {
            if (!string.IsNullOrEmpty(error))
            {
                Log.Warning($"There is no manifest: {error}");
                callback(null);
                return;
            }
            // Ignore write errors here. If the disk is full, the download that follows reports it.
            Guard.Run(() => AtomicFile.Write(path, Encoding.UTF8.GetBytes(text ?? "")));
            generateResourcePackagesInfo(path, text ?? "", callback);
        }));
    }

    /// <summary>Deletes the cached manifest after its files couldn't be downloaded or opened. Otherwise a faulty
    /// manifest would be used at every start, even after the server has been fixed.</summary>
    public static void DistrustManifest()
    {
        if (manifestPath != null)
            deleteFile(manifestPath);
    }

    // Whether a name from the server is a plain file name that can't point outside the folder.
    static bool IsPlainFileName(string name)
        => name.Length is > 0 and < 200 && name[0] != '.'
            && name.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '-' or '_');

    static void generateResourcePackagesInfo(string filePath, string json, Action<ResourcePackagesInfo?> callback)
    {
        Log.Info(json);
        ResourcePackagesInfo? info = null;
        try
        {
            info = VLJson.ToObject<ResourcePackagesInfo>(json);
            info.filesInfos = [.. (info.filesInfos ?? []).Where(f => f.name?.Contains("_astc") != true)];
            if (info.FindFault() is { } fault)
                throw new InvalidDataException(fault);
        }
        catch (Exception e)
        {
            Log.Exception(e);
            deleteFile(filePath);   // Delete the unreadable manifest, or each start would read it again.
            info = null;
        }
        if (!string.IsNullOrEmpty(info?.baseurl))
            BaseDownloadingURL = info.baseurl;
        callback(info);
    }

    /// <summary>Returns the files to download, in order. Compares only file sizes, because hashing all content would
    /// delay each start. Deletes a damaged script bundle, without which the game can't go on after the title.</summary>
    public static List<ResourceFileInfo> DownloadAssetBundleInfo()
    {
        var files = new List<ResourceFileInfo>();
        if (isIntroFileStreaming && IsInitializedIntro())
            // The intro picture comes first, because it is shown while the other files are downloaded.
            files.Add(IntroStreamFileInfo);
        files.AddRange(ResourceAssetBundleInfos.Values);
        files.AddRange(ResourceStreamFileInfo.Values.Where(f => f != IntroStreamFileInfo));
        files.RemoveAll(f => CheckDownloadedAssetBundle(f, f.isStreaming) && !DeleteIfDamaged(f));
        return files;
    }

    static string LocalPath(ResourceFileInfo file) => Path.Combine(file.builtFolder ?? AssetBundleSavePath, file.FileName);

    static string RemotePath(ResourceFileInfo file)
        => $"{BaseDownloadingURL}/ab/android/{ProgramVersion.Load().model.bundleVersion}/{file.FileName}";
}
