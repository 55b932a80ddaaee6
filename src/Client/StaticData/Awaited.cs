namespace Larkfield;

// What the static data calls of scripts and of the address builder, which are being built elsewhere.
// Each goes when the real one arrives.

public partial class MainDataManager
{
    /// Types that scripts may use, in the order they came.
    internal static readonly List<Type> ScriptTypes = [];

    public static void RegisterLUAType<T>() => RegisterLUAType(typeof(T));
    public static void RegisterLUAType(Type t) => ScriptTypes.Add(t);
}

public static partial class UrlManager
{
    public static string GetURLResourceSQLite(string fileName, bool isRelease)
    {
        var url = $"{VLAssetBundleManager.DefaultBaseURL}/resource/{fileName}";
        Log.Info("GetURLResourceSQLite: " + url);
        return url;
    }
}
