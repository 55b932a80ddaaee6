using System.Collections;

namespace Larkfield;

/// <summary>Loads a main scene together with additional scenes. Loads run at the end of the frame, in the order of the
/// calls.</summary>
public sealed class VLSceneManager : Component
{
    static VLSceneManager? instance;

    // Whether the game is returning to the title but the old session hasn't ended yet.
    static bool isReturning;

    /// <summary>Whether the session or the program is ending. Screens that close during this time must not report
    /// results or open other screens.</summary>
    public static bool IsLeaving => isReturning || World.IsQuitting;

    /// <summary>Never raised; kept for screens that subscribe to it.</summary>
    public static event EventManager.VoidDelegate? onSceneChanged { add { } remove { } }

    /// <summary>Raised at the end of the next load. All listeners are then removed.</summary>
    public static event EventManager.VoidDelegate? onSceneLoadDone;

    string b_mainScene = "";
    HashSet<string>? loaded_scene_hash;

    static VLSceneManager initInstance()
    {
        if (instance.Alive())
            return instance;
        var manager = new SceneObject("Manager");
        World.Keep(manager);
        return instance = manager.AddComponent<VLSceneManager>();
    }

    public static void addOnSceneLoadDone(EventManager.VoidDelegate d)
    {
        if (onSceneLoadDone == null)
            onSceneLoadDone += d;
    }

    /// <summary>Removes the scene manager when the game returns to the title. It is created again when
    /// needed.</summary>
    [ResetAt(Moment.Title)]
    public static void Clear()
    {
        if (instance.Alive())
            instance.Object.Destroy();
        instance = null;
        onSceneLoadDone = null;
        isReturning = false;
    }

    public static Routine LoadScenes(string mainScene, string[] scenes) => Run(m => m.Load(mainScene, scenes));

    /// <summary>Makes the next request for the main scene load it again, even if it is already loaded.</summary>
    public static void ForgetLevel()
    {
        if (instance.Alive())
            instance.b_mainScene = "";
    }

    /// <summary>Loads a main scene and additional scenes. Does nothing if the main scene is already loaded.</summary>
    public static Routine LoadScenesAsync(string mainScene, string[] scenes, Action? onMainSceneLoaded)
        => Run(m => m.LoadAsync(mainScene, scenes));

    /// <summary>Loads a main scene and additional scenes. Scenes that are already loaded are kept; those no longer
    /// needed are unloaded.</summary>
    public static Routine LoadScenesAsync2(string mainScene, string[] scenes, Action? onMainSceneLoaded)
        => Run(m => m.LoadAsync2(mainScene, scenes));

    static Routine Run(Func<VLSceneManager, IEnumerator> steps)
    {
        var host = initInstance();
        return host.StartRoutine(steps(host));
    }

    IEnumerator Load(string mainScene, string[] scenes)
    {
        Log.Error("MainScene " + mainScene);
        VLAssetBundleManager.LoadScene(mainScene, LoadSceneMode.Single);
        foreach (var scene in scenes)
        {
            Log.Info("LoadScene " + scene);
            VLAssetBundleManager.LoadScene(scene, LoadSceneMode.Additive);
        }
        yield break;
    }

    IEnumerator LoadAsync(string mainScene, string[] scenes)
    {
        if (b_mainScene == mainScene)
            yield break;
        b_mainScene = mainScene;
        List<SceneChange?> loads = [VLAssetBundleManager.LoadSceneAsync(mainScene)];
        loads.AddRange(scenes.Select(s => VLAssetBundleManager.LoadSceneAsync(s, LoadSceneMode.Additive)));
        foreach (var load in loads)
            yield return load;   // Wait until the scene is loaded. `load` is null if it can't be.
    }

    IEnumerator LoadAsync2(string mainScene, string[] scenes)
    {
        loaded_scene_hash ??= [];
        List<string> keep = [], missing = [];
        foreach (var scene in scenes.Prepend(mainScene))
            (loaded_scene_hash.Remove(scene) ? keep : missing).Add(scene);
        var loads = new List<SceneChange?>();
        if (loaded_scene_hash.Count == 0)
        {
            Log.Error("MainScene2 " + mainScene);
            loaded_scene_hash.Add(mainScene);
            loads.Add(VLAssetBundleManager.LoadSceneAsync(mainScene));
            loads.AddRange(scenes.Select(AddScene));
        }
        else
        {
            foreach (var scene in loaded_scene_hash.ToArray())
            {
                Log.Info("UnloadScene : " + scene);
                Log.Info("!" + scene);
                yield return Scenes.Unload(scene);
            }
            MainDataManager.ClearMemory();
            loaded_scene_hash = [];
            loads.AddRange(missing.Select(AddScene));
            loaded_scene_hash.UnionWith(keep);
        }
        foreach (var scene in loaded_scene_hash)
            Log.Info("Hash : " + scene);
        foreach (var load in loads)
            yield return load;
        Log.Info($"{Scenes.Find(mainScene)?.Index}");
        Scenes.SetActive(mainScene);
    }

    SceneChange? AddScene(string scene)
    {
        loaded_scene_hash!.Add(scene);
        Log.Info("LoadSceneAsync 2" + scene);
        return VLAssetBundleManager.LoadSceneAsync(scene, LoadSceneMode.Additive);
    }

    public static void LoadScene(string sceneName, LoadSceneMode mode)
    {
        Log.Error("##LoadScene " + sceneName);
        VLAssetBundleManager.LoadScene(sceneName, mode);
        initInstance().loaded_scene_hash?.Add(sceneName);
    }

    public static void LoadSceneOnDoneEvent(string sceneName, LoadSceneMode mode)
    {
        Run(m => m.LoadOnDoneEvent(sceneName, mode));
        instance!.loaded_scene_hash?.Add(sceneName);
    }

    IEnumerator LoadOnDoneEvent(string sceneName, LoadSceneMode mode)
    {
        yield return VLAssetBundleManager.LoadSceneAsync(sceneName, mode);
        var listeners = onSceneLoadDone;
        onSceneLoadDone = null;
        Guard.Tell(listeners, listener => listener());
    }

    /// <summary>Loads a scene in addition to the others and makes it the active one. This is a coroutine: run it with
    /// `StartRoutine`.</summary>
    public static IEnumerator LoadAsyncAndActive(string sceneName)
    {
        yield return VLAssetBundleManager.LoadSceneAsync(sceneName, LoadSceneMode.Additive);
        Scenes.SetActive(sceneName);
    }

    /// <summary>Returns to the title scene. That is installed with the program, so nothing needs to be
    /// downloaded.</summary>
    public static void LoadPatchScene()
    {
        Log.Error("LoadPatchScene");
        isReturning = true;
        Scenes.Load("Patch");
    }
}
