/*
 * Brings the scene from its start to the sign-in, and owns the popups and the back key used along
 * the way. OnStarted resets the controls and starts WaitForNetwork, which goes on to PreLoginHV
 * and so to LoginController.HVStart. Connect later takes over with the chosen world. The queue,
 * the loading steps and OnDestroyed share isReadyDone and callbackAfterResourceLoaded.
 */
using System.Collections;

namespace Larkfield;

/// <summary>The scene in which the player signs in and selects a world. Connects to that world, shows the queue if it
/// is full, and loads the game data.</summary>
public partial class ServerScript : Component
{
    /// <summary>
    /// Limit in seconds for WaitForNetwork, compared with the sum of the frame times.
    /// </summary>
    const float PatienceForNetwork = 5;

    // Scene files assign these fields by their order, so don't change it.
    public SceneObject? checkBoxUsePreviousID, checkBoxUseHVPID, channelOptionBtn, btns;
    public SceneObject? popup, popupConfirm, channelPopup, labelPlayerID, UIRoot, UILogin, ReadyUserObject;
    public Label? ReadyUserCountLabel, commitHashLebel;
    public SceneObject? LoadingIndicator;

    /// <summary>Closes the list of worlds. Set only while the list is open; the back key runs it.</summary>
    [State] public Action? popupWorldSelect;

    [State] public SceneObject? userNamePopup;

    /// <summary>
    /// Both texts also serve as markers. ResourceLoaded compares the indicator's text with the
    /// first to see whether another load has taken it over, and ShowCount stops writing numbers
    /// once the label holds the second.
    /// </summary>
    readonly string strResourceLoading = L.T("Resource Loading...")!, strEnterWorld = L.T("입장")!;

    /// <summary>
    /// Once isReadyDone is true, the polling loop of the queue ends and late count replies are
    /// dropped.
    /// </summary>
    bool isRelease, isReadyDone;
    string pid = "";
    /// <summary>
    /// Set by Connect. ResourceLoaded clears it before running it, so one Connect leads to at most
    /// one call.
    /// </summary>
    Action? callbackAfterResourceLoaded;

    /// <summary>Shown beside the frame rate: "W_UP" if the shaders were compiled in advance, otherwise
    /// "NONE".</summary>
    public static string warup = "NONE";

    /// <summary>
    /// The `!` checks nothing at run time, so code that can run before the manager exists tests
    /// `MainDataManager.instance.Alive()` first.
    /// </summary>
    static MainDataManager Hub => MainDataManager.instance!;

    protected override void OnCreated()
    {
        var shaders = VLAssetManager.Load<ShaderVariantCollection>(VLAssetManager.PREFAB, "effectshaders");
        Log.Info($"effectshaders: {shaders?.variants.Length}");
        if (shaders != null)
        {
            // Prepares the shader variants now, so that the first effect to use one need not wait
            // for it. If the collection is missing, this is skipped and `warup` keeps its value.
            shaders.WarmUp();
            warup = "W_UP";
        }
        if (LoadingIndicator.Alive() && !LoadingIndicator.ActiveSelf)
            // The first activation only registers the indicator for later use. It then hides itself.
            LoadingIndicator.SetActive(true);
        VLLogUtil.SendCheckFunnelLog("SERVER_SCENE");
    }

    protected override void OnStarted()
    {
        isRelease = true;
        if (commitHashLebel.Alive())
            commitHashLebel.text = "";
        // PreLoginHV passes this id on, so it must be read before WaitForNetwork starts.
        pid = SDKManager.GetPID();
        if (SDKManager.instance.OrNull()?.naverCafeMgr.OrNull() is { } forum)
            forum.StartWidget();
        MainDataManager.InitLoadingResourceAssetName();
        UIRoot.OrNull()?.SetActive(true);
        btns.OrNull()?.SetActive(false);
        checkBoxUsePreviousID.OrNull()?.SetActive(false);
        checkBoxUseHVPID.OrNull()?.SetActive(false);
        BindChannelOptions();
        if (MainDataManager.instance.Alive())
            Hub.Disconnect(isMovePrevScene: false);
        StartRoutine(WaitForNetwork());
    }

    /// <summary>
    /// Ends the queue's loop with the scene, because getReadyUserCount runs until this flag is set.
    /// </summary>
    protected override void OnDestroyed() => isReadyDone = true;

    void BindChannelOptions()
    {
        if (!channelOptionBtn.Alive() || !channelPopup.Alive())
            return;
        channelOptionBtn.GetOrAddComponent<UIButtonHandler>().handler = () =>
        {
            // Going back with the Escape key ends in doOk on this same handler, so the OK action
            // has to be set before the popup is shown.
            channelPopup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(() => channelPopup.SetActive(false));
            channelPopup.SetActive(true);
        };
    }

    IEnumerator WaitForNetwork()
    {
        // The order of the two tests matters: Hub may be used only once the manager is alive. If
        // both pass at the first check, the sign-in starts without waiting a frame. At 0.1 seconds
        // per frame, the wait is given up after about 50 frames.
        for (var tryNetworkAvailableTime = 0f; !MainDataManager.instance.Alive()
            || Hub.GetNetworkReachability() == 0; tryNetworkAvailableTime += Clock.GameDelta)
        {
            if (tryNetworkAvailableTime > PatienceForNetwork)
            {
                ShowPopup(null, L.T("인터넷 연결에 실패했습니다."), null);
                yield break;
            }
            yield return null;
        }
        PreLoginHV();
    }

    public void PreLoginHV()
    {
        UILogin.OrNull()?.SetActive(true);
        UILogin!.GetComponent<LoginController>()!.HVStart(pid);
    }

    // --- Messages and questions to the player, in popups that belong to this scene

    public void ShowPopup(string? title, string? text, Action? action)
    {
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        popup!.GetComponent<NormalAlertMsg>()!.setInfo(string.IsNullOrEmpty(title) ? L.T("알림") : title, text);
        // A null action means quitting the game, as after a failed network wait. A caller that
        // wants the game to go on passes an empty action, as the local server button does.
        var answer = popup.Closing(action ?? MainSceneItem.QuitApplication);
        popup.GetComponent<PopupConfirmHandler>()!.SetAll(null, null, answer, answer);
        popup.SetActive(true);
    }

    public SceneObject? ShowConfirmPopup(string? title, string? text, string? sub_msg, string? ok_btn_label,
        string? cancel_btn_label, Action? ok_cb, Action? cancel_cb)
    {
        var body = popupConfirm!.GetComponent<NormalAlertMsg>()!;
        body.setInfo(title, text);
        body.setSubMessage(sub_msg);   // Set it even if it is empty, to remove the text of the previous question.
        if (!string.IsNullOrEmpty(ok_btn_label))
            body.setOkBtn(ok_btn_label);
        if (!string.IsNullOrEmpty(cancel_btn_label))
            body.setCancelBtn(cancel_btn_label);
        // Null means different things here: without `ok_cb` the OK button quits the game, while a
        // null `cancel_cb` adds no action to the cancel button. The exit question in GoBack relies
        // on both.
        popupConfirm.GetComponent<PopupConfirmHandler>()!.SetAll(null, null,
            popupConfirm.Closing(ok_cb ?? MainSceneItem.QuitApplication), popupConfirm.Closing(cancel_cb));
        popupConfirm.SetActive(true);
        return popupConfirm;
    }

    public void SetUserNamePopup(SceneObject? go) => userNamePopup = go;

    // --- Going back with the Escape key

    protected override void OnUpdate()
    {
        if (Input.BackPressed)
            GoBack();
    }

    /// <summary>
    /// Each key press handles one layer, the first in this order that is shown. A message over the
    /// list of worlds is therefore answered first, and the list closes at the next press. Alerts
    /// are answered with OK and questions with cancel, so the key never confirms a question.
    /// </summary>
    void GoBack()
    {
        if (channelPopup.IsShown())
            GoBackInChannels(channelPopup!.GetComponent<ChannelOptionController>());
        else if (popup.IsShown())
            popup.Handler().doOk();
        else if (popupConfirm.IsShown())
            popupConfirm.Handler().doCancel();
        else if (userNamePopup.IsShown())
        {
            userNamePopup.Handler().doCancel();
            userNamePopup = null;
        }
        else if (popupWorldSelect is { } close)
        {
            // Cleared before the call, so that a value which the action itself assigns is not
            // wiped out afterwards.
            popupWorldSelect = null;
            close();
        }
        else if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() is { } publisher)
            publisher.ShowExit(null);
        else
            ShowConfirmPopup(L.T("게임 종료"), L.T("게임을 종료하시겠습니까?"), " ", L.T("종료할게요"), L.T("좀더 할게요"), null, null);
    }

    /// <summary>
    /// Popups inside the channel panel come first. The panel itself closes only when none of them
    /// is shown, or when it has no live controller.
    /// </summary>
    void GoBackInChannels(ChannelOptionController? channels)
    {
        if (channels.Alive() && channels.normalAlertPopup2.IsShown())
            channels.normalAlertPopup2.Handler().doOk();
        else if (channels.Alive() && channels.normalAlertPopup.IsShown())
            channels.normalAlertPopup.Handler().doOk();
        else if (channels.Alive() && channels.normalConfirmPopup.IsShown())
            channels.normalConfirmPopup.Handler().doCancel();
        else
            channelPopup.Handler().doOk();
    }
}
