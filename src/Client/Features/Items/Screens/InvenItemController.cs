namespace Larkfield;

/// <summary>Fills the tabs of a bag, each when it is first opened. The `VLEventParam` on each grid names the item types
/// to show or, for the collection bag, the tab.</summary>
public class InvenItemController : Component
{
    // Delay before the first tab is drawn, in seconds, so that the screen appears first.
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

    /// <summary>Redraws the current tab and scrolls to the start of the list.</summary>
    public void redrawTab()
    {
        var shown = now_tab;
        now_tab = "";
        tabInvenListDic.Clear();
        setTab(shown);
    }

    /// <summary>Redraws the current tab after the player's items have changed, and leaves in place what the player
    /// sees.</summary>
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
            tabInvenListDic[tab] = slots.ConvertAll(slot => slot.copyInvenSlot());
            if (keepsPlace)
                grid.KeepInPlace(Fill);
            else
                Fill();
        }

        void Fill() => grid.setData(tabInvenListDic[tab], false);
    }
}

/// <summary>Shows how full a bag is. Its buttons buy more slots.</summary>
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

/// <summary>Removes the "new" marks of the tabs that were opened, when the screen is closed.</summary>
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
        items.Fire("onItemListRedraw");   // The items are no longer new, so let the menu update its red dots.
    }
}
