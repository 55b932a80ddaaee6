namespace Larkfield;

// Lists of bag slots for the screens. Layouts call most of these methods by name. Each returns a new list in the order
// of the bag. A filter with two parts separates them by a comma: "WEAPON,RARE".
public partial class ItemDataManager
{
    Dictionary<string, rk.InvenSlot>.ValueCollection MainSlots => getBag(MainBag).Values;
    Dictionary<string, rk.InvenSlot>.ValueCollection CollectionSlots => getBag(CollectionBag).Values;

    static string[] Names(string? list)
        => (list ?? "").Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    static (string First, string Second) Pair(string? filter, char separator = ',')
        => (filter ?? "").Split(separator) is [var first, var second, ..] ? (first, second) : (filter ?? "", "");

    static List<rk.InvenSlot> Copies(IEnumerable<rk.InvenSlot> slots) => [.. slots.Select(slot => slot.copyInvenSlot())];
    List<rk.UserItem> ItemsOf(IEnumerable<rk.InvenSlot> slots) => [.. Owned(slots.Select(slot => slot.ITEM_SEQ))];

    public List<rk.InvenSlot> getInvenSlot() => [.. MainSlots];
    public List<rk.InvenSlot> getCollectionSlot() => [.. CollectionSlots];
    public List<rk.InvenSlot> getTempInvenSlot() => [.. getBag("TEMP").Values];
    public int TempInvenCount() => getBag("TEMP").Count;

    // --- The main bag

    public List<rk.InvenSlot> _getInvenSlotList(string? item_types)
    {
        var types = Names(item_types);
        return Copies(MainSlots.Where(slot => types.Contains(slot.ITEM.ITEM_TYPE)));
    }

    public List<rk.InvenSlot> getInvenSlotListByItemTypes(string? item_types) => _getInvenSlotList(item_types);

    /// <summary>Passes the slots of these item types to `cb`. If the items are out of date, syncs them first.</summary>
    public void getInvenSlotListByItemTypes2(string? item_types, Action<List<rk.InvenSlot>> cb)
        => WhenCurrent(() => cb(_getInvenSlotList(item_types)));

    void WhenCurrent(Action answer)
    {
        if (!ReloadIfStale(answer))
            answer();
    }

    public List<rk.InvenSlot> getInvenSlotListByTabType(string? tab_type)
        => Copies(MainSlots.Where(slot => slot.TAB_TYPE == tab_type));

    /// <summary>Returns the slots of several tabs, from the main bag and the collection bag.</summary>
    public List<rk.InvenSlot> getInvenSlotListByTabTypes(List<string> tab_types) =>
    [
        .. tab_types.Exists(tab => rk.InvenSlot.BigTabOf(tab) == "EQUIP")
            ? getInvenSlot().FindAll(slot => tab_types.Contains(slot.TAB_TYPE)) : [],
        .. tab_types.Exists(tab => rk.InvenSlot.BigTabOf(tab) == "COLLECTION")
            ? getCollectionSlot().FindAll(slot => tab_types.Contains(slot.TAB_TYPE)) : [],
    ];

    public List<rk.InvenSlot> getInvenSlotListByItemTypeGrade(string? tab_type_grade)
    {
        var (tab, grade) = Pair(tab_type_grade);
        return [.. MainSlots.Where(slot => slot.TAB_TYPE == tab && slot.ITEM.ITEM_GRADE == grade)];
    }

    public List<rk.UserItem> getEquipInvenSlotListByItemType(string? item_type)
        => ItemsOf(MainSlots.Where(slot => slot.ITEM.ITEM_TYPE == item_type));

    /// <summary>Returns the items in a tab of the main hero's bag, sorted.</summary>
    public List<rk.UserItem> getInvenSlotListByType(string? tab_type)
        => [.. ItemsOf(MainSlots.Where(slot => slot.TAB_TYPE == tab_type)).Order()];

    /// <summary>Returns the slots of one or more tabs whose items can be given to an NPC. `cb` is ignored, because the
    /// result is returned at once.</summary>
    public List<rk.InvenSlot> getPresentInvenSlotListByTabType(string? tab_type, Action? cb = null)
    {
        var slots = tab_type?.Contains(',') == true ? getInvenSlotListByTabTypes([.. Names(tab_type)])
            : getInvenSlotListByTabType(tab_type);
        return Copies(
            slots.Where(slot => slot is { ITEM.NPC_PT: > 0, USER_ITEM: { LOCKED_YN: "N", SETTING_IDX_DP: "NOT_EQUIPPED" } }
            && getCrystalCountOnItem(slot.ITEM_SEQ) == 0));
    }

    // --- The bag of costumes, pets and rides

    public List<rk.UserItem> getInvenSlotCollectionListByType(string? tab_type) => ItemsOf(_getCollectionInvenSlotList(tab_type));
    public List<rk.UserItem> getCollectionListByItemType(string? tab_type) => getInvenSlotCollectionListByType(tab_type);
    public List<rk.InvenSlot> getInvenSlotCollectionListByTabType(string? tab_type) => _getCollectionInvenSlotList(tab_type);

    public List<rk.InvenSlot> _getCollectionInvenSlotList(string? tab_type)
        => [.. CollectionSlots.Where(slot => slot.TAB_TYPE == tab_type).Order()];

    public void getInvenSlotCollectionListByType2(string? tab_type, Action<List<rk.InvenSlot>> cb)
        => WhenCurrent(() => cb(_getCollectionInvenSlotList(tab_type)));

    public List<rk.InvenSlot> getInvenSlotCollectionListByTabAndGrade(string? tabtype_grade)
    {
        var (tab, grade) = Pair(tabtype_grade);
        return _getCollectionInvenSlotList(tab).FindAll(slot => slot.ITEM.ITEM_GRADE == grade);
    }

    // --- Slots selected for a bulk sale

    public List<rk.InvenSlot> getInvenSlotListInSelectedList() => AutoFunctionParent.selectList;

    public int getInvenSlotCntByInvenKey(string? inven_key)
        => AutoFunctionParent.selectList.Find(slot => slot.INVEN_KEY == inven_key)?.ITEM_CNT ?? 0;

    // --- New items, for the red notification dots

    internal List<rk.InvenSlot> GetInvenForCheck() => MainHero == null ? [] : [.. MainSlots, .. CollectionSlots];

    bool HasNew(Predicate<rk.InvenSlot> where) => GetInvenForCheck().Exists(slot => slot.IS_NEW && where(slot));

    public bool haveNewItem() => HasNew(_ => true);
    public bool haveNewItemByBigTabType(string? big_tabtype) => HasNew(slot => slot.BIG_TAB_TYPE == big_tabtype);
    public bool haveNewItemByTabType(string? tabtype) => HasNew(slot => slot.TAB_TYPE == tabtype);
    public bool haveNewItemByItemType(string? itemtype) => HasNew(slot => slot.ITEM.ITEM_TYPE == itemtype);

    /// <summary>Whether there are new items for the forge screens ("SMELT") or the composing screens
    /// ("COMPOSE").</summary>
    public bool haveNewItem(string? c_type) => HasNewFor(c_type, _ => true);
    public bool haveNewItemByTypeAndTabType(string? c_type, string? tab_type)
        => HasNewFor(c_type, slot => slot.TAB_TYPE == tab_type);

    bool HasNewFor(string? screens, Predicate<rk.InvenSlot> where) => screens switch
    {
        "SMELT" => HasNew(slot => slot.IS_SMELT_TAB_TYPE && where(slot)),
        "COMPOSE" => HasNew(slot => slot.IS_COMPOSE_TAB_TYPE && where(slot)),
        _ => false,
    };

    public bool haveNewPresentInvenSlotListByTabType(string? tab_type)
        => getPresentInvenSlotListByTabType(tab_type).Exists(slot => slot.IS_NEW);
}
