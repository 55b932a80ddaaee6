namespace Larkfield;

/// <summary>The login screen: lists the worlds with the player's hero on each, and asks for the name of a new hero. All
/// requests go to the info server, which replies with a record or with only an error number.</summary>
public partial class LoginController : Component
{
    public enum LOGIN_STEP { ENTER_PID = 1, SERVER_SELECT, SERVER_LIST, LOGIN, NONE }

    public sealed record WorldSlot(SceneObject gameObject, rk.WorldInfo worldInfo);

    public const int MIN_USER_NAME_LENGTH = 2, MAX_USER_NAME_LENGTH = 8;
    const string Developer = "VL", PublisherAccount = "HV", Maintenance = "CHECK", Recommended = "RECOMMEND", Full = "포화";
    const int FreshFor = 10, PromotionOfLogin = 5;

    public SceneObject? serverScriptObject;
    public InputField? userIdInput;
    public Label? usernameLabel;
    public SceneObject? btnEnter;
    public SceneObject? ShowLayer, ServerSelect, ServerListLayer;
    public SceneObject? popup, popupConfirm2;
    public UIGrid? grid;
    public SceneObject? ServerNameRecommendLayer, ServerNameCheckLayer, ServerNameNormalLayer;
    public Label? ServerNameRecommendLabel, ServerNameCheckLabel, ServerNameNormalLabel;
    public string prefix = "";

    /// <summary>Whether the world that the player is entering is full.</summary>
    [State] public bool isMaxUser;
    [State] public int worldId, recommendWorldId;
    [State] public string? worldName;
    [State] public rk.WorldInfo? selectedWorld;
    [State] public List<WorldSlot> slot_list = [];
    [State] public SceneObject? UserNameInputPopupObject;

    // The world that was selected before the player opened the list. Closing the list selects it again.
    int pastWorldId;
    LOGIN_STEP prevLoginStep = LOGIN_STEP.NONE;
    string login_type = Developer, notifyMsg = "";
    DateTimeOffset dtPreLogin;
    readonly ServerInfoConfController serverInfoConfController = new();

    ServerScript Server => serverScriptObject!.GetComponent<ServerScript>()!;
    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();

    // The player id in the login screen's input field.
    string PlayerId
    {
        get => userIdInput.OrNull()?.value ?? "";
        set
        {
            if (userIdInput.Alive())
                userIdInput.value = value;
        }
    }

    // --- Steps of the login

    void setActiveLoginStep(LOGIN_STEP step)
    {
        ShowLayer.OrNull()?.SetActive(step == LOGIN_STEP.ENTER_PID);
        ServerSelect.OrNull()?.SetActive(step == LOGIN_STEP.SERVER_SELECT);
        ServerListLayer.OrNull()?.SetActive(step == LOGIN_STEP.SERVER_LIST);
        Server.popupWorldSelect = step == LOGIN_STEP.SERVER_LIST ? () => setActiveLoginStep(LOGIN_STEP.SERVER_SELECT) : null;
        if (step < LOGIN_STEP.LOGIN)
            prevLoginStep = step;
    }

    void reviewLoginStep()
    {
        if (prevLoginStep != LOGIN_STEP.NONE)
            setActiveLoginStep(prevLoginStep);
    }

    public void setActiveChildrenObj(bool active)
    {
        ShowLayer.OrNull()?.SetActive(active);
        ServerListLayer.OrNull()?.SetActive(!active);
    }

    /// <summary>Signs in with the publisher's account id.</summary>
    public void HVStart(string pid)
    {
        setActiveLoginStep(LOGIN_STEP.SERVER_SELECT);
        PlayerId = pid;
        PreLogin(PublisherAccount);
    }

    /// <summary>Signs in with an id that the user types in. For developers.</summary>
    public void MotiveStart()
    {
        setActiveLoginStep(LOGIN_STEP.ENTER_PID);
        PlayerId = KeyValueStore.GetText(prefix + "UserId", KeyValueStore.GetText("UserId"));
        if (btnEnter.Alive())
            btnEnter.GetOrAddComponent<UIButtonHandler>().handler = () => PreLogin(Developer);
    }

    // --- Dialogs. They are part of the scene, so that the back key can close them.

    /// <summary>Shows a message. If `isClose` is true, its button restarts the game.</summary>
    public void ShowPopup(string? title, string? text, bool isClose, Action? cb = null)
    {
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        reviewLoginStep();
        var answer = popup!.Closing(isClose ? MainSceneItem.QuitApplication : cb);
        popup!.GetComponent<NormalAlertMsg>()!.setInfo(string.IsNullOrEmpty(title) ? "알림" : title, text);
        popup.GetComponent<PopupConfirmHandler>()!.SetAll(null, null, answer, answer);
        popup.SetActive(true);
    }

    void showConfirmPopup(string title, string text, string btnOK, string btnCancel, Action? cbOk, Action? cbCancel,
        string subMsg)
    {
        var body = popupConfirm2!.GetComponent<NormalAlertMsg>()!;
        body.setInfo(title, text);
        body.setSubMessage(subMsg);
        body.setOkBtn(btnOK);
        body.setCancelBtn(btnCancel);
        popupConfirm2.GetComponent<PopupConfirmHandler>()!.SetAll(null, null, popupConfirm2.Closing(cbOk),
            popupConfirm2.Closing(cbCancel));
        popupConfirm2.SetActive(true);
    }

    // Sends a request to the info server. `use` receives the record from the reply and `refused` an error from the
    // server. Network errors and unreadable replies are shown in a message whose button restarts the game.
    void Ask<T>(string url, WebForm form, string unreadable, Action<string, string> refused, Action<T> use) where T : class
        => StartRoutine(VLUtil.RequestWWW2IE(url, form, (text, error) =>
        {
            if (!string.IsNullOrEmpty(error))
                ShowPopup(null, error, isClose: true);
            else if (VLUtil.IsWWWError(text) is { Length: > 0 } refusal)
                refused(refusal, text!.Trim());
            else if (ServerInfoConfController.Read<T>(text) is { } reply)
                use(reply);
            else
                ShowPopup(null, $"로그인 중 오류가 발생했습니다. [{unreadable}]", isClose: true);
        }));

    static string InfoServer => KeyValueStore.GetText("SERVER_ADDR");
}
