namespace Larkfield;

/// <summary>
/// The hub of the player's state: creates the state managers, lets them load, runs other threads' work on the main
/// thread, and owns the connection. It lives from the server scene to the return to the title.
///
/// It runs before everything else of a frame: replies are applied before screens look at the data. Once it is disabled
/// the session is over: actions that were posted wait for `Clear`, which drops them.
/// </summary>
[UpdatesFirst]
public partial class MainDataManager : Component
{
    const long MemoryToSpare = 1500L << 20;

    static readonly MainThreadQueue onMainThread = new();
    static bool clear_mem, clear_mem_check;

    public static MainDataManager? instance;

    /// <summary>The battle server of the place where the player is, or is about to be.</summary>
    public static uint BattleServerId;

    /// <summary>The main screens are up: errors no longer lead back to the title.</summary>
    public bool IsLoadedUIDefault;

    /// <summary>Whether the world reads its tables from its own files.</summary>
    public bool IS_LOCAL { get; set; }

    /// <summary>Any thread may post; the actions run in their order, at the beginning of a later frame.</summary>
    public static void AddMainAction(Action a) => onMainThread.Post(a);

    protected override void OnCreated()
    {
        if (instance.Alive())
            return;
        instance = this;
        networkReachability = Reachability();
    }

    protected override void OnStarted()
    {
        Object.GetOrAddComponent<DontDestroyObject>();
        eventTable = [];
        init();
        TCPPacket.Init();
        SetUserData();
        SetAudioVolume();
    }

    protected override void OnUpdate()
    {
        RunMainActions();
        for (var left = LoadingController.isLoadingStatus() ? 10 : 1; left > 0 && SoundGroups.WarmUpNext(); left--)
            ;   // one a frame: nobody notices
        if (Clock.Frame % 16 != 0)
            return;
        CheckStorePurchase();
        CheckNetwork();
    }

    internal static void RunMainActions() => onMainThread.Drain();

    protected override void OnDisabled()
    {
        Log.Info("[MainDataManager.OnDisable]");
        close();
    }

    protected override void OnQuit()
    {
        Log.Info("[MainDataManager.OnApplicationQuit]");
        close();
    }

    /// <summary>Ends the connection, and with `isMovePrevScene` the game: the title starts it anew.</summary>
    public void Disconnect(bool isMovePrevScene)
    {
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() is { } publisher)
            publisher.flagNotice = true;
        close();
        if (isMovePrevScene)
            VLSceneManager.LoadPatchScene();
    }

    static void close()
    {
        Session.vsession?.Disconnect();
        var manager = socketManager;
        socketManager = null;
        manager?.StopThread();
        manager?.Close();
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() != null)
            voiceTalkMgr?.LeaveTalkRoom();
    }

    /// <summary>Called by the title after it has destroyed the hub: clears all static state of the session.</summary>
    [ResetAt(Moment.Title, Order = -1)]
    public static void Clear()
    {
        Log.Info("[MainDataManager.Clear]");
        close();   // the hub has done so, unless it never ran
        onMainThread.Clear();
        loadingResourceAssetName.Clear();
        BattleServerId = 0;
        PREV_LOADING_INDICATOR_TEXT = CURRENT_LOADING_INDICATOR_TEXT = null;
        loading_cnt = 0;   // replies that never came would keep the screen covered
        KBattleScript.InitHoldLoading();   // and a warp that was never decided would hold all later moves
        ForgetManagers();
        user_data_inited = false;
        instance = null;
    }

    /// <summary>Frees assets that nothing uses, on devices that are short of memory.</summary>
    public static void ClearMemory()
    {
        if (!clear_mem_check)
            clear_mem = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes < MemoryToSpare;
        clear_mem_check = true;
        if (clear_mem)
            Bundles.ReleaseUnused();
    }
}
