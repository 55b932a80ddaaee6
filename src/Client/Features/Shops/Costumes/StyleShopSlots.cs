namespace Larkfield;

/// <summary>A costume in the shop's grids. A click shows it on the model.</summary>
public class StyleShopItemSlotController : Component, ISelectableSlot
{
    public SceneObject? SelectedLayer;
    [State] public StyleShopController? shopController;
    [State] public DataMapper? dm;
    [State] public GridMapper? grid;

    protected override void OnCreated()
    {
        (shopController, grid) = (GetComponentAbove<StyleShopController>(), GetComponentAbove<GridMapper>());
        dm = GetComponent<DataMapper>();
    }

    protected override void OnStarted()
    {
        if (dm.OrNull()?.getData<rk.UserItem>() is { EQUIPED_IN_STYLE_SHOP: true })
            MainDataManager.itemMgr!.FIRST_ITEM_INFO = this;
    }

    public void OnClickDelegate()
    {
        if (!shopController.Alive())
            Log.Error("No Hero Equip Controller");
        else if (!dm.Alive())
            Log.Error("No Data Mapper");
        else if (dm.getData<rk.UserItem>() is { } ui)
        {
            shopController.Selected(ui);
            if (!grid.Alive() || ReferenceEquals(grid.SelectedSlot, this))
                return;
            shopController.EndSelectedSlot(this);
            grid.SelectedSlot = this;
            SetEnd();
        }
    }

    public void OnSelected(bool flag) => SelectedLayer.OrNull()?.SetActive(flag);
    public void SetEnd() => dm.OrNull()?.reloadData();
}

/// <summary>A node of the shop's category tree. A click opens the category.</summary>
[UnusedHere]
public class StyleShopNodeController : Component
{
    public void setSubCategory(SceneObject? nodeObj)
    {
        if (nodeObj.OrNull()?.GetComponent<DataMapper>().OrNull()?.getData<rk.TreeviewNode>() is not { } node
            || (this.Bound<rk.Category>() ?? node.DATA_OBJECT as rk.Category) is not { } category
            || GetComponentAbove<StyleShopController>() is not { } shop || !shop.Alive())
            return;
        var chosen = !node.HAS_CHILD ? category
            : MainDataProvider.getCategoryProvider()?.getFirstSubCategory("STYLE_SHOP", category.CATEGORY_IDX);
        if (chosen?.TARGET_KEY is { } key)
            shop.DrawCollection(key);
    }
}
