namespace Larkfield;

// Opening and closing of screens.
public partial class MainSceneItem
{
    /// <summary>The loaded screens in the order of loading. The first is the base screen, which contains the HUD of the
    /// town or battle.</summary>
    public static readonly OrderedDictionary<string, MainSceneItem> loaded = [];

    /// <summary>The names of the open screens. Only the top one is visible.</summary>
    public static readonly Stack<string> sceneStack = [];

    // The selected tabs of the screens below the top one, by screen name. Those screens are unloaded, and get their tabs
    // back when the player returns to them.
    static readonly Dictionary<string, List<VLTabManager.Choice>> coveredTabs = [];

    // Callbacks to run when the player has closed all screens and sees the field's HUD again.
    static EventManager.VoidDelegate? onHome;

    // The most recently requested screen, and the frame of the request.
    static string? wanted;
    static int wantedSince;

    // Forgets all open and loaded screens. Called when the base screen of a town or battle opens.
    static void BeginStack()
    {
        sceneStack.Clear();
        loaded.Clear();
        coveredTabs.Clear();
        wanted = null;
    }

    [ResetAt(Moment.Title)]
    public static void Clear()
    {
        BeginStack();
        First_Device_Back.Clear();
        Device_Back.Clear();
        onHome = null;
        // The screen with the unsaved changes no longer exists, so don't ask about them.
        MenuChangeChecker.ClearChecker();
    }

    /// <summary>Opens a screen. With `stack`, puts it on the stack of screens through which the player can go back.
    /// With `checkMenuChange`, first asks about unsaved changes on the current screen.</summary>
    public static void LoadScenes(string scene_name, bool stack, Action? cb, bool checkMenuChange)
        => Guarded(checkMenuChange, () =>
    {
        _loadScenes(scene_name, stack);
        cb?.Invoke();
    });

    static void Guarded(bool asks, Action change)
    {
        if (asks)
            MenuChangeChecker.Check(change);
        else
            change();
    }

    static void _loadScenes(string scene_name, bool stack)
    {
        if (stack && sceneStack.Contains(scene_name))
            return;
        LoadingController.SetLoadingOnlyUI(true, false);
        if (sceneStack.Count == 0 && loaded.Count > 0)
            sceneStack.Push(loaded.GetAt(0).Key);
        if (stack)
        {
            sceneStack.Push(scene_name);
            coveredTabs.Remove(scene_name);
        }
        (wanted, wantedSince) = (scene_name, Clock.Frame);
        if (loaded.GetValueOrDefault(scene_name) is { } known && known.Alive())
            known.Show();
        else
            Load(scene_name);
        foreach (var (name, item) in loaded.ToArray())
            if (name != scene_name)
                item.Leave();
    }

    void Show()
    {
        if (IsActiveAndEnabled)
            LoadingController.SetLoadingOnlyUI(false, true);
        Object.SetActive(true);
    }

    static void Load(string scene_name)
    {
        MainDataManager.ClearMemory();
        VLSceneManager.LoadSceneOnDoneEvent(scene_name, LoadSceneMode.Additive);
        ListenForLoad();
    }

    // Subscribes `OnLoaded` to the end of loading. Removes it first, so that it is never subscribed twice.
    static void ListenForLoad()
    {
        VLSceneManager.onSceneLoadDone -= OnLoaded;
        VLSceneManager.onSceneLoadDone += OnLoaded;
    }

    static void OnLoaded()
    {
        if (wantedSince == Clock.Frame)
        {
            // Another screen was requested in this frame, so wait until that one has been loaded too.
            ListenForLoad();
            return;
        }
        LoadingController.SetLoadingOnlyUI(false, true);
        if (wanted is { } missing && !IsDefaultUIScene(missing) && Scenes.Find(missing) == null)
            GiveUp(missing);
    }

    // Called if a screen can't be opened. Returns to the previous screen, so that the player doesn't see an empty one.
    static void GiveUp(string missing)
    {
        Log.Error($"The screen {missing} can't be opened");
        if (sceneStack.TryPeek(out var top) && top == missing)
            sceneStack.Pop();
        _loadScenes(peek_scene(), false);
        PopupManager.ToastAlert(L.T("화면을 열 수 없습니다."), 2f);
    }

    // Called when another screen covers this one. Unloads it, unless it is the screen of the town or battle or the hero
    // selection: these are only hidden.
    void Leave()
    {
        if (IsDefaultUIScene(sceneName) || sceneName == HeroChoice)
        {
            Object.SetActive(false);
            return;
        }
        loaded.Remove(sceneName);
        if (sceneStack.Contains(sceneName))
            // A screen that was never shown has no tabs yet. Keep those from before.
            coveredTabs.TryAdd(sceneName, VLTabManager.ChoicesBelow(Object));
        Scenes.Unload(sceneName);
        MainDataManager.ClearMemory();
    }

    /// <summary>Whether another screen lies above this one, so that the player will return to it.</summary>
    internal bool IsCovered => sceneStack.Contains(sceneName) && peek_scene() != sceneName;

    // Whether this screen was requested and no newer request has replaced it.
    bool IsWanted()
        => sceneStack.Count == 0 || sceneStack.Contains(sceneName) && (wanted == null || wanted == sceneName);

    // Unloads this screen and shows the top screen of the stack again.
    void Discard()
    {
        var isLate = sceneStack.Contains(sceneName);
        Object.SetActive(false);
        Leave();
        if (!isLate)
            _loadScenes(sceneStack.Peek(), false);
    }

    public static void UnLoadScenes(string scene_name)
    {
        LoadingController.SetLoadingOnlyUI(true, true);
        if (loaded.GetValueOrDefault(scene_name) is { } item && item.Alive())
            item.Object.SetActive(false);
    }

    public static void push_scene(string sceneName) => sceneStack.Push(sceneName);
    public static string? pop_scene() => sceneStack.TryPop(out var top) ? top : null;
    public static void ClearSceneStack() => sceneStack.Clear();

    /// <summary>Removes a screen from the stack. Needed to open a screen that is already lower in the stack, because
    /// each can be there only once.</summary>
    internal static void TakeOffStack(string sceneName)
    {
        string[] others = [.. sceneStack.Reverse().Where(scene => scene != sceneName)];
        sceneStack.Clear();
        foreach (var scene in others)
            sceneStack.Push(scene);
    }

    /// <summary>Opens a screen on top of the others, even if it is already lower in the stack. First asks about unsaved
    /// changes.</summary>
    internal static void OpenOnTop(string sceneName) => MenuChangeChecker.Check(() =>
    {
        if (peek_scene() != sceneName)
            TakeOffStack(sceneName);
        LoadScenes(sceneName, true, null, false);
    });

    /// <summary>Returns the name of the top screen. If the stack is empty, returns the base screen for the current
    /// field.</summary>
    public static string peek_scene()
        => sceneStack.TryPeek(out var top) ? top
            : MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { FIELD_TYPE: "LOBBY" } ? Town : Battle;

    /// <summary>The visible screen. Null while it is loading.</summary>
    internal static MainSceneItem? Top => loaded.GetValueOrDefault(peek_scene()).OrNull();

    /// <summary>Closes the top screen.</summary>
    public static void UnloadUI()
    {
        if (sceneStack.Count > 0)
            MenuChangeChecker.Check(CloseTop);
    }

    static void CloseTop()
    {
        pop_scene();
        _loadScenes(peek_scene(), false);
        if (sceneStack.Count <= 1)
            CheckOnHome();
        MainDataManager.ClearMemory();
    }

    /// <summary>Closes all screens above the base screen. With `checkMenuChange`, first asks about unsaved changes, and
    /// the player may decide to stay.</summary>
    public static void UnloadAllUI(bool load = false, bool checkMenuChange = false)
    {
        if (sceneStack.Count > 1)
            Guarded(checkMenuChange, ReturnToBase);
    }

    static void ReturnToBase()
    {
        if (sceneStack.Count < 2)
            return;   // Something else has closed the screens while the player was asked about unsaved changes.
        while (sceneStack.Count > 1)
            sceneStack.Pop();
        _loadScenes(peek_scene(), false);
        CheckOnHome();
    }

    public static bool IsHome() => sceneStack.Count == 0 || sceneStack.Count == 1 && IsDefaultUIScene(sceneStack.Peek());

    /// <summary>Runs the action as soon as the player has closed all screens and sees the HUD, or at once if no screen
    /// is open.</summary>
    public static void AddOnHomeEvent(Action cb)
    {
        if (IsHome())
            cb();
        else
            onHome += new EventManager.VoidDelegate(cb.Invoke);
    }

    static void CheckOnHome()
    {
        MainDataManager.getUserInfoDataManager()?.Fire("onHome");
        var waiting = onHome;
        onHome = null;
        waiting.Raise();
    }

    public static void ClearOnHome() => onHome = null;

    /// <summary>Returns to the title screen, from which the game starts again.</summary>
    public static void QuitApplication() => VLSceneManager.LoadPatchScene();

    public void GoHome() => MenuChangeChecker.Check(() => UnloadAllUI(false, false));

    public void GoBackByTuTo()
    {
        UnloadUI();
        CancelNPCCamera();
    }

    /// <summary>Asks whether to cancel the hero selection, then returns to the server list.</summary>
    public void GoBackToWorld()
        => PopupManager.showConfirmPopup(L.T("생성 중지"), L.T("영웅 생성을 중지하고\n서버 선택 화면으로 돌아가시겠습니까?"), () =>
        {
            if (MainDataManager.instance.OrNull() is not { } hub)
                return;
            hub.IsNoShowDisconnectPopup = true;
            hub.Disconnect(isMovePrevScene: true);
        });

    public void CancelNPCCamera() => KBattleScript.s_instance.OrNull()?.CancelNPCCamera();
}
