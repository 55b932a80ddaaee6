using RC;
using Counts = System.Collections.Generic.Dictionary<string, System.Collections.Generic.Dictionary<long, int>>;

namespace Larkfield;

/// <summary>The kind of item whose random options are changed: INV for gear, COL for pets, mounts and skins.</summary>
public enum RAND_OPT_TYPE { INV, COL }

// The nine commands of the forge. Each calls the server, syncs the items and shows a result popup. `cb` runs when the
// popup closes; `failed` runs instead if the call or the sync fails. A call is ignored while the same command is still
// running. Materials and prices are checked by the screens and the server, not here.
public partial class ItemDataManager
{
    enum Busy
    {
        levelup_ing, GradeUp_ing, tierup_ing, TierTrans_ing, ChangeOpt_ing, masterpiece_ing, compose_col_ing, alchemy_ing,
        Fusion_ing,
    }

    // How the shared code of all forge commands handles one of them.
    sealed record ForgeOrder(Busy Flag, string Popup, long TargetSeq, Action<rk.UserItem>? Closed, Action? Failed)
    {
        // Whether this forge command changes the main hero's battle power. Null if that depends on whether he wears the
        // item.
        public bool? checkBattlePower { get; init; }
        public bool ShowsBefore { get; init; } = true;
        public bool Compares { get; init; } = true;
        public bool RunsLevelBar { get; init; }
        public bool ReloadsSets { get; init; }

        // How this command makes mythic items, as written to the log. Null if it makes none.
        public string? MythicRoute { get; init; }
    }

    readonly record struct ForgeOutcome(long ItemSeq, int BattlePower, bool Succeeded = true);

    readonly HashSet<Busy> runningForges = [];

    /// <summary>Whether a forge command is running. This includes loading the changed items afterwards.</summary>
    public bool IsForging => runningForges.Count > 0;

    /// <summary>Changes whenever the player's items or their options do.</summary>
    public (long Items, long Options) SyncStamp => (ts_last_load, ts_opt_last_load);

    public void itemLevelUp(long item_seq, Counts materials, Action<rk.UserItem>? cb, Action? failed = null)
    {
        if (getUserItemInfo(item_seq) is not { ITEM_SEQ: not 0 })
            return;
        Forge<item.item_levelup_res>(new(Busy.levelup_ing, "LevelUpResultPopup", item_seq, cb, failed) { RunsLevelBar = true },
            done => item.item_levelup(Server, item_seq, materials, done), reply => new(item_seq, reply.newBattlePower));
    }

    public void GradeUpgrade(long item_seq, Counts materials, Action? cb, Action? failed = null) => Forge<item.item_upgrade_res>(
        new(Busy.GradeUp_ing, "GradeupResultPopup", item_seq, _ => cb?.Invoke(), failed)
        {
            ReloadsSets = true, MythicRoute = "UPGRADE",
        },
        done => item.item_upgrade(Server, item_seq, materials, done), reply => new(reply.res_item_seq, reply.newBattlePower));

    public void TierUpgrade(long item_seq, Action? cb, Action? failed = null) => Forge<item.upgrade_tier_res>(
        new(Busy.tierup_ing, "TierupResultPopup", item_seq, _ => cb?.Invoke(), failed),
        done => item.upgrade_tier(Server, item_seq, done), reply => new(item_seq, reply.newBattlePower, reply.TierUpResult));

    public void TierTransmission(long to_item_seq, long from_item_seq, Action? cb, Action? failed = null)
        => Forge<item.tier_transmission_res>(
            new(Busy.TierTrans_ing, "TierTransmissionResultPopup", to_item_seq, _ => cb?.Invoke(), failed)
            {
                checkBattlePower = IsInMainSet(to_item_seq) || IsInMainSet(from_item_seq),
            },
            done => item.tier_transmission(Server, to_item_seq, from_item_seq, done),
            reply => new(to_item_seq, reply.newBattlePower));

    public void changeRandomOpt(long item_seq, RAND_OPT_TYPE type, Action? cb, Action? failed = null)
        => Forge<item.change_random_option_res>(
            new(Busy.ChangeOpt_ing, "ItemRandOptResultPopup", item_seq, _ => cb?.Invoke(), failed)
            {
                checkBattlePower = type == RAND_OPT_TYPE.COL ? IsInCollectionSet(item_seq) : null, Compares = false,
            },
            done => item.change_random_option(Server, item_seq, done), reply => new(item_seq, reply.newBattlePower));

    public void Item_Masterpiece(long item_seq, Action? cb, Action? failed = null) => Forge<item.item_masterpiece_res>(
        new(Busy.masterpiece_ing, "MasterPieceResultPopup", item_seq, _ => cb?.Invoke(), failed) { ReloadsSets = true },
        done => item.item_masterpiece(Server, item_seq, done), reply => new(reply.res_item_seq, reply.newBattlePower));

    public void ComposeCollection(long item_seq, long mat1ItemSeq, long mat2ItemSeq, Action? cb, Action? failed = null)
        => Forge<item.compose_collection_res>(
            new(Busy.compose_col_ing, "CollectionResultPopup", item_seq, _ => cb?.Invoke(), failed)
            {
                checkBattlePower = IsInCollectionSet(item_seq), ReloadsSets = IsInCollectionSet(item_seq),
                ShowsBefore = false, Compares = false, MythicRoute = "COMPOSE",
            },
            done => item.compose_collection(Server, item_seq, mat1ItemSeq, mat2ItemSeq, done),
            reply => new(reply.res_item_seq, reply.newBattlePower, reply.collectionResult));

    public void doAlchemy(int main_item_idx, Dictionary<long, int> counts, string alchemy_type, Action? cb, Action? failed = null)
        => Forge<item.alchemy_res>(
            new(Busy.alchemy_ing, "AlchemyResultPopup", 0, _ => cb?.Invoke(), failed)
            {
                checkBattlePower = false, ShowsBefore = false, Compares = false,
            },
            done => item.alchemy(Server, main_item_idx, counts, alchemy_type, done),
            reply => new(reply.res_item_seq, 0, reply.alchemyResult));

    public void ItemFusion(long item_seq, List<long> materials, Action<rk.UserItem>? cb, Action? failed = null)
        => Forge<item.item_fusion_res>(new(Busy.Fusion_ing, "FusionResultPopup", item_seq, cb, failed) { ReloadsSets = true },
            done => item.item_fusion(Server, item_seq, [.. materials], done), reply => new(item_seq, reply.newBattlePower));

    static bool IsInMainSet(long item_seq) => Heroes?.IsInMainEquipSet(item_seq) == true;
    static bool IsInCollectionSet(long item_seq) => Heroes?.getSettingIdxByItemSeq(item_seq)?.Contains(CollectionSetting) == true;

    void Forge<T>(ForgeOrder order, Action<Action<T, APIError?>> send, Func<T, ForgeOutcome> read)
    {
        if (!runningForges.Add(order.Flag))
            return;
        var bf = ViewOf(order.TargetSeq);
        var bfScore = bf.ITEM_EQUIP_SCORE_SUM;
        order = order with { checkBattlePower = order.checkBattlePower ?? IsInMainSet(order.TargetSeq) };
        send(OnCoveredReply<T>(reply =>
        {
            // Fill the popup with the item's old options now, because loading the changes replaces them.
            var popup = PopupManager.showPopup(order.Popup);
            if (order.ShowsBefore)
                ResultViewOf(popup).OrNull()?.setDataBF(bf);
            popup.OrNull()?.SetActive(false);
            loadItemListWithOpt(() => ShowForgeResult(order, read(reply), popup, bf, bfScore), false, true, failed: () =>
            {
                if (popup.Alive())
                    PopupManager.close(popup);
                Fail();
            });
        }, Fail));

        void Fail()
        {
            runningForges.Remove(order.Flag);
            order.Failed?.Invoke();
        }
    }

    void ShowForgeResult(ForgeOrder order, ForgeOutcome outcome, SceneObject? popup, rk.UserItem bf, int bfScore)
    {
        runningForges.Remove(order.Flag);
        var af = ViewOf(outcome.ItemSeq);
        af.ITEM_EQUIP_SCORE_BEFORE = bfScore;
        var view = ResultViewOf(popup);
        if (view.Alive())
        {
            view.setData(null, af, outcome.Succeeded, order.Compares, showResult: !order.RunsLevelBar);
            view.setDisableAction(() => order.Closed?.Invoke(af));
            if (order.RunsLevelBar)
                RunLevelBar(view, bf, af);
        }
        popup.OrNull()?.SetActive(true);
        if (order.checkBattlePower == true)
            showComposeBattlePower(popup, outcome.BattlePower, af.ITEM_EQUIP_SCORE_SUM - bfScore);
        if (order.MythicRoute != null && af.Row.ITEM_GRADE == "MYTHIC")
            VLLogUtil.SendGetMythicItemLog(af.ITEM_IDX, order.MythicRoute);
        if (order.ReloadsSets && bf.IN_EQUIP_SET)
            Heroes?.loadUnitEquipSetList(null, -1);
    }

    static void RunLevelBar(SmeltResultPopupController view, rk.UserItem bf, rk.UserItem af)
    {
        var lastBar = af.LEVEL == SettingProvider.GlobalSetting.ITEM_LEVELUP_MAX ? 0 : af.LEVEL_SLIDER_VALUE_DEFAULT;
        view.setSlider(bf.LEVEL, bf.LEVEL_SLIDER_VALUE_DEFAULT, af.LEVEL - bf.LEVEL + lastBar, true, false);
    }

    static SmeltResultPopupController? ResultViewOf(SceneObject? popup)
        => popup.OrNull()?.GetComponent<SmeltResultPopupController>();

    // Returns a copy of the item as it is now, to compare it with the item after the forge.
    rk.UserItem ViewOf(long item_seq)
    {
        var live = getUserItemInfo(item_seq) ?? EMPTY;
        var view = live.clone();
        view.setOtherInfo(view.CRYSTAL_LIST, view.RAND_OPTIONS);
        return view;
    }

    /// <summary>Whether the player has the materials for the recipe and can pay its price.</summary>
    public bool CheckRecipeAvail(rk.Recipe rcp)
    {
        foreach (var material in rcp.MATERIAL_LIST)
        {
            if (ItemProvider.IsNullOrEmpty(material))
            {
                Log.Info("## CheckRecipeAvail - Item is null");
                return false;
            }
            if (!rcp.HasEnoughOf(material))
                return false;
        }
        return rcp.COST_ENOUGH;
    }
}
