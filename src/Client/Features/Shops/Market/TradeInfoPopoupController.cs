namespace Larkfield;

/// <summary>The panel for setting count and price of a stackable item, a crystal or a rune.</summary>
public class TradeInfoPopoupController : TradePricePanel
{
    public Label? CommisionLabel, TradeCntLabel, TradeCostLabel, AllCostLabel;

    /// <summary>Shown only for stackable items.</summary>
    public SceneObject? CountLayer;
    public Slider? TradeCntSlider;

    [State] public int max_cnt = 1, min_cnt = 1;

    protected override Label? PriceLabel => TradeCostLabel;

    public void Init()
    {
        TakeItem();
        max_cnt = item!.STACK_CNT < 2 ? 1 : Math.Min(item.STACK_CNT, userItem?.ITEM_CNT ?? 1);
        max_cnt = Math.Max(1, Math.Min(max_cnt, SettingProvider.GlobalSetting.TRADE_MATERIAL_MAX_CNT));
        CountLayer.OrNull()?.SetActive(item.STACK_TYPE == "STACK_NORMAL");
        TradeCntLabel.OrNull()?.text = "1";
        SetCost(min_cost);
        if (TradeCntSlider.Alive())
            Quietly(() =>
            {
                TradeCntSlider.value = 0;
                TradeCntSlider.numberOfSteps = max_cnt - min_cnt + 1;
            });
        ResetPriceSlider();
    }

    protected override void SetCost(int cost)
    {
        base.SetCost(cost);
        CalcCost();
    }

    void SetCount(int count)
    {
        TradeCntLabel.OrNull()?.text = $"{count}";
        CalcCost();
    }

    /// <summary>Shows the total price of the offered items, and the commission that the market charges for selling
    /// them.</summary>
    public void CalcCost()
    {
        if (TradeCntLabel.OrNull() is { text: "" } emptyCount)
            emptyCount.text = "1";
        if (TradeCostLabel.OrNull() is { text: "" } emptyCost)
            emptyCost.text = "0";
        var (count, cost) = (TradeCntLabel.Alive() ? Read(TradeCntLabel) : 1, Read(TradeCostLabel));
        if (Math.Clamp(count, min_cnt, max_cnt) is var allowed && allowed != count)
        {
            SetCount(allowed);
            return;
        }
        AllCostLabel.OrNull()?.text = rk.Texts.Number((long)count * cost);
        if (CommisionLabel.Alive() && TradeCntLabel.Alive() && TradeCostLabel.Alive())
            CommisionLabel.text = $"{Items.GetTradeCommission(count, cost)}";
    }

    public void setMin() => MoveCount(min_cnt);
    public void setMax() => MoveCount(max_cnt);

    public void AddOneStep_Count()
    {
        if (Read(TradeCntLabel) is var count && count != max_cnt)
            MoveCount(count + 1);
    }

    public void SubOneStep_Count()
    {
        if (Read(TradeCntLabel) is var count && count != min_cnt)
            MoveCount(count - 1);
    }

    /// <summary>Called when the player has typed how many items to sell. Limits the number to what is
    /// allowed.</summary>
    public void OnSubmitCount() => MoveCount(Read(TradeCntLabel));

    void MoveCount(int count)
    {
        count = Math.Clamp(count, min_cnt, max_cnt);
        Quietly(() => TradeCntSlider.OrNull()?.value = max_cnt <= min_cnt ? 0 : (float)(count - min_cnt) / (max_cnt - min_cnt));
        SetCount(count);
    }

    public void setCountBySlider()
    {
        if (!doingOneStep && TradeCntSlider.Alive())
            SetCount(Math.Max(min_cnt, (int)(max_cnt * (double)TradeCntSlider.value + 1)));
    }

    public bool CheckCondition() => CheckPrice();

    public void RegisterItem()
    {
        if (CheckCondition())
            Offer(TradeCntLabel.Alive() ? Math.Clamp(Read(TradeCntLabel), min_cnt, max_cnt) : 1);
    }
}
