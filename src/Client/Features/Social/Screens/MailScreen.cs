using rk;

namespace Larkfield;

/// <summary>The mailbox screen: shows the number of mails, and takes all attachments at once.</summary>
public class PostController : Component
{
    public ScrollView? PostView;
    public Label? PostCntLabel;

    static UserInfoDataManager? Mailbox => MainDataManager.getUserInfoDataManager();

    protected override void OnDisabled()
    {
        foreach (var toggle in Object.GetComponents<ToggleLayerUtil>())
            toggle.OnToggleOff();
    }

    /// <summary>Shows the number of mails. Loads the list again if another mail has arrived.</summary>
    public void SetPostCount()
    {
        var listed = Mailbox?.getPostList()?.Count ?? 0;
        if (PostCntLabel.Alive())
            PostCntLabel.text = Texts.Fill("({0:#,0}개)", listed);
        if (CountChecker.getCount("POST_CNT") > listed)
            Object.GetComponentBelow<CallBackListController>().OrNull()?.Refresh();
    }

    public void onReceiveAllPost() => Mailbox?.receiveAllPost(DoReceive);

    /// <summary>Shows the received attachments page by page. OK leads to the next page.</summary>
    public void DoReceive()
    {
        if (PopupManager.showPopup("PostReceiveAllPopup", isFirst: true) is not { } popup)
            return;
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(() => TurnPage(popup));
        popup.GetComponent<NormalAlertMsg>().OrNull()?.setOkBtn(L.T(Mailbox?.getOverFlowMsg() == true ? "다음" : "확인"));
    }

    void TurnPage(SceneObject popup)
    {
        if (Mailbox?.getOverFlowMsg() == true)
        {
            popup.GetComponentBelow<ListController>().OrNull()?.drawList();
            DoReceive();
        }
        else
        {
            PopupManager.close(popup);
        }
        if (PostView.Alive())
            PostView.ResetPosition();
    }
}

/// <summary>Asks the server for the number of waiting mails when this object first appears. The answer updates the red
/// dots.</summary>
public class PostCountLoader : Component
{
    protected override void OnStarted() => MainDataManager.getUserInfoDataManager()?.LoadPostCount();

    public void ShowHeroMsg() { }
}

/// <summary>A mail in the list.</summary>
public class PostMsgInfoController : Component
{
    const int EndlessDays = 366;

    /// <summary>The name of the popup that shows the mail and asks whether to take its attachment.</summary>
    public string PostReceivePopup = "";
    public TimerController? timerCtrl;
    [State] public Message? msg;

    protected override void OnCreated() => Object.GetComponent<DataMapper>()!.addEvent(initMsgData);
    protected override void OnEnabled() => initMsgData();

    void initMsgData()
    {
        msg = Object.GetComponent<DataMapper>()!.getData<Message>();
        setDeleteTime();
    }

    void setDeleteTime()
    {
        if (msg == null || !timerCtrl.Alive() || !timerCtrl.label.Alive() || !timerCtrl.label.Object.ActiveInHierarchy)
            return;
        var left = msg.CLOSE_AT - TimerUtil.getServerDateTime();
        timerCtrl.ClearOnTimeEnd(all: false);
        if (left.Days < EndlessDays)
        {
            if (left > TimeSpan.Zero)   // otherwise, a server whose clock is behind would be asked again and again
                timerCtrl.AddOnTimerEnd(LoadListAgain, isInstant: true);
            timerCtrl.startTimer(left.TotalSeconds);
            return;
        }
        timerCtrl.stopTimer();
        timerCtrl.label.text = L.T("무제한")!;
    }

    void LoadListAgain() => GetComponentAbove<CallBackListController>().OrNull()?.Refresh();

    public void ReceivePost()
    {
        if (msg is not { } mail)
            return;
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT?.HERO_IDX ?? 0;
        var owner = mail.IS_ITEM_TYPE ? mail.ATTACH_ITEM.OWN_HERO_IDX : 0;
        if (IsAnother(owner))
            Refuse(NameOf(owner) is { } name ? Texts.Fill("영웅[{0}]의 전용 장비입니다.\n 해당 영웅으로 수령 가능합니다.", name) : null);
        else if (IsAnother(mail.BELONG_HERO_IDX))
            Refuse(NameOf(mail.BELONG_HERO_IDX) is { } name
                ? Texts.Fill("[{0}]으로 수령할 수 있습니다.", name) : null);
        else if (PopupManager.showPopup(PostReceivePopup, isFirst: true) is { } letter)
            Open(letter, mail);

        bool IsAnother(int idx) => idx > 0 && idx != hero;
    }

    static string? NameOf(int hero) => MainDataProvider.getHeroProvider()?.getInfo(hero)?.HERO_NAME_S;

    static void Refuse(string? text)
    {
        if (text != null)
            MainDataManager.Toast(text);
    }

    static void Open(SceneObject letter, Message mail)
    {
        letter.GetComponentBelow<DataMapper>().OrNull()?.setData(mail);
        letter.GetComponent<PopupConfirmHandler>()
            .OrNull()?.setOK(() => MainDataManager.getUserInfoDataManager()?.ReceiveResourcePost(mail, null));
    }
}
