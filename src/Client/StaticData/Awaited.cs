namespace Larkfield;

// What the static data calls of the address builder, which is being built elsewhere. It goes when the real one arrives.

public static partial class UrlManager
{
    public static string GetURLResourceSQLite(string fileName, bool isRelease)
    {
        var url = $"{VLAssetBundleManager.DefaultBaseURL}/resource/{fileName}";
        Log.Info("GetURLResourceSQLite: " + url);
        return url;
    }
}
