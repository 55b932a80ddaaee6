using System.Collections;

namespace Larkfield;

/// <summary>Starts the game without any input, for developers and tests: accepts the terms and the download, enters the
/// first world, and opens a screen or popup.</summary>
public sealed class QuickStart : Component
{
    static QuickStart? running;

    Action<string>? prepareWorld;

    public static bool IsRunning => running.Alive();

    /// <summary>The error that has stopped the quick start, or null.</summary>
    public static string? Fault { get; private set; }

    /// <summary>Starts the game without any input, and opens the screen or popup `open` at the end. Calls
    /// `prepareWorld` with the account's id before it requests the list of heroes.</summary>
    public static void Begin(Action<string>? prepareWorld, string? open)
    {
        Fault = null;
        PublisherPages.AcceptTerms(nightNotice: false);
        var host = new SceneObject(nameof(QuickStart));
        World.Keep(host);
        running = host.AddComponent<QuickStart>();
        running.prepareWorld = prepareWorld;
        running.StartRoutine(running.Enter(open));
    }

    protected override void OnEnabled() => Scenes.Loaded += OnSceneLoaded;
    protected override void OnDisabled() => Scenes.Loaded -= OnSceneLoaded;

    void OnSceneLoaded(Scene scene)
    {
        if (scene.Name != "Server")
            return;
        if (!Guard.Run(() => prepareWorld?.Invoke(SDKManager.GetPID())))
            Fault = "The starting state can't be made with this argument";
        prepareWorld = null;
    }

    IEnumerator Enter(string? open)
    {
        Scenes.Load("Patch");
        LoginController? login;
        while (!(login = World.FindComponent<LoginController>()).Alive() || login.selectedWorld == null)
            yield return null;
        login.LoginEvent();
        while (!World.FindComponent<HeroSelectController>().Alive()
            && (!KBattleScript.s_instance.Alive() || LoadingController.GetActiveLoadingController()))
            yield return null;
        if (open != null)
            Open(open);
        Object.Destroy();
    }

    static void Open(string name)
    {
        Log.ToConsole = true;   // Who has written the screen or its script reads the errors in his terminal.
        bool IsIn(string bundle) => VLAssetBundleManager.GetAllAssetNames(bundle)?.Contains(name) == true;
        if (IsIn("scenes_ui") && !IsIn(VLAssetManager.POPUP))
            MainSceneItem.LoadScenes(name, true, null, false);
        else if (!(name.StartsWith("TUTORIAL_") ? PopupManager.showTutorialPopup(name) : PopupManager.showPopup(name)).Alive())
            Fault = $"There is no screen or popup {name}";
    }
}
