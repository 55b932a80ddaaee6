namespace Larkfield;

/// <summary>
/// The centre of the player's state. It creates the data managers and loads them, runs actions of other threads on the
/// main thread, and owns the connection. It is created when the player can choose a game world, and destroyed when he
/// returns to the title.
///
/// It updates before all other components, so that screens see the data of new replies. Disabling it ends the session.
/// </summary>
[UpdatesFirst]
public partial class MainDataManager : Component
{
    const long MemoryToSpare = 1500L << 20;

    static readonly MainThreadQueue onMainThread = new();
    static bool clear_mem, clear_mem_check;

    public static MainDataManager? instance;

    /// <summary>The id of the battle server for the player's current or next stage.</summary>
    public static uint BattleServerId;

    /// <summary>Whether the main screens have been loaded. Errors then no longer lead back to the title.</summary>
    public bool IsLoadedUIDefault;

    /// <summary>Whether the server has reported that it reads its data tables from local files.</summary>
    public bool IS_LOCAL { get; set; }

    /// <summary>Queues an action for the main thread. Can be called from any thread. Actions run in order at the start
    /// of a later frame.</summary>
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
            // The loop's condition loads one sound each time it is checked. Without a loading screen, that is only one
            // per frame, which the player doesn't notice.
            ;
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

    /// <summary>Closes the connection. With `isMovePrevScene`, also returns to the title.</summary>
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

    /// <summary>Clears all static state of the session. Called by the title after it has destroyed this
    /// object.</summary>
    [ResetAt(Moment.Title, Order = -1)]
    public static void Clear()
    {
        Log.Info("[MainDataManager.Clear]");
        close();   // closes the session if that hasn't happened yet
        onMainThread.Clear();
        loadingResourceAssetName.Clear();
        BattleServerId = 0;
        PREV_LOADING_INDICATOR_TEXT = CURRENT_LOADING_INDICATOR_TEXT = null;
        loading_cnt = 0;   // otherwise a request that was never answered would keep the screen covered
        // Drop the actions that should run in the next field, because the player won't enter it.
        KBattleScript.InitHoldLoading();
        ForgetRealmBattle();
        ForgetManagers();
        user_data_inited = false;
        instance = null;
    }

    /// <summary>Frees unused assets on devices with little memory.</summary>
    public static void ClearMemory()
    {
        if (!clear_mem_check)
            clear_mem = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes < MemoryToSpare;
        clear_mem_check = true;
        if (clear_mem)
            Bundles.ReleaseUnused();
    }
}
