namespace Larkfield;

// A state of an item popup, with the objects that are shown in it.

[LayoutData]
public class STATUS
{
    public string scene_name = "";
    public SceneObject?[]? obj;
}

/// <summary>Shows one of several groups of objects in an item popup: the one whose `scene_name` equals
/// `cur_status`.</summary>
[UnusedHere]
public class UserItemPopupController : Component
{
    public string cur_status = "";
    public STATUS[] refStstus = [];

    protected override void OnEnabled() => setStatus();

    public void setStatus()
    {
        foreach (var status in refStstus)
            status.obj.Show(status.scene_name == cur_status);
    }
}

/// <summary>Shows the mount button if the player has a mount to ride.</summary>
[UnusedHere]
public class RideBtnController : Component
{
    public SceneObject? RideBtn;

    protected override void OnEnabled() => checkRideBtn();

    public void checkRideBtn() => RideBtn.OrNull()?.SetActive(
        MainDataProvider.getDisplayConditionProvider()?.RideTutorial() == true || MainDataManager.unitMgr?.HasRide() == true);
}

/// <summary>Shows one object while any item is selected, and another while none is.</summary>
[UnusedHere]
public class ItemExistChecker : Component
{
    public SceneObject? EnableObj, DisableObj;
    [State] public bool activated;

    protected override void OnEnabled() => CheckItemExist();

    public void CheckItemExist()
    {
        activated = MainDataManager.itemMgr?.getSelectedItemListCnt() > 0;
        EnableObj.OrNull()?.SetActive(!activated);
        DisableObj.OrNull()?.SetActive(activated);
    }
}

[LayoutData]
[UnusedHere]
public class InvenType
{
    public InvenTabType InvenName;
    public SceneObject?[]? InvenLayer;
}

/// <summary>Switches between the two layouts of the bag. `ItemDataManager` remembers the choice.</summary>
[UnusedHere]
public class ItemInvenTypeController : Component
{
    public InvenType[] invenTypes = [];
    [State] public InvenTabType now_TabType;

    protected override void OnEnabled()
    {
        now_TabType = MainDataManager.itemMgr!.INVEN_TAB_TYPE;
        setTabLayer();
    }

    public void setTabLayer()
    {
        foreach (var layout in invenTypes)
            layout.InvenLayer.Show(layout.InvenName == now_TabType);
    }

    public void SetTab()
    {
        MainDataManager.itemMgr!.INVEN_TAB_TYPE = now_TabType = now_TabType == InvenTabType.TYPE_5
            ? InvenTabType.TYPE_3 : InvenTabType.TYPE_5;
        setTabLayer();
    }
}
