namespace Larkfield;

/// After a free revival: shortcuts to the screens where the hero can grow, and a box that stops this advice for good.
public class LvUpGuideAlertPopupController : Component
{
    /// The box's tick.
    public SceneObject? check_flag;

    static string Key(long userSeq) => $"LV_UP_GUIDE_POPUP_{userSeq}";

    public static bool IsWantedBy(long userSeq) => KeyValueStore.GetText(Key(userSeq)) != "N";

    protected override void OnEnabled() => check_flag.OrNull()?.SetActive(false);

    public void CheckShowPopup()
    {
        if (!check_flag.Alive() || MainDataManager.userInfoMgr?.getUserInfo() is not { } player)
            return;
        var isTicked = IsWantedBy(player.USER_SEQ);
        check_flag.SetActive(isTicked);
        KeyValueStore.Set(Key(player.USER_SEQ), isTicked ? "N" : "Y");
    }

    public void ClickInventory() => Open("UI_Hero_Equip");
    public void ClickMake() => Open("UI_Make");

    public void ClickAchieve()
    {
        VLTabManager.setTabMenu("QUEST", "Achieve");
        Open("UI_Quest");
    }

    static void Open(string scene)
    {
        PopupManager.close(isAll: true);
        MainSceneItem.LoadScenes(scene, true, null, true);
    }
}
