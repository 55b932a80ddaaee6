namespace Larkfield;

/// <summary>Confirmation dialogs and refusal messages shared by the item screens. Translates the texts that it is
/// given.</summary>
static class ItemDialogs
{
    static ItemDataManager Items => MainDataManager.itemMgr!;

    public static void Alert(string title, string? message) => PopupManager.showAlertPopup2(L.T(title), L.T(message));

    /// <summary>Shows the message and returns true if the player is preparing a bulk sale.</summary>
    public static bool RefuseInBulkSale(string title, string message)
    {
        if (PopupManager.CheckAutoOpen())
            Alert(title, message);
        return PopupManager.CheckAutoOpen();
    }

    /// <summary>If one of the features is still locked, shows a message and returns true.</summary>
    public static bool RefuseIfLocked(params string?[] features)
    {
        var locked = features.Select(feature => MainDataProvider.getDisplayConditionProvider()?.getInfo(feature, 0))
            .FirstOrDefault(condition => condition is { IS_OPEN: false });
        DisplayConditionProvider.TellIfLocked(locked);
        return locked != null;
    }

    public static void AskCost(string title, string question, rk.CostTypeValue cost, string layout, Action ok,
        Action? cancel = null)
        => PopupManager.showConfirmPopup(L.T(title), L.T(question), ok, cancel, layout).Bind(cost);

    public static void TellRunesChanged() => Items.Fire("onItemToUnitUpdate");

    public static void AskToTakeOffRune(rk.UserItem rune, string layout, Action? refused, Action? done)
    {
        var cost = new rk.CostTypeValue { COST_TYPE = rune.Row.TAKE_OFF_COST_TYPE, COST_VALUE = rune.Row.TAKE_OFF_COST_VALUE };
        AskCost("룬 해제", "룬을 해제하시겠습니까?", cost, layout, () => Items.removeRuneFromUnit(rune.ITEM_SEQ, refused, () =>
        {
            done?.Invoke();
            TellRunesChanged();
        }));
    }

    /// <summary>Asks for confirmation before an item is used. `extension` is the question for items that add bag slots:
    /// {0} is the number of new slots and {1} the maximum.</summary>
    public static void AskToUse(rk.UserItem ui, string extension, Action use)
    {
        var limit = MainDataProvider.getUserResourceTypeProvider()?.getInfo(ItemDataManager.MainBag)?.MAX_VALUE;
        var question = ui.Row.USE_TYPE == "INV_EXTEND" ? rk.Texts.Fill(extension, ui.Row.COST_VALUE, limit)
            : L.T("아이템을 사용하시겠습니까?");
        PopupManager.showConfirmPopup(L.T("아이템 사용"), question, use);
    }

    public static void AskToSell(rk.UserItem ui, string? warning, Action sell)
        => PopupManager.showConfirmPopup(L.T("아이템 판매"), warning, sell, null, "SellConfirmPopup").Bind(ui);

    public static void AskHowManyToSell(rk.UserItem stack, int held, Action sold)
        => Open<SellItemCheckController>("SellConfirmPopup2").OrNull()?.SetSellItemInfo(stack, held, sold);

    /// <summary>Opens a popup on top of all others and returns its controller.</summary>
    public static T? Open<T>(string layout) where T : Component
        => PopupManager.showPopup(layout, isFirst: true).OrNull()?.GetComponent<T>();
}
