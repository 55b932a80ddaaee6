using System.Numerics;

namespace Larkfield;

/// <summary>Asks whether the player wants to see a tutorial.</summary>
public class TutorialPopupController : Component
{
    public const string Popup = "TutorialConfirmPopup";

    public Label? title_label;

    [State] public string tutorial_prefab_name = "", popup_title = "";

    /// <summary>False once the player has answered. If the popup closes while this is still true, for example because of a
    /// found match, it asks again.</summary>
    [State] public bool is_force_off = true;

    bool isAboutField = true;

    /// <summary>Asks the player, in front of all other popups, whether to play a tutorial. The hero's automatic walk to
    /// his quest pauses until the player answers. Pass `isAboutField` as false if the tutorial explains the window below the
    /// question: once both have closed, it isn't asked again.</summary>
    internal static void Offer(string title, string tutorial, bool isAboutField = true)
    {
        if (PopupManager.showPopup(Popup, isFirst: true).OrNull()?.GetComponent<TutorialPopupController>() is { } offer)
        {
            offer.SetTutorialInfo(title, tutorial);
            offer.isAboutField = isAboutField;
        }
        MainDataManager.getQuestDataManager()?.GetNewQuestManager().OrNull()?.WaitForAnswer();
    }

    /// <summary>Asks the player whether to play a tutorial. Waits until he is in an open field, and neither fights nor
    /// walks by hand. Doesn't ask if he has done by then what the tutorial explains.</summary>
    internal static void OfferInPeace(string title, string tutorial) => VLUtil.InvokeWhen(
        () => AnnouncementTurn.IsFieldInView && Calm.IsNow && MainDataManager.areaNpcMgr?.IsIDStage() != true, () =>
        {
            if (!TutorialOffers.IsNeedless(tutorial))
                Offer(title, tutorial);
        });

    protected override void OnEnabled() => GetComponent<PopupConfirmHandler>().OrNull()?.onBack = CancelTutorial;

    /// <summary>Hides this popup during cut scenes, because one may begin before the player has answered its
    /// question.</summary>
    protected override void OnUpdate()
    {
        var isAside = NewQuestSceneManager.InCutScene();
        if (isAside == (Transform.LocalScale == default))
            return;
        Transform.LocalScale = isAside ? default : Vector3.One;
        PopupManager.setBGLayer(!isAside);
    }

    public void SetTutorialInfo(string title, string prefab_name)
    {
        popup_title = rk.Texts.Fill("{0}", title);
        title_label.OrNull()?.text = popup_title;
        tutorial_prefab_name = prefab_name;
    }

    public void StartTutorial()
    {
        is_force_off = false;
        var tutorial = tutorial_prefab_name;
        TutorialHoldController.AfterOthers(() => PopupManager.showTutorialPopup(tutorial));
        PopupManager.close(Object);
    }

    public void CancelTutorial()
    {
        is_force_off = false;
        SendLog();
        PopupManager.close(Object);
    }

    protected override void OnDestroyed()
    {
        const float untilOthersOpen = 0.25f;   // such as the loading screen
        if (!is_force_off)
            return;
        SendLog();
        if (isAboutField)
            VLUtil.Invoke2(MainDataManager.instance!, () => OfferInPeace(popup_title, tutorial_prefab_name), untilOthersOpen, "");
    }

    void SendLog() => VLLogUtil.SendTutorialLog(1, 33, "T", tutorial_prefab_name);
}
