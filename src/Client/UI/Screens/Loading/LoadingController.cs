using System.Collections;

namespace Larkfield;

/// <summary>The screen that covers the game while a field or a scene is loaded. It raises events when the load is done,
/// and stays until the server or the next screen ends it. Without one in the scene nothing is covered, and nothing
/// waits.</summary>
public class LoadingController : Component
{
    /// <summary>Two kinds of cover: with the picture of the stage, and a plain one where there is none.</summary>
    public SceneObject? LoadingLayer, SceneChangeLayer;

    [State] public static LoadingController? s_instance;

    /// <summary>Raised once at the end of the load; at the end of each load; once when the screen is hidden.</summary>
    public event EventManager.VoidDelegate? onLoadingDone, onLoadingDoneNoReset, onLoadingClose;

    /// <summary>Whether a load is in progress, with or without this screen.</summary>
    [State] public bool currentState;

    /// <summary>Whether the screen stays until the server's message, and not only until the end of the load.</summary>
    [State] public bool closeByServer;

    // True until this screen is hidden for the first time, which unloads the scenes of the start-up.
    bool isInit = true;

    /// <summary>The screen to open at the end of the load, before this one is hidden.</summary>
    public static string? afterScene;
    static bool last_no_sprite_loading;

    // Drops the requested screen at the return to the title, which ends the load: no screen must open after it.
    [ResetAt(Moment.Title)]
    static void Forget() => afterScene = null;

    protected override void OnCreated()
    {
        s_instance = this;
        Object.SetActive(false);
    }

    static LoadingController? Live => s_instance.OrNull();

    /// <summary>Begins or ends a load.</summary>
    public static void SetLoading(bool v, bool showScreen = true, bool no_sprite_loading = false)
    {
        last_no_sprite_loading = no_sprite_loading;
        // a quest's first scene plays before this screen: it stays as the background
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

    // Opens the requested screen, if any, which then ends this one. Returns whether there was one.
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

    /// <summary>Covers a change of screens, without counting as a load.</summary>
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

    /// <summary>Hides the loading screen that stayed as the background of a quest's scene.</summary>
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
            World.FindComponent<MediaPlayerVolume>().OrNull()?.SetVolume(0);   // the start-up's film
            return;
        }
        isInit = false;
        LoadingIndicatorController.s_instance.OrNull()?.HiddenIfNotCheckNetworkText();
        MainDataManager.instance.OrNull()?.StartRoutine(UnloadStartUp());
    }

    // Unloads one scene after the other: hooks of the first may still need the second.
    static IEnumerator UnloadStartUp()
    {
        foreach (var scene in (string[])["Patch", "Server"])
            if (Scenes.Find(scene) != null)
                yield return Scenes.Unload(scene);
    }

    /// <summary>Runs the action when the load is done; at once when there is none.</summary>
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

    // Makes a listener of an action. Callers pass a method group, which is a new action each time, so the listener is
    // made around the method itself: else it would never equal one that was added before.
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

/// <summary>Ends the load when the scene it stands in is ready.</summary>
public class LoadingSceneEndController : Component
{
    protected override void OnStarted() => LoadingController.SetLoading(false, true, false);
}
