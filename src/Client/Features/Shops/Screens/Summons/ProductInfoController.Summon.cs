namespace Larkfield;

// Summons: products that draw random items and reveal them as cards.
public partial class ProductInfoController
{
    public void summonProduct()
    {
        if (Product is not { } product)
            return;
        if (product is { TRY_CNT_IDX: >= 1, TRY_CNT_EXIST: false, FREE_SUMMON: "N" })
        {
            CashProductDataManager.TellLimit();
            return;
        }
        if (PopupManager.showPopup(BuyPopup, isFirst: true) is not { } popup)
            return;
        popup.GetComponent<DataMapper>().OrNull()?.setData(product);
        if (product.MARKET?.MARKET is "장비" or "장신구" && MainDataManager.userInfoMgr!.CheckOpenSummonInfo())
            ShowChances(product);
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(() => Summon(product, popup));
    }

    // Shows the drop rates on top of the confirmation, until the player closes them.
    static void ShowChances(rk.Product product)
    {
        if (PopupManager.showPopup("SummonInfoPopup", isFirst: true) is not { } popup)
            return;
        var info = popup.GetOrAddComponent<SummonInfoPopupController>();
        popup.GetComponent<DataMapper>().OrNull()?.setData(product);
        popup.GetComponentBelow<SummonChancesController>().OrNull()?.Show(product);
        info.ShowCheckbox(true);
        info.SortingPanel(2001, "Default");
    }

    static void Summon(rk.Product product, SceneObject question)
    {
        var isFree = product is { TRY_CNT_IDX: > 0, TRY_CNT_EXIST: true, FREE_SUMMON: "Y", CONDITION_OPEN: true };
        var price = isFree ? 0 : product.PAYMENT_VALUE;
        var hero = MainDataManager.unitMgr?.MAIN_UNIT;
        // Closes this confirmation itself, not just the top popup. Otherwise a second click on it would pay again.
        PopupManager.close(question);
        if (product.SINGLE_PRODUCT_REWARD?.DP_ITEM?.AVAIL_GACHA_ITEM is { } drawn && hero != null
            && (drawn.INVEN_TYPE == "INV" ? hero.HERO_INVEN_FULL : hero.HERO_COLLECTION_INVEN_FULL))
        {
            PopupManager.showAlertPopup2(L.T("인벤토리 부족"), Error(RkErrors.ERR_CODE_SUMMON_SPACE_NOT_ENOUGH));
            return;
        }
        if (!CostUtil.checkCostAndGo(product.PAYMENT_TYPE, price))
            return;
        MainDataManager.userInfoMgr!.SummonProduct(product, price, items =>
        {
            PopupManager.showPopup("SummonResultPopup", isFirst: true).OrNull()?.GetComponent<SummonHandler>().OrNull()
                ?.setData(items);
            if (isFree && hero != null)
                ScheduleReminder(product, hero);
        });
    }

    // Schedules a notification for the time when the free summon is available again.
    static void ScheduleReminder(rk.Product product, rk.UnitInfo hero)
    {
        if (product.TryRow is not { RESET_TYPE: { } period })
        {
            Log.Error("No Try Count");
            return;
        }
        var (kind, name) = (product.MARKET?.MARKET_TYPE, product.MARKET?.MARKET);
        var now = period.Contains("HOUR_") ? Clock.Now.LocalDateTime : TimerUtil.getServerZoneTime();
        var delay = (int)(TimerUtil.GetResetAt(period) - now).TotalSeconds;
        var key = kind switch
        {
            "SUMMON_WEAPON" => "COOLTIME_FREE_SUMMON_WEAPON",
            "SUMMON_ARMOR" => "COOLTIME_FREE_SUMMON_ARMOR",
            _ => "",
        };
        SDKManager.instance.OrNull()?.halvernMgr.OrNull()?.ScheduleLocalPushNotification(key, delay,
            rk.Texts.Fill("영웅 [{0}]으로 고급 {1}을 소환할 수 있습니다. 상점에 들어가보세요!", hero.HERO?.HERO_NAME_S, name));
    }
}
