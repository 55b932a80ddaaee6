using System.Collections;

namespace Larkfield;

/// <summary>The screen that covers the game while a field or scene is loading. When loading is done, it raises events,
/// but stays visible until the server or the next screen closes it.</summary>
public class LoadingController : Component
{
    /// <summary>The two versions of the loading screen: one with a picture of the stage, and a plain one.</summary>
    public SceneObject? LoadingLayer, SceneChangeLayer;

    [State] public static LoadingController? s_instance;

    /// <summary>`onLoadingDone` is raised at the end of the current load and then cleared. `onLoadingDoneNoReset` is
    /// raised at the end of every load. `onLoadingClose` is raised when the screen is hidden, and then
    /// cleared.</summary>
    public event EventManager.VoidDelegate? onLoadingDone, onLoadingDoneNoReset, onLoadingClose;

    /// <summary>Whether the game is loading. This screen may be hidden meanwhile.</summary>
    [State] public bool currentState;

    /// <summary>Whether the loading screen stays open until the server tells the client to close it.</summary>
    [State] public bool closeByServer;

    // True until this screen is hidden for the first time. The start-up scenes are unloaded then.
    bool isInit = true;

    /// <summary>The name of the screen to open when loading is done. This loading screen stays visible until
    /// then.</summary>
    public static string? afterScene;
    static bool last_no_sprite_loading;

    // After a return to the title, the requested screen must not open.
    [ResetAt(Moment.Title)]
    static void Forget() => afterScene = null;

    protected override void OnCreated()
    {
        s_instance = this;
        Object.SetActive(false);
    }

    static LoadingController? Live => s_instance.OrNull();

    /// <summary>Tells the loading screen that something starts to load (`v` is true) or has finished.</summary>
    public static void SetLoading(bool v, bool showScreen = true, bool no_sprite_loading = false)
    {
        last_no_sprite_loading = no_sprite_loading;
        // If a quest is about to play its start scene, this screen stays visible as the scene's background.
        var keepsAsBackground = !v && MainDataManager.getQuestDataManager()?.checkHaveStartSceneQuest() == true;
        s_instance.OrNull()?.Change(v, showScreen, no_sprite_loading, keepsAsBackground);
    }

    public static void SetLoadingNowBG(bool v) => SetLoading(v, true, last_no_sprite_loading);

    void Change(bool v, bool showScreen, bool noPicture, bool keepsAsBackground)
    {
        currentState = v;
        LoadingLayer.OrNull()?.SetActive(!noPicture);
        SceneChangeLayer.OrNull()?.SetActive(v && noPicture);
        if (!v)
            End(keepsAsBackground);
        else if (showScreen)
            LoadingOn(true);
    }

    void End(bool keepsAsBackground)
    {
        var waiting = onLoadingDone;
        onLoadingDone = null;
        waiting.Raise();
        onLoadingDoneNoReset.Raise();
        if (OpenAfterScene() || closeByServer)
            return;
        setOff(keepsAsBackground);
    }

    // Opens the screen `afterScene`, which then closes this one. Returns false if there is nothing to open.
    static bool OpenAfterScene()
    {
        var scene = afterScene;
        afterScene = null;
        if (string.IsNullOrEmpty(scene) || MainSceneItem.peek_scene() == scene)
            return false;
        MainSceneItem.LoadScenes(scene, true, null, true);
        return true;
    }

    void setOff(bool keepsAsBackground)
    {
        if (!keepsAsBackground)
            LoadingOn(false);
        var waiting = onLoadingClose;
        onLoadingClose = null;
        waiting.Raise();
    }

    /// <summary>Shows or hides the loading screen during a change of screens, without raising the events for finished
    /// loading.</summary>
    public static void SetLoadingOnlyUI(bool v, bool isShowScreenFade = true)
    {
        if (Live is not { } live)
            return;
        if (v)
        {
            LoadingLayerOn(isShowScreenFade);
            LoadingOn(true);
        }
        else if (!live.currentState)
        {
            live.setOff(keepsAsBackground: false);
        }
    }

    public static void SetLoadingOnlyUIForLua(bool v, bool fade) => SetLoadingOnlyUI(v, fade);

    /// <summary>Hides the loading screen when a quest's scene is ready to be seen.</summary>
    public static void OnBG() => LoadingOn(false);

    public static void LoadingOn(bool on)
    {
        if (Live is not { } live)
            return;
        if (live.isInit)
            live.FollowStartUp(on);
        live.Object.SetActive(on);
    }

    public static void LoadingLayerOn(bool on) => s_instance.OrNull()?.LoadingLayer.OrNull()?.SetActive(on);

    void FollowStartUp(bool on)
    {
        if (on)
        {
            World.FindComponent<MediaPlayerVolume>().OrNull()?.SetVolume(0);   // Mute the start-up film.
            return;
        }
        isInit = false;
        LoadingIndicatorController.s_instance.OrNull()?.HiddenIfNotCheckNetworkText();
        MainDataManager.instance.OrNull()?.StartRoutine(UnloadStartUp());
    }

    // Unloads the scenes of the start-up. "Patch" goes first, because unloading it may still need objects in "Server".
    static IEnumerator UnloadStartUp()
    {
        foreach (var scene in (string[])["Patch", "Server"])
            if (Scenes.Find(scene) != null)
                yield return Scenes.Unload(scene);
    }

    /// <summary>Runs the action when loading is done, or at once if nothing is loading.</summary>
    public static void AddLoadingDoneEvent(Action ev)
    {
        if (Live is { currentState: true } live)
            live.onLoadingDone += new EventManager.VoidDelegate(ev.Invoke);
        else
            ev();
    }

    public static void AddLoadingDoneEventForCutScene(Action ev) => AddLoadingDoneEvent(ev);

    public void AddNoResetEvent(Action ev) => onLoadingDoneNoReset += Unwrapped(ev);
    public void RemoveNoResetEvent(Action ev) => onLoadingDoneNoReset -= Unwrapped(ev);

    // Converts the action to a listener that calls its method directly. Two such listeners are equal, so `-=` finds the
    // one that `+=` has added.
    static EventManager.VoidDelegate Unwrapped(Action ev) => ev.Method.CreateDelegate<EventManager.VoidDelegate>(ev.Target);

    public static bool isLoadingStatus() => Live is { currentState: true };
    public static bool GetActiveLoadingController() => Live is { } live && live.Object.ActiveSelf;

    public static void SetCloseByServer(bool flag)
    {
        if (Live is { } live)
            live.closeByServer = flag;
    }

    public static void SetAfterLoadingScene(string? scene) => afterScene = scene;
}

/// <summary>Ends the load when the scene that contains this component has started.</summary>
[UnusedHere]
public class LoadingSceneEndController : Component
{
    protected override void OnStarted() => LoadingController.SetLoading(false, true, false);
}
