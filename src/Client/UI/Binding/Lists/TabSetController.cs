namespace Larkfield;

/// <summary>A rule for a group of tabs: after the player has chosen one of those in `FilterList`, the tab `DefaultTab`
/// is selected when the group is next shown.</summary>
[LayoutData]
public class TabSetter
{
    public string DefaultTab = "";
    public string[] FilterList = [];
}

/// <summary>Coordinates the tab groups of an item screen. When the player closes the screen, all groups return to their
/// initial tabs.</summary>
public class TabSetController : Component
{
    public TabSetter[]? TabSetter;
    public SmeltPopupController? popupController;
    [State] public string sub_tab = "";
    readonly Dictionary<string, string> TabDefaultSetterDic = [], TabSetterDic = [];

    protected override void OnCreated()
    {
        foreach (var row in TabSetter ?? [])
            foreach (var filter in row.FilterList)
                TabSetterDic.TryAdd(filter, row.DefaultTab);
        foreach (var tabs in Object.GetComponentsBelow<VLTabManager>(includeInactive: true))
        {
            tabs.Init();   // The tab managers on child objects haven't initialised themselves yet.
            TabDefaultSetterDic.TryAdd(tabs.tabGroup, tabs.now_tabKey);
        }
    }

    protected override void OnDisabled()
    {
        if (World.IsQuitting)
            return;
        if (GetComponentAbove<MainSceneItem>() is not { IsCovered: true })
            foreach (var (group, tab) in TabDefaultSetterDic)
                VLTabManager.setTabMenu(group, tab);
        MakeComposeParent.tabName = "";
    }

    public void TabSet(VLTabManager? mng)
    {
        if (mng.Alive())
            MakeComposeParent.tabName = mng.now_tabKey;
    }

    public void SetSubTab(VLTabManager mng)
    {
        sub_tab = mng.now_tabKey;
        VLTabManager.setTabMenu(mng.tabGroup, FindBenTabName(sub_tab));
    }

    public string FindBenTabName(string now_tabkey) => TabSetterDic.GetValueOrDefault(now_tabkey, now_tabkey);

    public void ShowAutoSell()
    {
        if (!ItemProvider.IsNullOrEmpty(MakeComposeParent.mainTarget))
        {
            PopupManager.ToastAlert(L.T("아이템 등록 중에는 사용할 수 없습니다.")!, "ToastAlertPopup", 2, false, false);
            return;
        }
        if (popupController.Alive())
            popupController.CloseAll();
        PopupManager.showPopup("AutoSellPopup2");
    }

    /// <summary>Shows the number of items in the bag (`inv`) or, on the tabs for skins, pets and mounts, in the
    /// collection (`col`).</summary>
    public void setInvenSize(SceneObject inv, SceneObject col)
    {
        var isCollection = sub_tab is "SKIN" or "PET" or "RIDE";
        inv.SetActive(!isCollection);
        col.SetActive(isCollection);
    }
}
