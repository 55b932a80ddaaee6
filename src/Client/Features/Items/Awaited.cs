using vw;

namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class ItemDataManager
{
    public event EventManager.VoidDelegate? onItemListRedraw, onItemSortOrderChanged, onSelectedItemListUpdate;
    public RollingGridMapper.SortOrder sortOrder = RollingGridMapper.SortOrder.None;
    public string sortTab = "";
    public List<rk.UserItem>? getAllUnitItemList(rk.UnitInfo? unit) => null;
    public List<rk.UserItem> getAllUnitItemList(long unit_seq, int set_idx, int hero_idx) => [];
    public List<rk.UserItem> GetAllCollectionOnUnit(rk.UnitInfo unit) => [];
    public Dictionary<long, rk.UserItem> getAllUnitEquipedItemDic(rk.UnitInfo unit, int setting_idx) => [];

    // Every hero wears its class's default gear, and no skin.
    public int[] getDefaultEquipIdxes(int hero_idx)
        => [.. HeroProvider.getDrawingParts().Select(part => MainDataProvider.getHeroProvider()?.getDefaultItem(hero_idx, part) ?? 0)
            .Where(item => item > 0)];
    public List<rk.UserItem> getItemListOnUnit(rk.UnitInfo unit, int setting_idx)
        => [.. getDefaultEquipIdxes(unit.HERO_IDX).Select(item => new rk.UserItem { ITEM_IDX = item })];
    public List<rk.UserItem> getCollectionListOnUnit(rk.UnitInfo unit, string item_type) => [];
    public List<rk.UserItem> getDrawEquipList(List<rk.UserItem> worn, List<rk.UserItem> skins, rk.UnitInfo unit) => worn;
    public int GetWeaponEff(int hero_idx, List<rk.UserItem> worn) => 0;
    public int[] getItemArrayOnUnit(rk.UnitInfo unit, List<rk.UserItem> items, int weapon_eff) => [.. items.Select(item => item.ITEM_IDX)];

    /// No item stands in for the price yet.
    public rk.CostTypeValue GetRebirthCost()
        => new() { COST_TYPE = SettingProvider.GlobalSetting.COST_TYPE_REBIRTH, COST_VALUE = SettingProvider.GlobalSetting.COST_REBIRTH };

    /// A slot for each owned item, where the real bag joins and splits stacks.
    public List<rk.InvenSlot> getPresentInvenSlotListByTabType(string tab_type, Action? cb) =>
    [
        .. from owned in Items
           where owned is { ITEM.NPC_PT: > 0, LOCKED_YN: "N", OWNER_UNIT_SEQ: 0 } && tab_type.Split(',').Contains(owned.TAB_TYPE)
           where owned.INVEN_TYPE == $"INV_{MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX}"
           orderby owned.ITEM_IDX, owned.ITEM_SEQ
           select new rk.InvenSlot(owned.ITEM_IDX)
           {
               INVEN_TYPE = owned.INVEN_TYPE, INVEN_KEY = $"{owned.ITEM_SEQ}", ITEM_SEQ = owned.ITEM_SEQ, USER_SEQ = owned.USER_SEQ,
               ITEM_CNT = owned.ITEM_CNT,
           },
    ];

    public void ResetBestEquip() { }   // none is kept yet
    public void updateItemList(Action? cb, bool e_fire, bool showLoading) => loadItemListWithOpt(cb, false, showLoading);
    public void InitEventItemChangeInfo(rk.UserWorldSummary[]? wsArr, string? str) => Awaited.Tell();
    public void AddDiceItem(SessionMessage m) => Awaited.Tell();
    public void AddQuestRewardLootItem(string? type, int value, int count, int level, int tier, int maxTier, string kind, int quest) => Awaited.Tell();
}

public partial class SmeltPopupController : Component
{
    public void CloseAll() { }
}

public partial class MakeComposeParent
{
    public static string tabName = "";
    public static rk.UserItem? mainTarget { get; set; }
}

/// The grid that shows a tab of the bag.
[LayoutData]
public partial class TabGridLinker
{
    public string TabName = "";
    public GridMapper? Grid;
}
