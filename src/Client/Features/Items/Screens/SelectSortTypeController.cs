using SortOrder = Larkfield.RollingGridMapper.SortOrder;

namespace Larkfield;

[UnusedHere]
public enum SORT_TAB { GRADE, TYPE, POWER, LEVEL, TIER, MAX_TIER }

/// <summary>A button of the sort popup, with the marker that shows that it is selected.</summary>
[LayoutData]
public class SORT_TYPE
{
    public SORT_TAB tabName;
    public SceneObject? obj, selected;

    /// <summary>The sort criterion that this button selects. If empty, the name of `tabName` is used.</summary>
    public string parseString = "";

    public string Key => parseString == "" ? $"{tabName}" : parseString;
}

[LayoutData]
public class ORDER_TYPE
{
    public SortOrder sortOrder;
    public SceneObject? obj, selected;
}

/// <summary>Selects the sort order of all item lists. The choice lasts until the next scene is loaded.</summary>
public class SelectSortTypeController : Component
{
    public SORT_TYPE[] tabList = [];
    public ORDER_TYPE[] orderList = [];

    string temp_tab = "";
    SortOrder temp_order = SortOrder.Descend;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnCreated()
    {
        foreach (var key in tabList)
            key.obj.OrNull()?.GetOrAddComponent<UIButtonHandler>().handler = () => Choose(key.Key, temp_order);
        foreach (var order in orderList)
            order.obj.OrNull()?.GetOrAddComponent<UIButtonHandler>().handler = () => Choose(temp_tab, order.sortOrder);
        VLSceneManager.addOnSceneLoadDone(Forget);
    }

    static void Forget()
    {
        if (MainDataManager.itemMgr is { } items)
            (items.sortTab, items.sortOrder) = ("", SortOrder.None);
    }

    protected override void OnEnabled() => Choose(
        Items.sortTab != "" ? Items.sortTab : SettingProvider.GlobalSetting.SORT_ORDER_ITEM?.FirstOrDefault() ?? "",
        Items.sortOrder == SortOrder.None ? SortOrder.Descend : Items.sortOrder);

    void Choose(string tab, SortOrder direction)
    {
        (temp_tab, temp_order) = (tab, direction);
        foreach (var key in tabList)
            key.selected.OrNull()?.SetActive(key.Key == tab);
        foreach (var order in orderList)
            order.selected.OrNull()?.SetActive(order.sortOrder == direction);
    }

    public void ApplySort()
    {
        (Items.sortTab, Items.sortOrder) = (temp_tab, temp_order);
        Items.Fire("onItemSortOrderChanged");
        PopupManager.close(Object);
    }
}
