namespace Larkfield;

/// <summary>The root component of the static data, with a provider for each table. It is destroyed on the return to the
/// title, and the next login creates a new one.</summary>
public partial class MainDataProvider : Component
{
    public static MainDataProvider? instance;

    /// <summary>The path of the SQLite file that contains the game's static tables.</summary>
    [HiddenFromScripts]
    public static string SQLiteDBFullPath = "";

    static bool firstTime = true;

    /// <summary>`init` hides this object before it loads the game data. If null, it hides the object named
    /// "Basic".</summary>
    public SceneObject? OtherLayer;

    // Registers the types when this class is first used. A field initialiser might run earlier.
    static MainDataProvider() => RkTypes.InitTypes();

    protected override void OnEnabled() => instance = this;

    /// <summary>Downloads the database that the server names, and loads all tables in the background. Then runs `cb` on
    /// a worker thread. After a failure, the player gets a message and `cb` doesn't run.</summary>
    public static void init(Action cb, bool isRelease)
    {
        var root = instance!;
        if (!root.OtherLayer.Alive())
            root.OtherLayer = World.Find("Basic");
        if (root.OtherLayer.Alive())
            root.OtherLayer.SetActive(false);
        loadHashInfo2(cb, isRelease);
    }

    public static void loadHashInfo2(Action cb, bool isRelease) => StaticDataLoad.Begin(cb, isRelease);

    /// <summary>Discards the data tables on the return to the title. If they are still being loaded, the load's
    /// callback doesn't run.</summary>
    [ResetAt(Moment.Title)]
    public static void Clear()
    {
        StaticDataLoad.Abandon();
        firstTime = true;
        instance = null;
    }

    /// <summary>Creates the providers of the static data. Their tables are loaded later.</summary>
    public static List<DataProvider> initProviderList()
    {
        try
        {
            if (firstTime)
                RegisterScriptTypes();
            return instance!.CreateProviders();
        }
        finally
        {
            firstTime = false;
        }
    }

    public static T setResourceLoading2<T>(T provider) where T : DataProvider
    {
        if (firstTime)
            MainDataManager.RegisterLUAType<T>();
        return provider;
    }

    public static T setResourceLoading2ThreadPriority<T>(T provider, int priority) where T : DataProvider
    {
        provider.priority = priority;
        return setResourceLoading2(provider);
    }

    static void RegisterScriptTypes()
    {
        RkTypes.maps["ItemType"] = typeof(rk.ItemType);
        Register("Transform", "SceneObject", "KeyValueStore", "System.Numerics.Vector3", "EngineObject",
            "DataMapper", "DefaultQuestController", "VLTabManager", "DataManager", "DataManagerLinker", "ObjectLinkerManager");
        foreach (var record in RkTypes.maps.Values)
            MainDataManager.RegisterLUAType(record);
        Register("PopupManager", "VLLuaUtil", "VLLogUtil", "TransformUtil", "L", "Label", "ProgressBar", "Slider", "UIGrid",
            "Table", "Sprite",
            "LuaDebug", "MainSceneItem", "VLDotChecker", "CountChecker", "TimerController", "HeroSkillController",
            "LoadingController",
            "MainDataProvider", "TimerUtilForLua", "System.DateTime", "SettingProvider");
    }

    // Registers types for scripts by name, because some of them may be missing in this build.
    static void Register(params string[] names)
    {
        var found = names.ToLookup(name => Find(name) != null);
        foreach (var name in found[true])
            MainDataManager.RegisterLUAType(Find(name)!);
        if (found[false].Any())
            Log.Warning("Scripts can't use " + string.Join(", ", found[false]));
    }

    static Type? Find(string name) => typeof(MainDataProvider).Assembly.GetType("Larkfield." + name)
        ?? typeof(SceneObject).Assembly.GetType("Larkfield.Engine." + name)
        ?? typeof(System.Numerics.Vector3).Assembly.GetType(name);

    /// <summary>Sorts data providers in the order in which they are loaded: by descending priority.</summary>
    public sealed class ProvSort : IComparer<DataProvider>
    {
        public int Compare(DataProvider? x, DataProvider? y) => y!.priority.CompareTo(x!.priority);
    }

    internal static readonly ProvSort s_sortPRov = new();
}
