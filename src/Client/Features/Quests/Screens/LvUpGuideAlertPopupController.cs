namespace Larkfield;

/// <summary>The popup after a free revival. It offers shortcuts to screens where the hero can become stronger, and a
/// checkbox that disables the popup.</summary>
public class LvUpGuideAlertPopupController : Component
{
    /// <summary>The tick in the checkbox by which the player stops this popup from opening again.</summary>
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

    public void ClickHeroRune() => Open("UI_Hero_Rune");
    public void ClickCollect() => Open("UI_Collection");
    public void ClickAchieve() => Open("UI_Quest", "QUEST", "Achieve");
    public void ClickPvp() => Open("UI_PVP2", "BATTLE_LIST", "ARENA");

    /// <summary>Opens the hero's card, from which the player can open the guides to growth and levelling up.</summary>
    public void OpenLevelUpGuidePopup()
    {
        PopupManager.close(isAll: true);
        PopupManager.showPopup("MyDetailPopup");
    }

    static void Open(string scene, string tabGroup = "", string tab = "")
    {
        PopupManager.close(isAll: true);
        if (tabGroup != "")
            VLTabManager.setTabMenu(tabGroup, tab);
        MainSceneItem.LoadScenes(scene, true, null, true);
    }
}
