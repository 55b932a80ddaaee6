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
