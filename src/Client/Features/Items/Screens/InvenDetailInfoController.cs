namespace Larkfield;

/// <summary>Shows the details of one bag slot and its item.</summary>
public class InvenDetailInfoController : Component
{
    public DataMapper? InvenInfoMapper, UserItemMapper;

    rk.InvenSlot slot = new(-1);
    bool curRecipeSortOpt = true;

    protected override void OnEnabled() => setDetailInfo(new(-1));

    public void setDetailInfo(rk.InvenSlot? shown)
    {
        if (shown == null)
            return;
        (slot = shown).RECIPE_SORT_OPT = curRecipeSortOpt;
        InvenInfoMapper.OrNull()?.setData(slot);
        if (slot.USER_ITEM.ITEM_SEQ != 0)
            UserItemMapper.OrNull()?.setData(slot.USER_ITEM);
    }

    /// <summary>Updates the details after the bag has changed. If the player has no more items of the displayed kind,
    /// shows an empty slot.</summary>
    public void refreshDetailInfo() => setDetailInfo(MainDataManager.itemMgr!.getInvenSlotListByItemTypes(slot.ITEM.ITEM_TYPE)
        .Find(other => other.ITEM_IDX == slot.ITEM_IDX) ?? new(-1));

    public void setSortOption()
    {
        curRecipeSortOpt = !slot.RECIPE_SORT_OPT;
        setDetailInfo(slot);
    }
}

/// <summary>A list that stores the tapped item as the item manager's selected item.</summary>
[UnusedHere]
public class HeroItemListController : ListController
{
    public override bool listItemClicked(object?[] param)
    {
        Log.Error($"LISTITEMCLICKED {param.Length}");
        if (param.Length == 0)
            return base.listItemClicked(param);
        MainDataManager.itemMgr!.SELECTED_ITEM = param[0] as rk.UserItem;
        return false;
    }
}
