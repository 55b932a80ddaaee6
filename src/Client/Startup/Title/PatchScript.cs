using System.Collections;

namespace Larkfield;

/// <summary>
/// The title scene. Runs at each start and each return to the title, up to the list of worlds. "Restarting" the game
/// only loads this scene again, so it first clears the static state of the previous run.
/// <code>
///  server information and version → publisher → maintenance → terms → sign-in → manifest → download → scene "Server"
/// </code>
/// Each step calls the next. If the player declines a question, the startup returns to an earlier step or restarts.
/// </summary>
public partial class PatchScript : Component
{
    public SceneObject? MainPanel, UIRoot, termsOfService, LoadingIndicator;

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();

    protected override void OnCreated()
    {
        KeyValueStore.Delete("INIT_MOVIE_YN");
        destroyDontDestroyObjects();
        clearStaticVariables();
        if (LoadingIndicator.Alive() && !LoadingIndicator.ActiveSelf)
            // Activating the indicator once makes it register itself as the global one. It then hides again.
            LoadingIndicator.SetActive(true);
        VLLogUtil.SendCheckFunnelLog("APP_OPEN");
    }

    static void destroyDontDestroyObjects()
    {
        foreach (var kept in World.FindComponents<DontDestroyObject>(includeInactive: true))
            if (kept.Alive() && !kept.GetComponent<UICameraDisabler>().Alive()
                && !kept.GetComponent<LoadingIndicatorController>().Alive())
                kept.DestoryThis();
        foreach (var kept in World.FindComponents<DontDestroyObjectR>(includeInactive: true))
            if (kept.Alive())
                kept.Object.Destroy();
        Log.Info("[destroyDontDestroyObjects] DONE");
    }

    static void clearStaticVariables()
    {
        StaticState.Reset(Moment.Title);
        Log.Info("[clearStaticVariables] DONE");
    }

    protected override void OnStarted()
    {
        VLPluginManager.Init();
        termsOfService.OrNull()?.SetActive(false);
        progressEach.OrNull()?.SetActive(false);
        progressTotal.OrNull()?.SetActive(false);
        InitProgressInfo();
        StartRoutine(Begin());
        introWatcher = StartRoutine(initLoadingResource());
    }

    IEnumerator Begin()
    {
        yield return null;
        TellOfDamage();
    }

    // Tells the player about damaged save files before anything else, because a hero may be missing.
    void TellOfDamage()
    {
        if (DamagedFiles.NextNotice() is not { } notice)
        {
            init();
            return;
        }
        MainPanel.OrNull()?.SetActive(true);
        UIRoot.OrNull()?.SetActive(true);
        showAlertPopup(L.T("알림"), notice, TellOfDamage);
    }

    protected override void OnUpdate()
    {
        if (Input.BackPressed)
            GoBack();
        if (!isMoveNextScene)
            return;
        isMoveNextScene = false;
        StartRoutine(addServerScene());
    }

    void GoBack()
    {
        if (popupConfirm.IsShown())
            popupConfirm.Handler().doCancel();
        else if (popupConfirm2.IsShown())
            popupConfirm2.Handler().doCancel();
        else if (popupAlert.IsShown())
            popupAlert.Handler().doOk();
        else if (SDKManager.instance.OrNull()?.vlNativeMgr.Alive() == true && Publisher is { } publisher)
            publisher.ShowExit(null);
        else
            showConfirmPopup(L.T("게임 종료"), L.T("게임을 종료하시겠습니까?"), L.T("종료할게요"), L.T("좀더 할게요"), Restart, null, "");
    }

    static void Restart() => MainSceneItem.QuitApplication();

    /// <summary>Checks the version again when the player returns from the app store.</summary>
    protected override void OnFocus(bool hasFocus)
    {
        if (hasFocus && Enabled)
            ReturnFromStore();
    }

    protected override void OnPause(bool paused) => OnFocus(!paused);
}
