using System.Numerics;

namespace Larkfield;

/// <summary>Loads templates and creates copies of them in the scene. A template is identified by a folder and a name.
/// Most folder names now refer to the same bundle, "prefabs".</summary>
public static class VLAssetManager
{
    public const string RES = "res", SOUNDSET = "soundset", UNIT = "unit", PREFAB = "prefab", MENU = "menu",
        POPUP = "prefabs/popup", SLOT = "prefabs/slot", QUEST_SCENE = "prefabs/scene", TUTORIAL = "prefabs/tutorial",
        PREF_UNIT = "prefabs/unit", LUA = "lua", PREF_EFFECT = "prefabs/effect", PREF_CUTSCENE = "prefab_cutscene",
        MINIMAP = "prefabs/minimap", AUDIO = "audio";

    const string TEMPLATES = "prefabs";
    static readonly HashSet<string> folders = [POPUP, SLOT, QUEST_SCENE, TUTORIAL, PREF_UNIT, PREF_EFFECT, MINIMAP];

    /// <summary>Clears the template that was loaded last, so that the next test can use another one with the same
    /// name.</summary>
    [ResetAt(Moment.Exit)]
    internal static void Forget() => cachedPrefab = null;

    readonly record struct ResourcePtr(string bundleName, string name);

    // Caches the last template used, because lists create many copies of the same one in a row.
    static object? cachedPrefab;
    static ResourcePtr cur;

    public static T? Load<T>(string bundleName, string name) where T : class
        => VLAssetBundleManager.GetAsset<T>(bundleName == PREFAB || folders.Contains(bundleName) ? TEMPLATES : bundleName, name);

    /// <summary>Loads an asset in the background. Accepts the same bundle names as `Load`, except "prefab".</summary>
    public static AsyncAssetRequest<T> LoadAsync<T>(string bundleName, string name) where T : class
        => VLAssetBundleManager.GetAssetAsync<T>(folders.Contains(bundleName) ? TEMPLATES : bundleName, name);

    internal static bool HasSlot(string name) => VLAssetBundleManager.HasLayout(TEMPLATES, name);

    static T? Template<T>(string bundleName, string name) where T : class
    {
        var ptr = new ResourcePtr(bundleName, name);
        if (cur == ptr && cachedPrefab is T cached && cached.Alive())
            return cached;
        var loaded = Load<T>(bundleName, name);
        if (loaded.Alive())
            (cachedPrefab, cur) = (loaded, ptr);
        return loaded;
    }

    public static void PreInstantiate<T>(string bundleName, string name, bool startState) where T : class
        => Template<T>(bundleName, name);

    public static T? Instantiate<T>(string bundleName, string name, bool startState) where T : EngineObject
        => Make<T>(bundleName, name, startState, o => o.Instantiate(active: StartState<T>(startState)));

    public static T? Instantiate2<T>(string bundleName, string name, bool startState) where T : EngineObject
        => Instantiate<T>(bundleName, name, startState);

    public static SceneObject? Instantiate(string bundleName, string name, bool startState)
        => Instantiate<SceneObject>(bundleName, name, startState);

    /// <summary>Creates an object from the template `name`, as a child of `parent`. It has the template's local
    /// position.</summary>
    public static T? InstantiateXToParent<T>(string bundleName, string name, Transform parent, bool startState)
        where T : EngineObject
        => Make<T>(bundleName, name, startState, o => o.Instantiate(parent.Object, StartState<T>(startState)));

    public static T? InstantiateToParentZeroPos<T>(string bundleName, string name, Transform parent, bool startState)
        where T : EngineObject
        => Make<T>(bundleName, name, startState,
            o => o.InstantiateAt(parent.Position, parent.Object, active: StartState<T>(startState)));

    public static T? InstantiateLLToParentLocalPos<T>(string bundleName, string name, Transform parent,
        Vector3 localPosition, bool startState) where T : EngineObject
        => Make<T>(bundleName, name, startState,
            o => o.InstantiateAt(Vector3.Transform(localPosition, parent.LocalToWorld), parent.Object,
                active: StartState<T>(startState)));

    // Returns whether a new copy is active, or null to keep the template's state. `startState` only applies if the
    // template is a `SceneObject`, not a component.
    static bool? StartState<T>(bool startState) => typeof(T) == typeof(SceneObject) ? startState : null;

    static T? Make<T>(string bundleName, string name, bool startState, Func<SceneObject, SceneObject> copy) where T : EngineObject
    {
        var template = Template<T>(bundleName, name);
        if (!template.Alive())
            return null;
        if (template is SceneObject o)
            return copy(o) as T;
        return template is Component component ? copy(component.Object).GetComponent(component.GetType()) as T : null;
    }
}
