using RC;

namespace Larkfield;

// Using, selling, locking and moving items. Callbacks don't run after an error.
public partial class ItemDataManager
{
    // Number of rewards per page in the result popup for opened boxes.
    const int dpCnt = 4;

    bool auto_selling;

    void Reload(Action? cb, Action? failed = null, bool showLoading = true)
        => loadItemListWithOpt(cb, false, showLoading, failed);

    // --- Using potions, boxes and other items, and showing what the player gets from them

    public void useItem(long item_seq, Action? cb)
    {
        if (getUserItemInfo(item_seq) is not { } owned)
            return;
        if (owned.Row is { ITEM_TYPE: not "POTION", USE_TYPE: not "INV_EXTEND" } && getInvenSlotSize() > Capacity(MainBag))
        {
            PopupManager.close();
            PopupManager.showAlertPopup(L.T("인벤토리 부족"), RkErrors.ErrString[RkErrors.ERR_CODE_ITEM_NO_INVEN_SPACE]);
            return;
        }
        if (owned.Row.USE_TYPE == "HEAL")
            Drink(owned, cb);
        else
            item.use_item(Server, item_seq, OnCoveredReply<item.use_item_res>(reply => TakeUse(reply, cb, showLoading: true)));
    }

    void TakeUse(item.use_item_res reply, Action? cb, bool showLoading)
    {
        if (reply.ret)
            Reload(() =>
            {
                cb?.Invoke();
                TellUse(reply.reward ?? new());
            }, showLoading: showLoading);
        else if (reply.reward is { REWARD_TYPE: "POTION" } potion && NameOfItem(potion) is { } name)
            Toast(rk.Texts.Fill("{0}을 사용 중 오류가 발생했습니다.", name));
    }

    static string? NameOfItem(rk.Reward reward) => MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE)?.ITEM_NAME;

    static void TellUse(rk.Reward reward)
    {
        // For a currency, `REWARD_VALUE` is the amount. Otherwise, it is the index of an item.
        var isCurrency = MainDataProvider.getUserResourceTypeProvider()?.isUserResource(reward.REWARD_TYPE) == true;
        var name = isCurrency ? $"{CostUtil.getCostTypeName(reward.REWARD_TYPE)} {reward.REWARD_VALUE}" : NameOfItem(reward);
        if (string.IsNullOrEmpty(name))
            Log.Error("reward type is not found");
        else if (reward.REWARD_TYPE == "POTION")
            Toast(rk.Texts.Fill("{0}을 사용했습니다.", name));
        else if (reward.REWARD_TYPE == "INV_EXTEND")
            Toast(rk.Texts.Fill("{0}을 사용하여\n인벤토리가 {1}칸이 확장되었습니다.", name, reward.REWARD_CNT));
        else
            PopupManager.showAlertPopup(L.T("사용 결과"), rk.Texts.Fill("{0}을 획득했습니다.", name), popupName: "UseItemResultPopup")
                .Bind(reward);
    }

    /// <summary>Opens boxes, and closes the popup from which the player did so. `picked_item_idx` is the item that the
    /// player chose, or 0 if the box offers no choice.</summary>
    public void useItems(long item_seq, int picked_item_idx, int item_cnt, Action? cb)
        => item.use_items(Server, item_seq, picked_item_idx, item_cnt, OnCoveredReply<item.use_items_res>(reply =>
        {
            if (!reply.result)
                return;
            if (reply.rewardList == null)
            {
                Log.Error("r.rewardList is null");
                return;
            }
            var rewards = MergeRewards(reply.rewardList);
            Reload(() =>
            {
                cb?.Invoke();
                ShowPages(rewards);
            });
        }, ended: PopupManager.CloserOfFront()));

    /// <summary>Merges rewards of the same kind. Gear isn't merged.</summary>
    internal static List<rk.Reward> MergeRewards(rk.Reward[] rewards)
    {
        var rwdDic = new OrderedDictionary<string, rk.Reward>();
        foreach (var reward in rewards)
        {
            var key = !reward.IS_ITEM_TYPE ? reward.REWARD_TYPE ?? ""
                : $"ITEM_{(reward.DP_ITEM?.ITEM_TYPE_DP == "EQUIP" ? reward.REL_SEQ : reward.REWARD_VALUE)}";
            if (!rwdDic.TryGetValue(key, out var sum))
                rwdDic[key] = reward;
            else if (reward.IS_ITEM_TYPE)
                sum.REWARD_CNT += reward.REWARD_CNT;
            else
                sum.REWARD_VALUE += reward.REWARD_VALUE;
        }
        return [.. rwdDic.Values];
    }

    static void ShowPages(List<rk.Reward> rewards)
    {
        if (PopupManager.showPopup("UseItemResultAllPopup").OrNull() is not { } popup)
            return;
        var pages = new Queue<rk.Reward[]>(rewards.Chunk(dpCnt));
        var carrier = new rk.UserItem();
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(TurnPage);
        TurnPage();

        void TurnPage()
        {
            if (!pages.TryDequeue(out var page))
            {
                PopupManager.close(popup);
                return;
            }
            carrier.USE_ITEM_RESULT_LIST = [.. page];
            popup.Bind(carrier);
        }
    }

    // --- Sale

    const string SellAlert = "SellAlertPopup", Sold = "판매를 완료하였습니다.";

    /// <summary>Whether an item can be sold. If not, tells the player why.</summary>
    public static bool CheckItemSellable(rk.UserItem ui)
    {
        var refusal = ui.SETTING_TYPE != "NONE" ? "장착된 장비는 판매할 수 없습니다."
            : ui.LOCKED_YN == "Y" ? "잠금된 장비는 판매할 수 없습니다."
            : string.IsNullOrEmpty(ui.Row.SELL_COST_TYPE) ? "선택한 아이템은 판매불가 아이템 입니다."
            : null;
        if (refusal != null)
            PopupManager.showAlertPopup2(L.T("아이템 선택"), L.T(refusal));
        return refusal == null;
    }

    public void sellItem(rk.UserItem ui, int cnt, bool reloadOpt, Action? cb)
    {
        var tell = PopupManager.AlertInPlace(SellAlert);
        item.sell_item(Server, ui.ITEM_SEQ, cnt, OnCoveredReply<item.sell_item_res>(reply =>
        {
            if (reply.ret)
                Reload(() =>
                {
                    cb?.Invoke();
                    tell(L.T(Sold), rk.Texts.Number((long)ui.Row.SELL_COST_VALUE * cnt));
                });
        }));
    }

    /// <summary>Does nothing, because the server can't sell items by grade.</summary>
    public void AutoSellItem(List<string> item_type, string? type) { }

    /// <summary>Sells items. `dic` contains how many of each to sell, first by `UserItem.STACK_TYPE`, then by
    /// `UserItem.SAVE_KEY`. Does nothing while another sale is running.</summary>
    public void AutoSellItem2(Dictionary<string, Dictionary<long, int>> dic, Action? cb)
    {
        if (auto_selling)
            return;
        auto_selling = true;
        var tell = PopupManager.AlertInPlace(SellAlert);
        item.auto_sell_item2(Server, dic, OnCoveredReply<item.auto_sell_item2_res>(reply =>
        {
            if (!reply.result)
            {
                EndSale();
                return;
            }
            Reload(EndSale, EndSale);
            tell(L.T(Sold), rk.Texts.Number(reply.sell_cost));
            if (reply.item_cnt > 0 && reply.item_cnt < dic.Values.Sum(static kind => kind.Count))
                PopupManager.ToastAlert(L.T("아직 쓸 데가 있는 물건은 팔지 않고 남겨 두었습니다."), 4f);
            cb?.Invoke();
        }, EndSale));

        void EndSale() => auto_selling = false;
    }

    // --- Lock and move

    /// <summary>Locks an item that isn't locked, and unlocks one that is.</summary>
    public void setLockedItem(long item_seq, Action<rk.UserItem>? cb)
        => item.item_Lock(Server, item_seq, OnReply<item.item_Lock_res>(reply =>
    {
        if (!reply.result)
            return;
        if (getUserItemInfo(item_seq) is not { } owned)
        {
            Log.Error($"## Given Key is not in Dic : itemseq[{item_seq}], contains[{false}]");
            return;
        }
        owned.LOCKED_YN = owned.LOCKED_YN == "Y" ? "N" : "Y";
        onItemLockChanged.Raise();
        cb?.Invoke(owned);
    }));

    /// <summary>Moves an item to another bag. `cb` runs when the server has replied, but before the item list has been
    /// reloaded.</summary>
    public void moveInven(long item_seq, string inven_type, Action? cb)
        => item.move_inven(Server, item_seq, inven_type, OnReply<item.move_inven_res>(reply =>
        {
            if (reply.ret)
                Reload(null);
            else if (reply.RESULT_CODE == "NO_INVEN_SLOT")
                Toast(ERR_MSG[ERROR_TYPE.NO_INVEN_SLOT]);
            cb?.Invoke();
        }));
}
