namespace Larkfield;

/// <summary>The panel for setting the price of a piece of equipment. The item is sold with its upgrades and options,
/// but without its crystals.</summary>
public class TradeEquipInfoPopoupController : TradePricePanel
{
    const string Refused = "아이템 등록";

    /// <summary>The label for the price, which the player can edit, and the one for the commission.</summary>
    public Label? AllCostLabel, CommisionLabel;
    public UIGrid? OptionGrid, OrignalOptionGrid, RandomOptionGrid, SetEffectGrid, SetEffectGrid_Rune;
    public string OptionSlotName = "ItemOptionSlot", ExtraOptionSlotName = "ItemExtraOptionSlot",
        RandomOptionSlotName = "ItemRandOptSlot", SelectUserRandomOptionSlotName = "SelectUserItemRandOptSlot",
        SetEffectSlotName = "SetEffectSlot";
    public bool SelectUserItemPopup;

    /// <summary>The socket whose crystal the player wants to remove.</summary>
    [State] public rk.UserItemOpt? SelectedCrystalSlot;

    protected override Label? PriceLabel => AllCostLabel;

    protected override void OnDisabled() => ResetSelectedCrystalSlot();

    public void Init()
    {
        TakeItem();
        SetCost(min_cost);
        CheckCostCondition();
        drawStat();
        ResetPriceSlider();
    }

    protected override void SetCost(int cost)
    {
        base.SetCost(cost);
        CalcCost();
    }

    public bool CheckCostCondition() => CheckPrice();

    public void CalcCost()
    {
        if (CommisionLabel.Alive())
            CommisionLabel.text = $"{Items.GetTradeCommission(1, Read(AllCostLabel))}";
    }

    public void RegisterItem()
    {
        if (!CheckCostCondition() || userItem is not { ITEM_SEQ: not 0 })
            return;
        if (userItem.LOCKED_YN == "Y")
            PopupManager.showAlertPopup(L.T(Refused), L.T("잠금 상태의 장비는 등록할 수 없습니다."));
        else if (userItem.ATTACHED_CRYSTAL_EXIST)
            PopupManager.showAlertPopup(L.T(Refused), L.T("크리스탈이 장착된 장비는 등록할 수 없습니다."));
        else
            Offer(1);
    }

    // --- The lists of the item's stats, random options and set bonuses

    void drawStat()
    {
        if (ExtraOptionSlotName == "")
            ExtraOptionSlotName = OptionSlotName;
        (string, IEnumerable<object>?)[] own =
            [(OptionSlotName, userItem?.ORIGINAL_OPTIONS), (ExtraOptionSlotName, userItem?.EXTRA_OPTIONS)];
        var random = Items.getItemRandomOptionList(userItem?.ITEM_SEQ ?? 0);
        TradeGrids.Fill(OptionGrid,
            [.. own, (SelectUserItemPopup ? SelectUserRandomOptionSlotName : RandomOptionSlotName, random)]);
        TradeGrids.Fill(OrignalOptionGrid, own);
        TradeGrids.Fill(RandomOptionGrid, ("ItemRandOptSlot", random));
        TradeGrids.Fill(SetEffectGrid, (SetEffectSlotName, userItem?.Row.SET_EFFECT_LIST));
        TradeGrids.Fill(SetEffectGrid_Rune, (SetEffectSlotName, userItem?.Row.SET_EFFECT_LIST));
        OptionGrid.OrNull()?.GetComponentAbove<Table>().OrNull()?.Reposition();
    }

    // --- Removing a crystal

    public void setSelectedCrystalSlot(rk.UserItemOpt? socket) => SelectedCrystalSlot = socket;
    public void ResetSelectedCrystalSlot() => Mark(SelectedCrystalSlot, false);

    static void Mark(rk.UserItemOpt? socket, bool isSelected)
    {
        socket?.IS_SELECTED_CRYSTAL = isSelected;
        Guard.Run(() => socket?.DoMapperUpdate());
    }

    public void showCrystalLayer(rk.UserItemOpt? socket)
    {
        if (socket is not { OPT_ITEM_SEQ: not 0 })
            return;
        if (socket.ITEM is not { } crystal)
        {
            Log.Error("no uio Item");
            return;
        }
        ResetSelectedCrystalSlot();
        Mark(SelectedCrystalSlot = socket, true);
        var cost = new rk.CostTypeValue { COST_TYPE = crystal.TAKE_OFF_COST_TYPE, COST_VALUE = Items.DetachCost(crystal) };
        ItemDialogs.AskCost("크리스탈 해제", "크리스탈을 해제하시겠습니까?", cost, "RuneCrystalCostConfirmPopup",
            () => Items.detachCrystalFromItem(socket, socket.OPT_SEQ, PopupManager.CloserOfFront(), () =>
                VLUtil.Invoke2(this, () =>
                {
                    if (socket.MAIN_ITEM is { } current)
                        Object.Bind(current);
                    Init();
                }, 0.1f, "")),
            ResetSelectedCrystalSlot);
    }
}
