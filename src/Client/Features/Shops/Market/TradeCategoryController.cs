namespace Larkfield;

/// <summary>The market's category tree.</summary>
public class TradeCategoryController : Component
{
    const string Tree = "TRADE";

    public VLTreeview? treeview;

    protected override void OnStarted() => DrawCategory();

    public void DrawCategory()
    {
        if (!treeview.Alive() || MainDataProvider.getCategoryProvider()?.getCategoryIdxDicByType(Tree) is not { } tree)
            return;
        var nodes = new Dictionary<long, List<rk.TreeviewNode>>();
        foreach (var row in tree.Values.SelectMany(rows => rows))
            VLUtil.AddDicList(nodes, (long)row.PARENT_CATEGORY_IDX,
                treeview.getNewNode(row.PARENT_CATEGORY_IDX, row.CATEGORY_IDX, row.CATEGORY_TITLE ?? "", row));
        treeview.setMultiDepthTreeview(nodes);
    }
}

/// <summary>A node of the category tree. A click searches the market for its items.</summary>
public class TradeNodeController : Component
{
    static rk.Category? CategoryOf(rk.TreeviewNode? node) => node?.DATA_OBJECT as rk.Category;

    TradeListController? List => GetComponentAbove<TradeListController>();

    /// <summary>Called when the player clicks a top-level category of the market. Only the category for all items
    /// starts a search.</summary>
    public void setMainCategory()
    {
        if (CategoryOf(this.Bound<rk.TreeviewNode>()) is { CATEGORY_IDX: 0 } all)
            List.OrNull()?.SearchTradeListByCategory(all);
    }

    public void setSubCategory(SceneObject? nodeObj)
    {
        if (nodeObj.OrNull()?.GetComponent<DataMapper>().OrNull()?.getData<rk.TreeviewNode>() is not { } node
            || CategoryOf(node) is not { } category || List is not { } list || !list.Alive())
            return;
        var chosen = !node.HAS_CHILD ? category
            : MainDataProvider.getCategoryProvider()?.getFirstSubCategory("TRADE", category.CATEGORY_IDX);
        if (chosen != null)
            list.SearchTradeListByCategory(chosen);
    }
}
