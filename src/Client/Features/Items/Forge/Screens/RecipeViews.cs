namespace Larkfield;

/// <summary>Shows each material of a recipe in a slot.</summary>
public class ShowRecipeMaterialsController : Component
{
    public DataMapper? Material1, Material2, Material3, Material4, Material5, Material6, Material7;

    public void setData(rk.Recipe? rcp)
    {
        if (rcp == null)
            return;
        DataMapper?[] slots = [Material1, Material2, Material3, Material4, Material5, Material6, Material7];
        foreach (var (place, slot) in slots.Index())
        {
            var material = rcp.MATERIAL_LIST.ElementAtOrDefault(place) ?? ItemProvider.EMPTY;
            slot.OrNull()?.setData(material);
            slot.OrNull()?.Object.SetActive(material.ITEM_IDX != 0);
        }
        Object.GetComponentBelow<UIGrid>(includeInactive: true).OrNull()?.Reposition();
    }

    public void reloadData()
    {
        var dm = Object.GetComponent<DataMapper>();
        dm.OrNull()?.reloadData();
        setData(dm.OrNull()?.getData<rk.Recipe>());
    }
}

/// <summary>Opens and closes a panel with the recipe of the item bound to this object.</summary>
[UnusedHere]
public class ItemRecipeInfoController : Component
{
    public SceneObject? RecipeLayer;

    protected override void OnDisabled() => RecipeLayer.OrNull()?.SetActive(false);

    public void showRecipe()
    {
        if (!RecipeLayer.Alive())
            return;
        RecipeLayer.SetActive(!RecipeLayer.ActiveSelf);
        if (RecipeLayer.ActiveSelf && this.Bound<rk.UserItem>() is { } owned)
            setRecipe(owned.Row);
    }

    public void setRecipe(rk.Item item) => RecipeLayer.OrNull()?.GetComponent<DataMapper>().OrNull()?.setData(item);
}

/// <summary>A material in the panel of `ItemRecipeInfoController`. If it is gear, a click shows its own
/// recipe.</summary>
[UnusedHere]
public class RecipeMaterialInfoController : Component
{
    public void setRecipe()
    {
        if (this.Bound<rk.Item>() is { ITEM_TYPE_DP: "EQUIP" } gear)
            GetComponentAbove<ItemRecipeInfoController>().OrNull()?.setRecipe(gear);
    }
}
