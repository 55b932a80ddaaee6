namespace Larkfield;

/// <summary>Fills the tabs of a bag, each when it is first looked at. A VLEventParam beside each grid names its item
/// types, or for the collection bag its tab.</summary>
public class InvenItemController : Component
{
    // Seconds until the first tab is drawn, when the screen is up.
    const float FirstDrawDelay = 0.1f;

    public TabGridLinker[] TabGridList = [];
    public bool is_collection;

    readonly Dictionary<string, List<rk.InvenSlot>> tabInvenListDic = [];
    bool first = true;
    string now_tab = "";

    protected override void OnEnabled()
    {
        first = true;
        redrawTab();
    }

    public TabGridLinker? getTabGrid(string tabName) => Array.Find(TabGridList, linker => linker.TabName == tabName);

    public void setTab(string tabName)
    {
        if (getTabGrid(tabName) == null || tabName == now_tab)
            return;
        now_tab = tabName;
        if (tabInvenListDic.ContainsKey(tabName))
            return;
        if (first)
            VLUtil.Invoke2(this, () => Draw(tabName, keepsPlace: false), FirstDrawDelay, "");
        else
            Draw(tabName, keepsPlace: false);
        first = false;
    }

    /// <summary>Redraws the tab from the start of the list.</summary>
    public void redrawTab()
    {
        var shown = now_tab;
        now_tab = "";
        tabInvenListDic.Clear();
        setTab(shown);
    }

    /// <summary>Redraws the tab after a sync, without scrolling.</summary>
    public void RefreshTab()
    {
        tabInvenListDic.Clear();
        Draw(now_tab, keepsPlace: true);
    }

    void Draw(string tab, bool keepsPlace)
    {
        if (getTabGrid(tab)?.GridMapper is not { } grid || !grid.Alive())
            return;
        var filter = grid.GetComponent<VLEventParam>().OrNull()?.StringValue;
        if (is_collection)
            MainDataManager.itemMgr!.getInvenSlotCollectionListByType2(filter, Show);
        else
            MainDataManager.itemMgr!.getInvenSlotListByItemTypes2(filter, Show);

        void Show(List<rk.InvenSlot> slots)
        {
            if (!grid.Alive())
                return;
            var view = grid.GetComponentAbove<ScrollView>();
            var place = view.OrNull()?.Transform.LocalPosition ?? default;
            grid.setData(tabInvenListDic[tab] = slots.ConvertAll(slot => slot.copyInvenSlot()), false);
            if (!keepsPlace || !view.Alive())
                return;
            view.MoveRelative(place - view.Transform.LocalPosition);
            view.RestrictWithinBounds(true);
        }
    }
}

/// <summary>Shows how full a bag is, with buttons that buy slots.</summary>
public class InvenInfoController : Component
{
    public Label? InvenCntLabel;
    public bool is_collection;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnEnabled() => setInvenInfo();

    public void setInvenInfo() => InvenCntLabel.OrNull()?.text = is_collection
        ? $"{Items.getCollectionSlot().Count}/{ItemDataManager.Capacity(ItemDataManager.CollectionBag)}"
        : $"{Items.getInvenSlotSize()}/{ItemDataManager.Capacity("INV")}";

    public void extendInven() => Items.extendHeroInven();
    public void extendStorageInven() => Items.extendInven();
    public void extendCollectionInven() => Items.extendCollectionInven();
    public void showTempInven() { }
    public void deleteInven() => Log.Error("No Use API");
}

/// <summary>Takes the new marks off the tabs that were looked at, when its screen is left.</summary>
public class UpdateItemListHandler : Component
{
    List<VLTabManager> manager = [];

    protected override void OnCreated()
        => manager = Object.GetComponentsBelow<VLTabManager>(includeInactive: true).FindAll(tabs => tabs.CheckUpdatedTab);

    protected override void OnDisabled()
    {
        var seen = manager.SelectMany(tabs => tabs.OpenedTabList).ToList();
        manager.ForEach(tabs => tabs.OpenedTabList.Clear());
        if (seen.Count == 0 || MainDataManager.itemMgr is not { } items)
            return;
        items.UpdateItemListToOld(seen);
        items.Fire("onItemListRedraw");   // so that the red dots of the menu are hidden
    }
}
