using System.Numerics;

namespace Larkfield;

/// Asks whether the player wants to see a tutorial.
public class TutorialPopupController : Component
{
    public const string Popup = "TutorialConfirmPopup";

    public Label? title_label;

    [State] public string tutorial_prefab_name = "", popup_title = "";

    /// Until the player has answered.
    [State] public bool is_force_off = true;

    /// Opens the question in front of all other popups.
    internal static void Offer(string title, string tutorial)
        => PopupManager.showPopup(Popup, isFirst: true).OrNull()?.GetComponent<TutorialPopupController>()
            .OrNull()?.SetTutorialInfo(title, tutorial);

    /// A hero who follows his quest may walk into a scene before the player has answered. The scene comes first.
    protected override void OnUpdate() => Transform.LocalScale = NewQuestSceneManager.InCutScene() ? default : Vector3.One;

    public void SetTutorialInfo(string title, string prefab_name)
    {
        popup_title = rk.Texts.Fill("{0}", title);
        title_label.OrNull()?.text = popup_title;
        tutorial_prefab_name = prefab_name;
    }

    public void StartTutorial()
    {
        is_force_off = false;
        PopupManager.showTutorialPopup(tutorial_prefab_name);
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
        if (is_force_off)
            SendLog();
    }

    void SendLog() => VLLogUtil.SendTutorialLog(1, 33, "T", tutorial_prefab_name);
}
