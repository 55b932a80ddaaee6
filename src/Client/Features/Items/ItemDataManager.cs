namespace Larkfield;

public enum InvenTabType { TYPE_5, TYPE_3 }

/// <summary>The player's items, in bags and worn by heroes. The server decides every change, and a sync loads it. A
/// sync replaces the records of changed items, so screens should store an item's seq and look the record up
/// again.</summary>
public partial class ItemDataManager : DataManager
{
    public enum ERROR_TYPE : short { INVALID_INFO = 1, NO_INVEN_SLOT, CRYSTAL_INVALID_INFO }

    /// <summary>The name of the bag for items in use: runes that a hero wears, and the crystals and random stat bonuses
    /// that are part of other items.</summary>
    public const string InUseBag = "USE";

    // The names of the events that screens may raise with `Fire`.
    static readonly HashSet<string> firedByName =
        ["onItemToUnitUpdate", "onMyTradeItemUpdate", "onSelectedItemListUpdate", "onItemListRedraw", "onItemSortOrderChanged"];

    public event EventManager.VoidDelegate? onItemListUpdate, onSelectedItemListUpdate, onItemLoot, onDiceItemLoot,
        onQuestRewardItemLoot, onItemOptionChanged, onItemLockChanged, onRecipeListUpdate, onSelectedTradeItemChanged,
        onItemListRedraw, onChangeEventItemUpdate;

    // Raised by name, or never; layouts may listen to them all the same.
    public event EventManager.VoidDelegate? onItemToUnitUpdate, onSelectedItemChanged, onRecipeHeroChanged,
        onSelectedCraftChanged, onRecipeListKeyChanged, onActiveMateriaPageChanged, onMyTradeItemUpdate, onRecipeSlotUpdate,
        onItemSortOrderChanged;

    /// <summary>The sort key that the player has chosen for item lists, such as "GRADE". If it is empty, the first one
    /// in the setting SORT_ORDER_ITEM is used.</summary>
    public string sortTab = "";
    public RollingGridMapper.SortOrder sortOrder = RollingGridMapper.SortOrder.None;

    readonly Dictionary<ERROR_TYPE, string?> ERR_MSG = new()
    {
        [ERROR_TYPE.INVALID_INFO] = L.T("아이템 정보가 올바르지 않습니다."),
        [ERROR_TYPE.NO_INVEN_SLOT] = L.T("인벤토리가 부족합니다."),
        [ERROR_TYPE.CRYSTAL_INVALID_INFO] = L.T("크리스탈 사용 정보가 올바르지 않습니다."),
    };

    // All owned items, in the order of the last full load. Later ones are added at the end.
    List<rk.UserItem> userItemList = [];
    bool is_first = true, is_first_user = true;

    /// <summary>Shared placeholder records for empty slots. Never modify them.</summary>
    public static rk.UserItem EMPTY { get; } = new();
    public static rk.InvenSlot EMPTY_INV { get; } = new(-1);

    public InvenTabType INVEN_TAB_TYPE { get; set; } = InvenTabType.TYPE_3;

    static UnitDataManager? Heroes => MainDataManager.unitMgr;
    static rk.UnitInfo? MainHero => Heroes?.MAIN_UNIT;

    /// <summary>The name of the main hero's bag for ordinary items.</summary>
    public static string MainBag => $"INV_{MainHero?.HERO_IDX ?? 0}";
    public static string CollectionBag => $"COL_{MainHero?.HERO_IDX ?? 0}";

    public override int getDataCount() => userItemList.Count;
    public override Type getDataType() => typeof(rk.UserItem);

    public override void Init()
    {
        if (!is_first)
            MainDataManager.AddMainAction(TellListChanged);
        is_first = false;
        base.Init();
    }

    public override void InitUser()
    {
        if (!is_first_user)
        {
            base.InitUser();
            return;
        }
        is_first_user = false;
        loadItemListWithOpt(() => searchMyPurchaseTradeList(1, base.InitUser), false, false);
    }

    public override void Fire(string? name)
    {
        if (name != null && firedByName.Contains(name))
            base.Fire(name);
    }

    void TellListChanged()
    {
        onItemListUpdate.Raise();
        onItemListRedraw.Raise();
    }

    static void Toast(string? text) => PopupManager.ToastAlert(text);
}
