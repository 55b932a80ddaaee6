using System.Numerics;

namespace Larkfield;

/// <summary>Shows loot and quest rewards on the HUD, one at a time. An item that is better than the equipped one is
/// offered with a button to equip it. Such an offer stays while other loot is shown above it.</summary>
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

    /// <summary>The position of an offer, and of the other loot while there is an offer. If both are the same, other loot
    /// waits until the offer has ended.</summary>
    public Vector3 offerAt, besideOffer;

    readonly List<SceneObject> loot_pool = [];
    readonly Queue<rk.LootItem> d_list = [];

    // Gear that is better than the equipped one, at most one item for each part of the body. The first is on offer.
    readonly List<rk.LootItem> offers = [];

    SceneObject? floatObj, offerObj;
    int idx;
    float timeLeft, offerLeft;

    // The loot that waits until the bag has loaded.
    rk.LootItem? awaited;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnStarted()
    {
        while (table.Alive() && loot_pool.Count < PoolSize && PrefabMananger.SlotInstantiateToParent(LootSlotKey, table,
            false) is { } line)
            loot_pool.Add(line);
    }

    // Makes up for what has happened while a screen hid the HUD.
    protected override void OnEnabled()
    {
        LoadLootList();
        CheckOffers();
    }

    // The HUD ends with its field. The player hasn't answered the offers yet, so the next HUD repeats them.
    protected override void OnDestroyed()
    {
        offers.ForEach(loot => loot.IsSeen = true);
        MainDataManager.itemMgr?.KeepLoot([.. offers, .. awaited == null ? [] : (rk.LootItem[])[awaited], .. d_list]);
    }

    /// <summary>Takes new loot into the feed. Several of the same item that wait share one line, because hours of loot can
    /// come at once when a full disk has room again.</summary>
    public void LoadLootList()
    {
        foreach (var loot in Items.GetQuestRewardLootList())
            if (d_list.FirstOrDefault(waiting => IsSameItem(waiting, loot)) is { } same)
                same.CNT += loot.CNT;
            else
                d_list.Enqueue(loot);
    }

    static bool IsSameItem(rk.LootItem loot, rk.LootItem other)
        => loot.TYPE == "ITEM" && (loot.TYPE, loot.VALUE, loot.IsSeen) == (other.TYPE, other.VALUE, other.IsSeen);

    protected override void OnUpdate()
    {
        if (offerObj.Alive() && !IsOfferHeld && (offerLeft -= Clock.GameDelta) <= 0)
            endFloat();
        if ((timeLeft -= Clock.GameDelta) > 0)
            return;
        hideFloat();
        if (offerObj.Alive() && offerAt == besideOffer)
            return;
        if (awaited != null)
            ShowAwaited(awaited, isComparable: false);
        else if (d_list.TryDequeue(out var loot))
            drawLoot(loot);
    }

    // Whether a popup, a cut scene or the tutorial keeps the player from answering the offer.
    static bool IsOfferHeld => PopupManager.isPopupOn() || KBattleScript.cutsceneCount > 0
        || MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true };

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
        loot.IS_BETTER = isComparable && IsBetter(loot) && !offers.Exists(other => IsForSamePart(other, loot)
            && other.ITEM!.EQUIP_SCORE >= loot.ITEM!.EQUIP_SCORE);
        if (loot.IS_BETTER)
            Offer(loot);
        else if (!loot.IsSeen)
            Show(loot);
    }

    void Show(rk.LootItem loot)
    {
        if (!this.Alive() || loot_pool.Count == 0)
            return;
        floatObj = Fill(loot, offerObj.Alive() ? besideOffer : default);
        timeLeft = Life;
    }

    SceneObject Fill(rk.LootItem loot, Vector3 at)
    {
        var line = loot_pool[idx++ % loot_pool.Count];
        if (line == offerObj)
            line = loot_pool[idx++ % loot_pool.Count];
        line.Name = $"LOOT_{1000000 - idx:0000000}";
        line.Transform.LocalPosition = at;
        line.Bind(loot);
        line.SetActive(true);
        return line;
    }

    public void hideFloat()
    {
        floatObj.OrNull()?.SetActive(false);
        floatObj = null;
    }

    // --- Offers of better gear

    // Whether the hero should wear this loot. The player may have sold it by now, or it may have come by mail.
    static bool IsBetter(rk.LootItem loot) => loot.ITEM is { ITEM_TYPE_DP: "EQUIP" } gear && Items.checkEquipLootItem(gear)
        && Items.getUserItemInfoByItemIdx(loot.VALUE) != null;
    static bool IsForSamePart(rk.LootItem loot, rk.LootItem other) => loot.ITEM!.ITEM_TYPE_IDX == other.ITEM!.ITEM_TYPE_IDX;

    void Offer(rk.LootItem loot)
    {
        timeLeft = 0;   // The next loot doesn't wait for the offer.
        var outdated = offers.FindIndex(other => IsForSamePart(other, loot));
        if (outdated < 0)
            offers.Add(loot);
        else
            offers[outdated] = loot;
        if (offers[0] == loot)
            ShowOffer();
    }

    void ShowOffer()
    {
        offerObj.OrNull()?.SetActive(false);
        offerObj = null;
        if (offers.Count == 0 || !this.Alive() || loot_pool.Count == 0)
            return;
        offerObj = Fill(offers[0], offerAt);
        offerLeft = BetterLife;
        floatObj.OrNull()?.Transform.LocalPosition = besideOffer;
    }

    /// <summary>Withdraws offers of gear that is no longer better than the equipped one. Called when the player's gear
    /// has changed.</summary>
    public void CheckOffers()
    {
        var shown = offers.FirstOrDefault();
        offers.RemoveAll(loot => !IsBetter(loot));
        if (offers.FirstOrDefault() != shown)
            ShowOffer();
    }

    /// <summary>Ends the offer on the HUD, and shows the next one immediately.</summary>
    public void endFloat()
    {
        if (offers.Count > 0)
            offers.RemoveAt(0);
        ShowOffer();
    }
}

/// <summary>The buttons that equip the displayed loot or decline it.</summary>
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
        var hero = MainDataManager.unitMgr!.getMainUnit();
        if (ui == null)
            PopupManager.ToastAlert(RkErrors.ErrString[RkErrors.ERR_CODE_ITEM_NO_ITEMS]);
        else
            Items.attachItemToUnit(hero.UNIT_SEQ, ui, hero.EQUIP_SETTING_IDX, () => this.OrNull()?.Decline());
    }

    /// <summary>Ends the offer, unless the feed has already withdrawn it.</summary>
    public void Decline()
    {
        if (Object.ActiveSelf)
            GetComponentAbove<QuestRewardLootController>().OrNull()?.endFloat();
    }
}
