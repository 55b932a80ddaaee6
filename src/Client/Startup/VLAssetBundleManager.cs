using System.Collections;
using System.Text;

namespace Larkfield;

/// <summary>The content that doesn't ship with the program: which files there are (the manifest), which of them are
/// missing here, their download, and the opened bundles. Everything lies in one folder, each file under the hash of its
/// content.</summary>
public static partial class VLAssetBundleManager
{
    static readonly bool isIntroFileStreaming = true;
    const bool isSupportASTCTextureFormat = false;   // desktop cards read other formats
    static string m_BaseDownloadingURL = "";
    static string? manifestPath;

    /// <summary>The commit that names the manifest; empty until the build's version record was read.</summary>
    public static string commitHash = "";

    public static readonly Dictionary<string, ResourceAssetBundleInfo> ResourceAssetBundleInfos = [];
    public static readonly Dictionary<string, ResourceStreamFileInfo> ResourceStreamFileInfo = [];
    public static ResourceStreamFileInfo IntroStreamFileInfo = new();

    /// <summary>The address of the content if the server-information file names none; set when the program
    /// starts.</summary>
    public static string DefaultBaseURL { get; set; } = "http://127.0.0.1/content";

    public static string BaseDownloadingURL
    {
        get => m_BaseDownloadingURL;
        set => m_BaseDownloadingURL = value;
    }

    /// <summary>The folder for downloaded content. It must hold nothing else: what the manifest doesn't name is deleted
    /// from it.</summary>
    public static string AssetBundleSavePath { get; set; } = Path.Combine(UserFolder.Of("Larkfield"), "content-cache");

    public static string AssetBundleStreamingPath => AssetBundleSavePath;

    public static void setAssetBundleServer() => BaseDownloadingURL = DefaultBaseURL;

    public static string getManifestFileName(string commitHash) => $"android-{commitHash}.txt";

    /// <summary>Reads the manifest from the disk or the server, and then calls back, also when there is none: ask
    /// IsInitialized.</summary>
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

    // Fetches the manifest once for each name: changed content comes under a new one.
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
            // a full disk is reported by the download that follows
            Guard.Run(() => AtomicFile.Write(path, Encoding.UTF8.GetBytes(text ?? "")));
            generateResourcePackagesInfo(path, text ?? "", callback);
        }));
    }

    /// <summary>Deletes the cached manifest when its files can't be fetched or opened. If the fault is the manifest's
    /// own, the copy would bring it back at every start, also after the server has mended it.</summary>
    public static void DistrustManifest()
    {
        if (manifestPath != null)
            deleteFile(manifestPath);
    }

    // Whether a name from the server is just a file name, and doesn't lead out of the folder.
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
            deleteFile(filePath);   // or it would be read again at each start
            info = null;
        }
        if (!string.IsNullOrEmpty(info?.baseurl))
            BaseDownloadingURL = info.baseurl;
        callback(info);
    }

    /// <summary>The files to fetch, in this order. Only sizes are compared: reading all content would hold up each
    /// start.</summary>
    public static List<ResourceFileInfo> DownloadAssetBundleInfo()
    {
        var files = new List<ResourceFileInfo>();
        if (isIntroFileStreaming && IsInitializedIntro())
            files.Add(IntroStreamFileInfo);   // first: it is shown while the others come
        files.AddRange(ResourceAssetBundleInfos.Values);
        files.AddRange(ResourceStreamFileInfo.Values.Where(f => f != IntroStreamFileInfo));
        files.RemoveAll(f => CheckDownloadedAssetBundle(f, f.isStreaming));
        return files;
    }

    static string LocalPath(ResourceFileInfo file) => Path.Combine(file.builtFolder ?? AssetBundleSavePath, file.FileName);

    static string RemotePath(ResourceFileInfo file)
        => $"{BaseDownloadingURL}/ab/android/{ProgramVersion.Load().model.bundleVersion}/{file.FileName}";
}
