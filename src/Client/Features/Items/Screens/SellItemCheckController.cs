namespace Larkfield;

/// <summary>Asks how many items of a stack to sell or to add to a bulk sale.</summary>
public class SellItemCheckController : CountChooser
{
    public Label? SellCntLabel, TotalItemPrice;

    rk.UserItem? ui;
    int price;
    Action? cb;

    protected override (string, string) LimitTexts
        => ("최대 수량입니다. 더이상 판매 개수를 증가 시킬 수 없습니다.", "최소 수량입니다. 더이상 판매 개수를 감소 시킬 수 없습니다.");

    /// <summary>Asks how many of an item to sell, and sells them. `cb` runs after the sale.</summary>
    public void SetSellItemInfo(rk.UserItem ui, int haveCnt, Action? cb)
    {
        (this.ui, this.cb, price) = (ui, cb, ui.Row.SELL_COST_VALUE);
        Object.Bind(ui);
        Init(haveCnt);
    }

    /// <summary>Asks for a count and passes it to `cb`, without selling anything.</summary>
    public void SetSellItemInfo(rk.InvenSlot inv, int haveCnt, Action<int>? cb)
    {
        (ui, price) = (null, inv.ITEM.SELL_COST_VALUE);
        Object.Bind(inv.USER_ITEM);
        GetComponent<PopupConfirmHandler>().OrNull()?.setOK(() => cb?.Invoke(Count));
        Init(haveCnt);
    }

    public void Init(int haveCnt)
    {
        maxCnt = haveCnt;
        SetCount(1);
    }

    protected override void ShowCount()
    {
        SellCntLabel.OrNull()?.text = rk.Texts.Number(Count);
        TotalItemPrice.OrNull()?.text = rk.Texts.Number((long)Count * price);
    }

    public void AddItemCount() => Step(1);
    public void SubtractItemCount() => Step(-1);
    public void SetMaxCount() => SetCount(maxCnt);
    public void SetMinCount() => SetCount(1);
    public void SetCountBySlider() => FollowSlider();
    public void SellCancel() => PopupManager.close(Object);

    public void SellOk()
    {
        if (ui is not { ITEM_SEQ: not 0 })
            return;
        MainDataManager.itemMgr!.sellItem(ui, Count, true, cb);
        PopupManager.close(Object);
    }
}

/// <summary>A simple count dialog without slider and text input, for up to 9,999 items.</summary>
public class ItemCountController : Component
{
    const int MIN_CNT = 1, MAX_CNT = 9999;

    public Label? subMsg, label, SellCostLabel;

    rk.UserItem user_item = new();
    int sellCnt;

    /// <summary>Shows a copy of the item with the total count from all of its stacks.</summary>
    public void setData(rk.UserItem ui)
    {
        user_item = ui.clone();
        user_item.ITEM_CNT = MainDataManager.itemMgr!.getUserItemCountByInvenType(ui.ITEM_IDX, "");
        Object.Bind(user_item);
        subMsg.OrNull()?.text = rk.Texts.Fill("회당 최대 판매 개수는 {0}개 입니다.", MAX_CNT);
        setValue(MIN_CNT);
    }

    void setValue(int count)
    {
        sellCnt = Math.Clamp(count, MIN_CNT, MAX_CNT);
        label.OrNull()?.text = $"{sellCnt}";
        SellCostLabel.OrNull()?.text = rk.Texts.Number((long)sellCnt * user_item.Row.SELL_COST_VALUE);
    }

    public void AddCount()
    {
        if (sellCnt >= user_item.ITEM_CNT)
            ItemDialogs.Alert("최대 개수", "최대 개수입니다");
        else
            setValue(sellCnt + 1);
    }

    public void SubCount()
    {
        if (sellCnt > MIN_CNT)
            setValue(sellCnt - 1);
        else
            ItemDialogs.Alert("최소 개수", rk.Texts.Fill("최소 {0}개 이상이어야 합니다", MIN_CNT));
    }

    public void MaxCount() => setValue(user_item.ITEM_CNT);
    public void SetSellCount() { }
    public void SellUserItem() => MainDataManager.itemMgr!.sellItem(user_item, sellCnt, false, null);
}
