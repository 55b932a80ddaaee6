using System.Collections;

namespace Larkfield;

/// <summary>A service that the host carries.</summary>
public abstract class SDKComponent : Component
{
    public virtual void Init() { }
}

/// <summary>Carries the game's outside services on one object that outlives all scenes; a second host destroys itself.
/// Callers reach them through `instance` and do without where the host or a service is missing.</summary>
public class SDKManager : Component
{
    [State] public static SDKManager? instance;

    /// <summary>App events that wait for the social network. One leaves each second.</summary>
    public static readonly Queue<Action> FacebookLogQueue = [];

    // The developer's login id, and the one typed before the login.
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

    // Creates the services. The crash reporter comes early, so that it reports crashes of the later ones. `false`: the
    // service is started later, by the code that uses it.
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
            Guard.Run(added.Init);   // the game goes on without one that fails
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

    /// <summary>Hides the navigation bar again, unless the focus had only gone to the soft keyboard.</summary>
    protected override void OnFocus(bool hasFocus)
    {
        if (!hasFocus)
            isKeyboardOpen = vlKeyboardMgr.Alive() && vlKeyboardMgr.IsOpen();
        else if (isKeyboardOpen)
            isKeyboardOpen = false;
        else if (vlNativeMgr.Alive())
            vlNativeMgr.DisableNavUI();
    }

    // messages of the device

    public void applicationWillResignActive() => Log.Info("[Tamsin] applicationWillResignActive");
    public void applicationDidEnterBackground() { }
    public void applicationDidBecomeActive() => Log.Info("[Tamsin] applicationDidBecomeActive");
}
