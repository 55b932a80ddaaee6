namespace Larkfield;

/// <summary>The popup that selects suitable items of one grade as level-up materials. The options chosen in it are
/// saved.</summary>
public class SelectItemPopupController : Component
{
    const string FILTER_PP = "ITEM_LEVELUP_FILTER_{0}";

    // The popup's toggles, in the order in which their values are saved.
    static readonly string[] Options = ["CONTAIN_A", "CONTAIN_S", "ABRASIVE_FIRST"];

    public AutoFunctionToggleSlot?[]? optList;

    ItemLevelUpController? levelupController;

    static string USER_FILTER_PP => string.Format(FILTER_PP, MainDataManager.userInfoMgr?.getUserInfo()?.USER_SEQ);

    AutoFunctionToggleSlot? ToggleOf(string option) => optList?.FirstOrDefault(slot => slot.Alive() && slot.VALUE_KEY == option);
    bool getToggleValue(string option) => ToggleOf(option).OrNull()?.activated == true;

    protected override void OnCreated() => getPlayerPrefs();

    void getPlayerPrefs()
    {
        var saved = KeyValueStore.GetText(USER_FILTER_PP, "").Split(',');
        for (var i = 0; i < Options.Length; i++)
            ToggleOf(Options[i]).OrNull()?.Set(bool.TryParse(saved.ElementAtOrDefault(i), out var isOn) && isOn);
    }

    void setPlayerPrefs() => KeyValueStore.Set(USER_FILTER_PP, string.Join(',', Options.Select(getToggleValue)));

    public void setLevelUpController(ItemLevelUpController value) => levelupController = value;

    /// <summary>Selects the forge's materials of one grade. `objectName` is the grade, such as "RARE".</summary>
    public void SelectGrade(string objectName)
    {
        var screen = levelupController;
        var materials = getFilterList(objectName);
        // Close this popup first, because an alert from the screen would have to wait behind it.
        PopupManager.close(Object);
        if (screen.Alive())
            screen.addItems(materials, screen);
    }

    List<rk.UserItem>? getFilterList(string grade)
    {
        if (grade == "")
            return null;
        setPlayerPrefs();
        var (containAClass, containSClass) = (getToggleValue("CONTAIN_A"), getToggleValue("CONTAIN_S"));
        var abrasiveFirst = getToggleValue("ABRASIVE_FIRST");
        List<rk.UserItem> found =
        [
            .. from ui in MainDataManager.itemMgr?.getUserItemByTabAndSubType(MakeComposeParent.mainTarget.TAB_TYPE) ?? []
               where ui.Row.ITEM_GRADE == grade && IsPlain(ui) && ui.LEFT_CNT > 0 && !WouldBeWorn(ui)
               where (containAClass || ui.MAX_TIER != ForgeWarnings.ClassA)
                   && (containSClass || ui.MAX_TIER != ForgeWarnings.ClassS)
               orderby ui.Row.HasSubType("ABRASIVE") != abrasiveFirst, ui.MAX_TIER, ui.ITEM_SEQ
               select ui,
        ];
        if (found.Count > 0)
            return found;
        PopupManager.ToastAlert(L.T("자동으로 추가할 수 있는 아이템이 없습니다."), "ToastAlertPopup", 2);
        return null;
    }

    // Whether the item is too good to be used up as a material, because the hero should wear it instead of his current
    // one.
    static bool WouldBeWorn(rk.UserItem ui)
    {
        var target = MakeComposeParent.mainTarget;
        return ui.IS_UPGRADE
            && (ui.ITEM_TYPE_IDX != target.ITEM_TYPE_IDX || ui.ITEM_EQUIP_SCORE_SUM > target.ITEM_EQUIP_SCORE_SUM);
    }

    static bool IsPlain(rk.UserItem ui)
        => ui is { LOCKED_YN: "N", SETTING_TYPE: "NONE", ATTACHED_CRYSTAL_EXIST: false }
            && ui.Row is { IS_MASTERPIECE: "N", LEVELUP_MAT: "Y", ITEM_SUB_TYPE: not "PVP" }
            && ui.LEVEL <= SettingProvider.GlobalSetting.BASE_LEVEL_VALUE
            && ui.TIER <= SettingProvider.GlobalSetting.BASE_TIER_VALUE;
}
