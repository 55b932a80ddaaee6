namespace Larkfield;

// Finds the player's items, for example by id or by type.
public partial class ItemDataManager
{
    public int SELECTED_HERO_IDX_IN_STYLE_SHOP;

    /// <summary>The item that the player has selected in the costume shop. The next field, `FIRST_ITEM_INFO`, is the
    /// slot of the item that the preview model wore when the list was opened.</summary>
    public rk.UserItem? SELECT_ITEM_IN_STYLE_SHOP;
    public StyleShopItemSlotController? FIRST_ITEM_INFO;

    /// <summary>The items worn by the preview model in the costume shop.</summary>
    public List<rk.UserItem> EQUIP_LIST_IN_STYLE_SHOP = [];

    public rk.UserItem? getUserItemInfo(long item_seq) => userItemDic.GetValueOrDefault(item_seq);

    /// <summary>Returns the player's items with this ITEM_IDX, or null if he has none. Don't change the list, because
    /// the manager uses it too.</summary>
    public List<rk.UserItem>? getUserItemListByItemIdx(int item_idx) => invenItemDic.GetValueOrDefault(item_idx);

    public int getUserItemCount(int item_idx) => getUserItemListByItemIdx(item_idx)?.Sum(owned => owned.ITEM_CNT) ?? 0;

    /// <summary>Returns how many of an item are in a bag. Without `inven_type`, the main hero's bag is used.</summary>
    public int getUserItemCountByInvenType(int item_idx, string? inven_type)
    {
        var bag = string.IsNullOrEmpty(inven_type) ? MainBag : inven_type;
        return getUserItemListByItemIdx(item_idx)?.Sum(owned => owned.INVEN_TYPE == bag ? owned.ITEM_CNT : 0) ?? 0;
    }

    /// <summary>Returns an owned item of this kind that the main hero doesn't wear, or null. If there are several,
    /// returns the last one.</summary>
    public rk.UserItem? getUserItemInfoByItemIdx(int item_idx)
        => userItemList.FindLast(owned => owned.ITEM_IDX == item_idx && Heroes?.IsInMainEquipSet(owned.ITEM_SEQ) != true);

    // --- All items, and items by type

    /// <summary>Returns all owned items. The list is the manager's own, not a copy.</summary>
    public List<rk.UserItem> getItemList() => userItemList;

    /// <summary>Returns the items of the types in `key`, such as "BODY,LEG". If `key` is empty, returns the list in
    /// which the manager keeps all items, not a copy.</summary>
    public List<rk.UserItem> getItemListByType(string? key)
        => string.IsNullOrEmpty(key) ? userItemList : getItemListByType(Names(key).Select(TypeId).Where(id => id != 0));

    public List<rk.UserItem> getItemListByType(IEnumerable<int> type_idxes)
    {
        var ids = type_idxes.ToHashSet();
        return userItemList.FindAll(owned => ids.Contains(owned.ITEM_TYPE_IDX));
    }

    public List<rk.UserItem> getItemListByType(int type_idx) => userItemList.FindAll(owned => owned.ITEM_TYPE_IDX == type_idx);
    public List<rk.UserItem> getItemListByHero(int hero_idx, string? key) => getItemListByType(key);
    public List<rk.UserItem> getInvenItemList(string? key) => InBag(MainBag, getItemListByType(key));
    public List<rk.UserItem> getCollectionInvenItemList(string? key) => InBag(CollectionBag, getItemListByType(key));

    static int TypeId(string type) => MainDataProvider.getGuidProvider()?.getInfoByKey2(type) ?? 0;
    static List<rk.UserItem> InBag(string bag, List<rk.UserItem> items) => items.FindAll(owned => owned.INVEN_TYPE == bag);
    List<rk.UserItem> InMainBag(Predicate<rk.UserItem> where) => InBag(MainBag, userItemList).FindAll(where);

    /// <summary>Returns copies of the items in the main bag that belong to a tab.</summary>
    public List<rk.UserItem> getUserItemByTabAndSubType(string tab_type)
        => InMainBag(owned => owned.Row.ServesTab(tab_type)).ConvertAll(owned => owned.clone());

    public List<rk.UserItem> getRandOptionItemList()
        => ItemsOf(MainSlots.Where(slot => item_rand_opt_list_dic.ContainsKey(slot.ITEM_SEQ)));

    /// <summary>Returns the player's items of a type, in the order that he has chosen for his items. Leaves out items
    /// of the highest grade.</summary>
    public List<rk.UserItem> getItemInvenListByItemType(string? type)
        => [.. userItemList.Where(owned => owned.Row.ITEM_TYPE == type && owned.Row.ITEM_NEXT_GRADE != "MAX_GRADE").Order()];

    // --- Potions

    /// <summary>Returns the potions in the main bag that have one of these use types. Without a type, returns all items
    /// that the player owns.</summary>
    public List<rk.UserItem> getPotionListByUseType(string? use_types) => string.IsNullOrEmpty(use_types) ? userItemList :
    [
        .. from owned in InMainBag(owned => owned.Row.ITEM_TYPE == "POTION" && owned.ITEM_CNT != 0)
           from use in Names(use_types)
           where owned.Row.USE_TYPE == use
           select owned,
    ];

    /// <summary>Returns the table rows of all potions with these use types, owned or not.</summary>
    public List<rk.Item> getPotionListByUseType2(string? use_types) => string.IsNullOrEmpty(use_types) ? [] :
    [
        .. from row in MainDataProvider.getItemProvider()?.getInfoByItemType("POTION") ?? []
           from use in Names(use_types)
           where row.USE_TYPE == use
           select row,
    ];

    // --- Lists of costumes

    public List<rk.Item> getSkinItemList()
        => MainDataProvider.getGachaProvider()?.getAvailItemListByGachaIdx(TypeId("SKIN_COMPOSE")) ?? [];

    public List<rk.UserItem> GetEquipSkinList() => MainHero is { } hero ? WornIn(hero.HERO_IDX, CollectionSetting) : [];

    /// <summary>Returns the costumes of a type for the shop: the one that the hero wears, and a sample of each other
    /// one.</summary>
    public List<rk.UserItem> getStyleShopItemListByItemType(string item_type)
    {
        var list = GetEquipSkinList().FindAll(owned => owned.Row.ITEM_TYPE == item_type);
        var hero = MainHero?.HERO_IDX ?? SELECTED_HERO_IDX_IN_STYLE_SHOP;
        foreach (var row in MainDataProvider.getItemProvider()?.getItemListInStyleShop(hero, item_type) ?? [])
            if (!list.Exists(listed => listed.Row.ITEM_NAME == row.ITEM_NAME))
                list.Add(new()
                {
                    ITEM = row, ITEM_IDX = row.ITEM_IDX, ITEM_TYPE_IDX = row.ITEM_TYPE_IDX, ITEM_GRADE = row.GRADE, ITEM_SEQ = 1,
                });
        return [.. list.OrderBy(listed => listed.Row.SORT_ORDER)];
    }
}
