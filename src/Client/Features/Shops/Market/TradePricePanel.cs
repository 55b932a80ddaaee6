namespace Larkfield;

/// <summary>Base of the panels for setting a selling price. The player can type it, change it in steps or drag a
/// slider; it is kept within the item's limits. The label's text is the only place where the price is stored.</summary>
public abstract class TradePricePanel : Component
{
    // Allows for the rounding error of the slider's value.
    const double Tolerance = 0.01;

    public Slider? TradeCostSlider;
    public string TradeRegistConfirmPopupName = "TradeRegistConfirmPopup";

    [State] public rk.UserItem? userItem;
    [State] public rk.Item? item;
    [State] public int max_cost = 1, min_cost = 1;
    [State] public TradeRegisterController? headController;

    /// <summary>Set while code moves a slider, so that the slider's change event is ignored.</summary>
    [State] protected bool doingOneStep;

    protected static ItemDataManager Items => MainDataManager.itemMgr!;
    protected static int Step => Math.Max(1, SettingProvider.GlobalSetting.TRADE_PER_COST);

    double correctedAt = double.NegativeInfinity;

    protected abstract Label? PriceLabel { get; }

    protected override void OnCreated() => headController = GetComponentAbove<TradeRegisterController>();

    protected void TakeItem()
    {
        userItem = this.Bound<rk.UserItem>();
        item = userItem?.Row ?? new();
        (min_cost, max_cost) = (item.TRADE_COST_MIN_VALUE, Math.Max(item.TRADE_COST_MIN_VALUE, item.TRADE_COST_MAX_VALUE));
    }

    protected void ResetPriceSlider()
    {
        if (!TradeCostSlider.Alive())
            return;
        Quietly(() =>
        {
            TradeCostSlider.value = 0;
            TradeCostSlider.numberOfSteps = (max_cost - min_cost) / Step + 1;
        });
    }

    protected void Quietly(Action move)
    {
        doingOneStep = true;
        move();
        doingOneStep = false;
    }

    /// <summary>Reads the number typed into a label. Too large a number gives the largest `int`; text that isn't a
    /// number gives 0.</summary>
    protected static int Read(Label? label) => TypedNumber.Parse(label.OrNull()?.text) ?? 0;

    protected virtual void SetCost(int cost) => PriceLabel.OrNull()?.text = $"{cost}";

    // --- Buttons and slider

    public void setMinCost() => MoveTo(min_cost);
    public void setMaxCost() => MoveTo(max_cost);

    public void AddOneStep_Cost()
    {
        if (Read(PriceLabel) is var cost && cost != max_cost)
            MoveTo((int)Math.Min(max_cost, (long)cost + Step));
    }

    public void SubOneStep_Cost()
    {
        if (Read(PriceLabel) is var cost && cost != min_cost)
            MoveTo(Math.Max(min_cost, cost - Step));
    }

    protected void MoveTo(int cost)
    {
        Quietly(() => TradeCostSlider.OrNull()?.value = max_cost <= min_cost ? 0 : (float)(cost - min_cost) / (max_cost - min_cost));
        SetCost(cost);
    }

    /// <summary>Sets the price from the slider. Rounds it down to a multiple of the step, but not below the
    /// minimum.</summary>
    public void setCostBySlider()
    {
        if (doingOneStep || !TradeCostSlider.Alive())
            return;
        var cost = min_cost + (double)TradeCostSlider.value * ((long)max_cost - min_cost);
        SetCost(Math.Max(min_cost, Step * (int)(cost / Step + Tolerance)));
    }

    /// <summary>Returns whether the price is within its limits, and wasn't corrected just now. Corrects a wrong price and
    /// tells the player.</summary>
    protected bool CheckPrice()
    {
        if (!PriceLabel.Alive())
            return true;
        if (PriceLabel.text == "")
            PriceLabel.text = "0";
        var cost = Read(PriceLabel);
        if (cost >= min_cost && cost <= max_cost)
            // A press of the button that offers the item also ends the typing. The same click must not offer it at a
            // price that the player hasn't seen yet.
            return Clock.RealTime - correctedAt > 0.5;
        correctedAt = Clock.RealTime;
        var isLow = cost < min_cost;
        PopupManager.ToastAlert(L.T(isLow ? "입력하신 금액이 잘못되어, 최저 가격으로 변경됩니다." : "입력하신 금액이 잘못되어, 최대 가격으로 변경됩니다."),
            "ToastAlertPopup", 2);
        PriceLabel.text = $"{(isLow ? min_cost : max_cost)}";
        return false;
    }

    /// <summary>Called after the player has typed a price.</summary>
    public void OnSubmitCost()
    {
        CheckPrice();
        MoveTo(Read(PriceLabel));
    }

    /// <summary>Asks the player for confirmation before listing the item.</summary>
    protected void Offer(int count)
    {
        var cost = Read(PriceLabel);
        var dialog = PopupManager.showPopup(TradeRegistConfirmPopupName);
        if (dialog.OrNull()?.GetComponent<DataMapper>() is not { } mapper || !mapper.Alive())
        {
            Log.Error("No Data Mapper");
            return;
        }
        dialog!.GetComponent<TradeConfirmPopupController>().OrNull()?.setCallBack(() => headController.OrNull()?.SetEmptyLayer());
        mapper.setData(new rk.Trade
        {
            ITEM_CNT = count, PRICE_ONE = cost, PRICE_ALL = int.CreateSaturating((long)count * cost),
            TRADE_ITEM_SEQ = userItem?.ITEM_SEQ ?? 0, TRADE_ITEM_IDX = userItem?.ITEM_IDX ?? 0,
        });
    }
}
