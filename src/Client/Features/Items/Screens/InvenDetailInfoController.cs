namespace Larkfield;

/// <summary>A panel that shows one slot of the bag and its item.</summary>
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

    /// <summary>Shows what is left of the same item, or nothing.</summary>
    public void refreshDetailInfo() => setDetailInfo(MainDataManager.itemMgr!.getInvenSlotListByItemTypes(slot.ITEM.ITEM_TYPE)
        .Find(other => other.ITEM_IDX == slot.ITEM_IDX) ?? new(-1));

    public void setSortOption()
    {
        curRecipeSortOpt = !slot.RECIPE_SORT_OPT;
        setDetailInfo(slot);
    }
}

/// <summary>A list whose touched item becomes the manager's selected one.</summary>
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
