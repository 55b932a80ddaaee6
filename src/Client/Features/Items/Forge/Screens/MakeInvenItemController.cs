namespace Larkfield;

/// <summary>Fills the grid of a tab with copies of the owned items when the tab is first opened. The `VLEventParam`
/// beside each grid lists the item types to show.</summary>
[UnusedHere]
public class MakeInvenItemController : Component
{
    const float FirstDelay = 0.1f;

    public TabGridLinker2[]? TabGridList;

    readonly Dictionary<string, List<rk.UserItem>> tabInvenListDic = [];
    bool first = true;
    string now_tab = "";

    protected override void OnEnabled()
    {
        first = true;
        tabInvenListDic.Clear();
    }

    public void setTab(string tabName)
    {
        if (tabName == now_tab || TabGridList?.FirstOrDefault(link => link.TabName == tabName) is not { } tab)
            return;
        now_tab = tabName;
        if (tabInvenListDic.ContainsKey(tabName))
            return;
        if (first)
            VLUtil.Invoke2(this, () => Draw(tab), FirstDelay, "");
        else
            Draw(tab);
        first = false;
    }

    public void redrawTab()
    {
        var shown = now_tab;
        tabInvenListDic.Clear();
        now_tab = "";
        setTab(shown);
    }

    void Draw(TabGridLinker2 tab)
    {
        if (!tab.GridMapper.Alive() || MainDataManager.itemMgr is not { } items)
            return;
        var types = tab.GridMapper.Object.GetComponent<VLEventParam>().OrNull()?.StringValue;
        var owned = tab.IsCollection ? items.getInvenSlotCollectionListByType(types) : items.getInvenSlotListByType(types);
        tabInvenListDic[tab.TabName] = owned.ConvertAll(ui => ui.clone());
        tab.GridMapper.setData(tabInvenListDic[tab.TabName], false);
        if (tab.GridMapper.Object.GetComponent<UIGrid>() is { } grid)
            VLUtil.ResetPosition(grid);
    }
}
