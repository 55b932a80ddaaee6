namespace Larkfield;

/// <summary>The root of the static data: the component of the server scene that holds a provider for each table.
/// It dies with the return to the title, and the next login brings another.</summary>
public partial class MainDataProvider : Component
{
    public static MainDataProvider? instance;

    /// <summary>The database in use; the providers open it when they need it.</summary>
    [HiddenFromScripts]
    public static string SQLiteDBFullPath = "";

    static bool firstTime = true;

    /// <summary>Hidden while and after the data is loaded.</summary>
    public SceneObject? OtherLayer;

    // explicit, so that the types are registered right before the first provider is made, not earlier
    static MainDataProvider() => RkTypes.InitTypes();

    protected override void OnEnabled() => instance = this;

    /// <summary>Brings the database that the server names and loads all tables. `cb` runs then, on a worker thread;
    /// after a failure it doesn't, and the player has been told. Screens go on being drawn meanwhile.</summary>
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

    /// <summary>Called at the return to the title. A running load ends without its callback.</summary>
    [ResetAt(Moment.Title)]
    public static void Clear()
    {
        StaticDataLoad.Abandon();
        firstTime = true;
        instance = null;
    }

    /// <summary>Makes the providers of a load, none of them loaded yet.</summary>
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

    // Registers types by name, for some belong to parts of the game that may be missing.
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

    /// <summary>Sorts providers by priority, the highest first.</summary>
    public sealed class ProvSort : IComparer<DataProvider>
    {
        public int Compare(DataProvider? x, DataProvider? y) => y!.priority.CompareTo(x!.priority);
    }

    internal static readonly ProvSort s_sortPRov = new();
}
