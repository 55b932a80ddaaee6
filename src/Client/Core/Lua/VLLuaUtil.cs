namespace Larkfield;

/// <summary>Creates script objects from the texts in the bundle "lua". Scripts can also call this class, for example to
/// destroy objects.</summary>
public static class VLLuaUtil
{
    // Classes whose static members every script can use.
    static readonly (string Name, Type Type)[] globals =
    [
        (nameof(SceneObject), typeof(SceneObject)), (nameof(DataMapper), typeof(DataMapper)),
        (nameof(PopupManager), typeof(PopupManager)),
        (nameof(VLLuaUtil), typeof(VLLuaUtil)), (nameof(TransformUtil), typeof(TransformUtil)),
        (nameof(MainDataManager), typeof(MainDataManager)),
        (nameof(MainDataProvider), typeof(MainDataProvider)), ("Vector3", typeof(System.Numerics.Vector3)),
        (nameof(L), typeof(L)),
        ("MotiveObject", typeof(EngineObject)), (nameof(VLTabManager), typeof(VLTabManager)),
        (nameof(MainSceneItem), typeof(MainSceneItem)),
        (nameof(KeyValueStore), typeof(KeyValueStore)), (nameof(VLLogUtil), typeof(VLLogUtil)), ("Debug", typeof(LuaDebug)),
        (nameof(LoadingController), typeof(LoadingController)), ("TimerUtil", typeof(TimerUtilForLua)),
        (nameof(DateTime), typeof(DateTime)),
        (nameof(SettingProvider), typeof(SettingProvider)), (nameof(CountChecker), typeof(CountChecker)),
    ];

    static readonly Dictionary<string, LuaChunk> s_cachedLua = new(StringComparer.Ordinal);

    /// <summary>Creates a script object. Its top-level code can only define functions, because it runs without access
    /// to the game.</summary>
    public static LuaScript GetLuaScript(string script_name, string pre_fix)
    {
        var script = new LuaScript(getLua(script_name));
        foreach (var (name, type) in globals)
            script[name] = type;
        return script;
    }

    // Returns the compiled script. Compiles it on first use and caches it, unless it has a syntax error.
    static LuaChunk getLua(string scriptName)
    {
        if (s_cachedLua.TryGetValue(scriptName, out var known))
            return known;
        var text = VLAssetBundleManager.GetAsset<TextAsset>(VLAssetManager.LUA, scriptName).OrNull()
            ?? throw new LuaException(scriptName, 0, "there is no such script");
        return s_cachedLua[scriptName] = new(scriptName, text.Text);
    }

    /// <summary>Removes the compiled script from the cache, so that the next script object uses the current text.
    /// Existing script objects don't change.</summary>
    public static void RemoveLuaScript(string script_name, string pre_fix) => removeScriptText(script_name);
    public static void removeScriptText(string name) => s_cachedLua.Remove(name);

    public static void OpenScreen(string scene_name) => MainSceneItem.OpenOnTop(scene_name);

    /// <summary>Calls the method on all components of the object that have it.</summary>
    public static void Send(SceneObject go, string method) => go.Send(method);

    public static void DestroyLuaObject(SceneObject go) => go.Destroy();
    public static void DestroyAllChild(SceneObject go) => go.DestroyChildren();

    /// <summary>Returns whether the parent still exists. Destroys the child if it doesn't.</summary>
    public static bool CheckLuaObjectLive(SceneObject? parent, SceneObject child) => IsLive(parent, child);
    public static bool CheckLuaTransformLive(Transform? parent, SceneObject child) => IsLive(parent, child);
    public static bool CheckLuaObjectLive2(SceneObject? parent) => parent.Alive();
    public static bool CheckLuaTransformLive2(Transform? parent) => parent.Alive();

    static bool IsLive(EngineObject? parent, SceneObject child)
    {
        if (parent.Alive())
            return true;
        Log.Error("Parent Already Destroyed, so Destroy LuaObject : " + child.Name);
        child.Destroy();
        return false;
    }
}

/// <summary>The global "Debug" of scripts, which writes to the log.</summary>
public class LuaDebug
{
    public static void Log(object o) => Engine.Log.Info($"{o}");
    public static void Log(string o) => Engine.Log.Info(o);
    public static void Log(int o) => Engine.Log.Info($"{o}");
    public static void Log(bool o) => Engine.Log.Info($"{o}");
    public static void LogError(object o) => Engine.Log.Error($"{o}");
    public static void LogError(string o) => Engine.Log.Error(o);
    public static void LogError(int o) => Engine.Log.Error($"{o}");
    public static void LogError(bool o) => Engine.Log.Error($"{o}");
}
