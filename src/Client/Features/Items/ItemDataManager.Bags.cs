using RC;

namespace Larkfield;

// The owned items, grouped into bag slots, and the free space in the bags.
public partial class ItemDataManager
{
    // The slots of each bag. The outer key is the bag's name, the inner one the slot's.
    Dictionary<string, Dictionary<string, rk.InvenSlot>> type_slot_map = [];

    // The owned items of all bags by ITEM_IDX.
    Dictionary<int, List<rk.UserItem>> invenItemDic = [];

    /// <summary>Returns the slots of a bag, by their `INVEN_KEY`. If the items are out of date, reloads them and
    /// returns an empty bag; call this again on the event `onItemListRedraw`.</summary>
    public Dictionary<string, rk.InvenSlot> getBag(string? inven_type)
        => ReloadIfStale(null) ? [] : type_slot_map.GetValueOrDefault(inven_type ?? "") ?? [];

    bool ReloadIfStale(Action? cb)
    {
        if (!inven_update)
            return false;
        inven_update = false;
        loadItemListWithOpt(cb, false, false);
        return true;
    }

    public void makeInvenSlot()
    {
        invenItemDic = [];
        type_slot_map = [];
        foreach (var owned in userItemList)
        {
            if (owned.ITEM_CNT < 1)
                continue;
            if (!type_slot_map.TryGetValue(owned.INVEN_TYPE ?? "", out var bag))
                type_slot_map[owned.INVEN_TYPE ?? ""] = bag = [];
            var key = owned.INVEN_KEY;
            if (!bag.TryGetValue(key, out var slot))
                bag[key] = slot = new()
                {
                    ITEM_IDX = owned.ITEM_IDX, ITEM_SEQ = owned.ITEM_SEQ, USER_SEQ = owned.USER_SEQ,
                    INVEN_TYPE = owned.INVEN_TYPE, INVEN_KEY = key,
                };
            else if (owned.IS_NEW && !slot.IS_NEW)
                slot.ITEM_SEQ = owned.ITEM_SEQ;
            slot.ITEM_CNT += owned.ITEM_CNT;
            VLUtil.AddDicList(invenItemDic, owned.ITEM_IDX, owned);
        }
        if (MainHero != null && type_slot_map.TryGetValue(MainBag, out var mainBag))
            foreach (var slot in mainBag.Values.ToArray())
                SplitStack(slot, mainBag);
    }

    static void SplitStack(rk.InvenSlot slot, Dictionary<string, rk.InvenSlot> bag)
    {
        if (slot.ITEM is not { IsStack: true, STACK_CNT: > 0 and var size } || slot.ITEM_CNT <= size)
            return;
        List<rk.InvenSlot> pieces = slot.RELATED_INVEN_LIST = [slot];
        for (var left = slot.ITEM_CNT - size; left > 0; left -= size)
        {
            var piece = slot.copyInvenSlot();
            piece.ITEM_CNT = Math.Min(left, size);
            piece.INVEN_KEY = $"{slot.INVEN_KEY}_{pieces.Count}";
            piece.RELATED_INVEN_LIST = pieces;
            pieces.Add(bag[piece.INVEN_KEY] = piece);
        }
        slot.ITEM_CNT = size;
    }

    // --- Used and free slots of the bags

    /// <summary>The number of used slots in the main bag.</summary>
    public int getInvenSlotSize() => MainHero == null ? 0 : getBag(MainBag).Count;
    public int getInvenLeftSlotSize() => Capacity("INV") - getInvenSlotSize();

    /// <summary>Returns the number of slots in a bag. The number is stored as a user resource with the bag's
    /// name.</summary>
    public static int Capacity(string bag)
        => int.CreateSaturating(MainDataManager.userInfoMgr?.getUserResource(bag)?.ALL_AMT ?? 0);

    public bool isAddibleInven(int item_idx, int cnt, string inven_type)
    {
        var bag = getBag(inven_type);
        var left = Capacity(inven_type) - bag.Count;
        var size = StackSize(item_idx);
        return left >= SlotsFor(cnt, size) || size > 1 && bag.Values.Any(slot
            => slot.ITEM_IDX == item_idx && slot.ITEM_CNT < size && (long)slot.ITEM_CNT + cnt <= (long)size * (left + 1));
    }

    /// <summary>Whether the items fit into the free slots of the bag. `items` maps item indexes to counts. Free space
    /// in existing stacks is ignored.</summary>
    public bool areAddibleInven(Dictionary<int, int> items)
        => getInvenLeftSlotSize() >= items.Sum(entry => SlotsFor(entry.Value, StackSize(entry.Key)));

    static int StackSize(int item_idx)
        => MainDataProvider.getItemProvider()?.getInfo(item_idx) is { IsStack: true, STACK_CNT: > 0 and var size } ? size : 1;

    static long SlotsFor(long count, int stackSize) => (count + stackSize - 1) / stackSize;

    // --- Buying slots

    public void extendHeroInven() => _extendHeroInven(MainBag);
    public void extendInven() => _extendHeroInven(MainBag);
    public void extendCollectionInven() => _extendHeroInven(CollectionBag);

    public void _extendHeroInven(string inven_key)
    {
        var settings = SettingProvider.GlobalSetting;
        var cost = new rk.CostTypeValue
        {
            COST_TYPE = settings.INVEN_EXTEND_COST_TYPE, COST_VALUE = settings.INVEN_EXTEND_COST_VALUE
        };
        var question = L.T("인벤토리 _CNT_칸을 확장 하시겠습니까?")!.Replace("_CNT_", $"{settings.INVEN_EXTEND_SIZE}");
        PopupManager.showConfirmPopup(L.T("인벤 확장"), question, () => BuySlots(inven_key, cost), null,
            "CostConfirmPopup").Bind(cost);
    }

    static void BuySlots(string bag, rk.CostTypeValue cost)
    {
        if (!CostUtil.checkCostAndGo(cost.COST_TYPE, cost.COST_VALUE))
            return;
        if (MainDataManager.userInfoMgr?.getUserResource(bag) is not { } slots)
            Log.Error("No UserResource Info");
        else if (MainDataProvider.getUserResourceTypeProvider()?.getInfo(bag) is not { } type)
            Log.Error("No UserResourceType Info");
        else if (slots.ALL_AMT + SettingProvider.GlobalSetting.INVEN_EXTEND_SIZE > type.MAX_VALUE)
            Toast(L.T("인벤토리를 더이상 확장할 수 없습니다."));
        else
            item.extend_inven_size(Server, bag, OnCoveredReply<item.extend_inven_size_res>(
                // The server has already pushed the new bag size, so only the display must be updated.
                _ => MainDataManager.userInfoMgr?.Fire("onResourceINVUpdate")));
    }
}
