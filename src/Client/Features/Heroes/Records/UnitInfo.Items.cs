using Larkfield;

namespace rk;

// The hero's equipment and inventory. Each property returns a new list.
public partial class UnitInfo
{
    static ItemDataManager? Items => MainDataManager.itemMgr;

    static List<ItemSetEffect> EffectsOf(List<UserItem> items)
        => MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(items) ?? [];

    public List<UserItem> EQUIP_SET_ITEM_LIST => [.. (Heroes?.getUnitEquipSet(EQUIP_SETTING_IDX, $"{HERO_IDX}") ?? [])
        .Select(entry => Items?.getUserItemInfo(entry.ITEM_SEQ)).OfType<UserItem>()];
    public List<ItemSetEffect> EQUIP_SET_EFF_LIST => EffectsOf(EQUIP_SET_ITEM_LIST);

    /// <summary>The equipped items of another player, the one whose profile is open.</summary>
    public List<UserItem> OTHER_USER_EQUIP_SET_ITEM_LIST
        => [.. MainDataManager.userInfoMgr?.SELECTED_USER?.LEADER_UNIT_INFO?.ITEM_LIST ?? []];

    public List<UserItem> RUNE_ITEM_LIST => Items?.getEquipRuneList(UNIT_SEQ) ?? [];
    public List<ItemSetEffect> RUNE_SET_EFF_LIST => EffectsOf(RUNE_ITEM_LIST);
    public int RUNE_SET_EFF_CNT => RUNE_SET_EFF_LIST.Count;

    /// <summary>The summed options of the equipped runes. Uses new records, so the table rows stay unchanged.</summary>
    public List<ItemOption> RUNE_LIST => [.. from rune in RUNE_ITEM_LIST
                                             from option in rune.Row.ITEM_OPTION_LIST ?? []
                                             group (option, rune.Row.SORT_ORDER) by option.ITEM_OPT_TYPE_IDX into same
                                             orderby same.First().SORT_ORDER
                                             select new ItemOption
                                             {
                                                 ITEM_OPT_TYPE_IDX = same.Key,
                                                 OPT_VALUE = same.Sum(one => one.option.OPT_VALUE),
                                                 SORT_ORDER = same.First().SORT_ORDER,
                                             }];
    public int RUNE_LIST_CNT => RUNE_LIST.Count;

    // --- Inventory space. The used slots are always those of the main hero.

    static int Slots => Items?.getInvenSlotSize() ?? 0;
    static int CollectionSlots => Items?.getCollectionInvenItemList("").Count ?? 0;
    long Room(string bag) => MainDataManager.userInfoMgr?.getUserResource(bag + HERO_IDX).ALL_AMT ?? 0;

    public string HERO_INVEN_INFO => $"{Slots} / {Room("INV_")}";
    public bool HERO_INVEN_FULL => Slots >= Room("INV_");
    public string HERO_COLLECTION_INVEN_INFO => $"{CollectionSlots} / {Room("COL_")}";
    public bool HERO_COLLECTION_INVEN_FULL => CollectionSlots >= Room("COL_");
}
