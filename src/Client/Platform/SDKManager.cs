using System.Collections;

namespace Larkfield;

/// <summary>Base of the external services that `SDKManager` creates and initializes.</summary>
public abstract class SDKComponent : Component
{
    public virtual void Init() { }
}

/// <summary>Holds the game's external services on one object, which survives scene changes. A second `SDKManager`
/// destroys itself. `instance` and each service may be null, so callers must check.</summary>
public class SDKManager : Component
{
    [State] public static SDKManager? instance;

    /// <summary>App events to send to the social network. One event is sent each second.</summary>
    public static readonly Queue<Action> FacebookLogQueue = [];

    // The player id that developers set to replace the publisher's, and the id for which the list of worlds was loaded.
    static string? vl_pid, preLoginPID;

    public VLAndroidKeyboard? vlKeyboardMgr;
    [State] public VLNativeManager? vlNativeMgr;
    [State] public TuneManager? tuneMgr;
    [State] public KochavaManager? kochavaMgr;
    [State] public HalvernIAP? halvernIapMgr;
    [State] public HalvernCrash? halvernCrashMgr;
    [State] public Halvern? halvernMgr;
    [State] public NaverCafe? naverCafeMgr;
    [State] public OptionController? optionController;
    [State] public bool isKeyboardOpen;

    protected override void OnCreated()
    {
        if (instance.Alive())
        {
            Object.Destroy();
            return;
        }
        instance = this;
        World.Keep(Object);
        Init();
    }

    // Creates the publisher's services. The crash reporter comes early, so that it reports crashes of the later ones.
    // `AddSDK(false)` doesn't initialize the service; other code does that later.
    void Init()
    {
        if (HalvernS.Facebook.CreateGameObject())
        {
            HalvernS.Facebook.facebookObject!.Initialize();
            StartRoutine(FBLogEvent());
        }
        halvernIapMgr = AddSDK<HalvernIAP>(false);
        halvernCrashMgr = AddSDK<HalvernCrash>(true);
        halvernMgr = AddSDK<Halvern>(false);
        vlNativeMgr = AddSDK<VLNativeManager>(true);
        tuneMgr = AddSDK<TuneManager>(true);
        kochavaMgr = AddSDK<KochavaManager>(true);
        naverCafeMgr = AddSDK<NaverCafe>(true);
        optionController = AddSDK<OptionController>(false);
    }

    public T AddSDK<T>(bool init) where T : SDKComponent, new()
    {
        var added = Object.AddComponent<T>();
        if (init)
        {
            Log.Info($"Init [{typeof(T).Name}] SDK");
            Guard.Run(added.Init);   // If this fails, the game continues without the SDK.
        }
        return added;
    }

    public IEnumerator FBLogEvent()
    {
        var second = new WaitSeconds(1);
        while (true)
        {
            if (SocialNetwork.IsInitialized && FacebookLogQueue.TryDequeue(out var send))
                Guard.Run(send);
            yield return second;
        }
    }

    public static string GetPID()
        => !string.IsNullOrEmpty(vl_pid) ? vl_pid : instance.OrNull()?.halvernMgr.OrNull()?.nPlayerId ?? "";
    public static void SetVLPID(string? pid) => vl_pid = pid;

    public static string? PreloginPID
    {
        get => preLoginPID;
        set => preLoginPID = value;
    }

    [ResetAt(Moment.Title)]
    public static void Clear() => vl_pid = preLoginPID = null;

    [ResetAt(Moment.Exit)]
    static void DropQueuedLogs() => FacebookLogQueue.Clear();

    /// <summary>Hides the device's navigation bar when the player returns to the game, but not when only the soft
    /// keyboard has closed.</summary>
    protected override void OnFocus(bool hasFocus)
    {
        if (!hasFocus)
            isKeyboardOpen = vlKeyboardMgr.Alive() && vlKeyboardMgr.IsOpen();
        else if (isKeyboardOpen)
            isKeyboardOpen = false;
        else if (vlNativeMgr.Alive())
            vlNativeMgr.DisableNavUI();
    }

    // Notifications from the device when the app pauses or resumes

    public void applicationWillResignActive() => Log.Info("[Tamsin] applicationWillResignActive");
    public void applicationDidEnterBackground() { }
    public void applicationDidBecomeActive() => Log.Info("[Tamsin] applicationDidBecomeActive");
}
