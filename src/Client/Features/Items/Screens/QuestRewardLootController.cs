namespace Larkfield;

/// <summary>Shows loot and quest rewards on the HUD, one at a time. An item that is better than the equipped one stays
/// longer and has a button to equip it.</summary>
public class QuestRewardLootController : Component
{
    const int PoolSize = 5;

    // Maximum seconds to wait for the bag to load. After that the item is shown without a comparison.
    const float LongestWait = 3;

    public Transform? table;
    public string LootSlotKey = "";

    /// <summary>How long a new item is shown, in seconds: `BetterLife` if it is better than the equipped one, otherwise
    /// `Life`.</summary>
    public float Life = 1, BetterLife = 3;

    readonly List<SceneObject> loot_pool = [];
    readonly Queue<rk.LootItem> d_list = [];
    SceneObject? floatObj;
    int idx;
    float timeLeft;

    // The loot that waits until the bag has loaded.
    rk.LootItem? awaited;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnStarted()
    {
        while (table.Alive() && loot_pool.Count < PoolSize && PrefabMananger.SlotInstantiateToParent(LootSlotKey, table,
            false) is { } line)
            loot_pool.Add(line);
    }

    public void LoadLootList() => Items.GetQuestRewardLootList().ForEach(d_list.Enqueue);

    protected override void OnUpdate()
    {
        if (IsOfferHeld || (timeLeft -= Clock.GameDelta) > 0)
            return;
        hideFloat();
        if (awaited != null)
            ShowAwaited(awaited, isComparable: false);
        else if (d_list.TryDequeue(out var loot))
            drawLoot(loot);
    }

    // Whether the offer of better gear must stay open, because a popup, a cut scene or the tutorial keeps the player
    // from answering it.
    bool IsOfferHeld => floatObj.Alive() && floatObj.Transform.Bound<rk.LootItem>() is { IS_BETTER: true }
        && (PopupManager.isPopupOn() || KBattleScript.cutsceneCount > 0
            || MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true });

    void drawLoot(rk.LootItem loot)
    {
        if (loot.TYPE != "ITEM")
        {
            if (loot.CATE_TYPE != "HERO_EXP" || MainDataManager.unitMgr?.MAIN_UNIT is not { IS_MAX_STONE_LEVEL: true })
                Show(loot);
            return;
        }
        if (loot.ITEM == null)
        {
            Log.Error($"CRASHED : NO ITEM INFO : {loot.VALUE}");
            return;
        }
        (awaited, timeLeft) = (loot, LongestWait);
        Items.loadItemListWithOpt(() => ShowAwaited(loot, isComparable: true), false, false,
            failed: () => ShowAwaited(loot, isComparable: false));
    }

    void ShowAwaited(rk.LootItem loot, bool isComparable)
    {
        if (awaited != loot)
            return;   // The bag loaded so slowly that this loot has already been shown.
        awaited = null;
        loot.IS_BETTER = isComparable && loot.ITEM is { ITEM_TYPE_DP: "EQUIP" } gear && Items.checkEquipLootItem(gear);
        Show(loot);
    }

    void Show(rk.LootItem loot)
    {
        if (!this.Alive() || loot_pool.Count == 0)
            return;
        floatObj = loot_pool[idx++ % loot_pool.Count];
        floatObj.Name = $"LOOT_{1000000 - idx:0000000}";
        floatObj.Bind(loot);
        floatObj.SetActive(true);
        timeLeft = loot.IS_BETTER ? BetterLife : Life;
    }

    public void hideFloat()
    {
        floatObj.OrNull()?.SetActive(false);
        floatObj = null;
    }

    /// <summary>Hides the loot that the HUD announces now, and shows the next one immediately.</summary>
    public void endFloat()
    {
        hideFloat();
        timeLeft = 0;
    }
}

/// <summary>The button that equips the displayed loot.</summary>
public class LootItemInfoController : Component
{
    static ItemDataManager Items => MainDataManager.itemMgr!;

    public void getItemAndEquip()
    {
        if (this.Bound<rk.LootItem>()?.ITEM is not { ITEM_IDX: var idx })
            return;
        if (Items.getUserItemInfoByItemIdx(idx) is { } owned)
            attachItem(owned);
        else
            Items.loadItemListWithOpt(() => this.OrNull()?.attachItem(Items.getUserItemInfoByItemIdx(idx)), false, true);
    }

    public void attachItem(rk.UserItem? ui)
    {
        var (hero, feed) = (MainDataManager.unitMgr!.getMainUnit(), GetComponentAbove<QuestRewardLootController>());
        if (ui == null)
            PopupManager.ToastAlert(RkErrors.ErrString[RkErrors.ERR_CODE_ITEM_NO_ITEMS]);
        else
            Items.attachItemToUnit(hero.UNIT_SEQ, ui, hero.EQUIP_SETTING_IDX, () => feed.OrNull()?.endFloat());
    }
}
