using RC;

namespace Larkfield;

// Products that deliver rewards over time: passes deliver them daily, level packages when the hero reaches certain
// levels.
public partial class CashProductDataManager
{
    List<rk.CASH_PRODUCT_VAL> listVal = [];
    bool isPay;
    rk.CashProduct? valCashProduct;
    int PopLevelupPackageCashProductSeq;

    public List<rk.CASH_PRODUCT_VAL> GetProductValList() => listVal;

    /// <summary>Whether the player has bought the level package that was loaded last. Such a package delivers rewards
    /// when the hero reaches certain levels.</summary>
    public bool GetIsPay() => isPay;
    public rk.CashProduct? GetValCashProduct() => valCashProduct;

    /// <summary>Collects today's rewards of a pass, a product that gives rewards every day.</summary>
    public void SupplyPaymentFlatRate(long userPaymentSeq)
        => payment.supply_payment_flatrate(Server, userPaymentSeq, OnCoveredReply<payment.supply_payment_flatrate_res>(reply =>
    {
        if (reply.send_reward_list is not { Length: > 0 } rewards)
            return;
        ShowReceived(rewards);
        loadCashProductFlatrateList(true);
    }));

    public void LoadProductValList(int cashProductSeq)
        => payment.get_product_val(Server, cashProductSeq, OnReply<payment.get_product_val_res>(reply =>
    {
        listVal = [.. reply.list ?? []];
        onCashProductValListLoaded.Raise();
    }));

    /// <summary>Loads the hero levels at which a level package gives rewards, and which of these rewards the player has
    /// claimed.</summary>
    public void LoadSuppliedUserPaymentLv(int cashProductSeq) => payment.get_supplied_user_payment_lv(Server, cashProductSeq,
        Market, OnReply<payment.get_supplied_user_payment_lv_res>(reply =>
    {
        (listVal, isPay, valCashProduct) = ([.. reply.list ?? []], reply.isPay, reply.cashProduct);
        onCashProductValListLoaded.Raise();
    }));

    /// <summary>Claims the rewards of one level of a package. `cb` runs after they have arrived.</summary>
    public void SupplyUserPaymentLv(int cashProductSeq, int lv, Action? cb) => payment.supply_user_payment_lv(Server,
        cashProductSeq, Market, lv, OnCoveredReply<payment.supply_user_payment_lv_res>(reply =>
    {
        ShowReceived(reply.send_reward_list ?? []);
        cb?.Invoke();
    }));

    static void ShowReceived(rk.Reward[] rewards)
    {
        // Show this popup in front of the event popup, in which the player has bought or claimed the package.
        if (PopupManager.showPopup("CashProductItemReceivePopup", isFirst: true) is { } popup)
        {
            popup.GetComponent<CashProductItemReceivePopupController>().OrNull()?.SetRewards(rewards);
            popup.SetActive(true);
        }
        MainDataManager.Fire("CHECK_NEW_EVENT2");
    }

    public void SetPopLevelupPackageCashProductSeq(int cashProductSeq) => PopLevelupPackageCashProductSeq = cashProductSeq;
    public int GetPopLevelupPackageCashProductSeq() => PopLevelupPackageCashProductSeq;

    /// <summary>Opens the event popup with this level-up package.</summary>
    public void PopLevelupPackage(int cashProductSeq)
    {
        SetPopLevelupPackageCashProductSeq(cashProductSeq);
        VLTabManager.setTabMenu("ACCESS_EVENT", "LVUP_PKG");
        PopupManager.showPopup("EventPopup");
    }
}
