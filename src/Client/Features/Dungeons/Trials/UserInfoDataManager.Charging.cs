using RC;

namespace Larkfield;

// Lets the player buy more entries to dungeons and PvP modes when today's are used up. Also tells how many boosters
// (potions for more gold or experience) the player has and can still buy.
public partial class UserInfoDataManager
{
    // Purchase limits from this value on count as unlimited and aren't shown.
    const int Countless = 9999;

    /// <summary>Asks the player to pay for one more entry to a dungeon or PvP mode, then runs `cb`, which must order it
    /// from the server. If the player has to buy gems or gold in the store first, `afterCharge` runs on the return to
    /// the home screen.</summary>
    public void ChargeTryCount(int charge_try_count_idx, string? cost_type, string? cost_exp, Action? cb, Action? afterCharge,
        bool closeAll)
    {
        var most = MainDataProvider.getTryCountProvider()?.getInfo(charge_try_count_idx)?.CNT ?? 0;
        var used = UsedOf(charge_try_count_idx);
        var price = new rk.CostTypeValue
        {
            COST_TYPE = cost_type, COST_VALUE = getChargeCost(cost_exp, used),
            CHARGE_TRY_COUNT = most < Countless ? most - used : 0,
        };
        SceneObject? popup = null;
        popup = PopupManager.showConfirmPopup(L.T("입장 횟수 충전"),
            L.T("일일 도전 가능 횟수를 모두 다 소진하였습니다.\n 레드잼을 사용하여 [00FF80]입장 횟수를 1회 충전[-]하시겠습니까?"),
            Confirm, null, "TryCountRefillPopup", noClose: true);
        popup.OrNull()?.GetComponent<DataMapper>().OrNull()?.setData(price);

        void Confirm()
        {
            if (!canCharge(charge_try_count_idx))
                PopupManager.showAlertPopup2(L.T("충전불가"), L.T("일일 충전 최대 횟수를 초과하였습니다."));
            else if (CostUtil.checkCostAndGo(cost_type, price.COST_VALUE, closePopup: true, afterCloseAll: closeAll, () =>
            {
                if (afterCharge != null)
                    MainSceneItem.AddOnHomeEvent(afterCharge);
            }))
            {
                // close this popup explicitly: if another one is in front, a second click here would pay again
                PopupManager.close(popup);
                cb?.Invoke();
            }
        }
    }

    static int UsedOf(int try_cnt_idx) => MainDataManager.getTryCountDataManager()?.GetInfo(try_cnt_idx)?.CNT ?? 0;

    /// <summary>Whether the player may buy another entry to a dungeon or PvP mode today. `charge_try_cnt_idx` is the
    /// index of the daily limit, or 0 if entries can't be bought.</summary>
    internal static bool canCharge(int charge_try_cnt_idx) => charge_try_cnt_idx != 0
        && UsedOf(charge_try_cnt_idx) < (MainDataProvider.getTryCountProvider()?.getInfo(charge_try_cnt_idx)?.CNT ?? 0);

    internal static int getChargeCost(string? eq, int currentUserTryCnt) => Formulas.Value(eq, ("TRY_COUNT", currentUserTryCnt));

    // --- Boosters

    /// <summary>Whether the purchase limits allow the player another booster of this type, which is "EXP" or
    /// "GOLD".</summary>
    public bool CheckCanGoShop(string buff_type)
    {
        if (buff_type is not ("EXP" or "GOLD"))
            return false;
        foreach (var size in (int[])[1, 2, 5])
        {
            if (MainDataProvider.getTryCountProvider()?.getInfoByKey($"BUY_LIMIT_BOOSTER_{buff_type}{size}") is not { } row)
            {
                Log.Error("No Try Count");
                return false;
            }
            var counter = MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX)
                ?? new() { TRY_CNT_IDX = row.TRY_CNT_IDX };
            if (counter.IS_HAVE_COUNT)
                return true;
        }
        return false;
    }

    public int GetInvenBoosterCount(string buff_type)
        => MainDataManager.getItemDataManager()?.getPotionListByUseType(buff_type + "_POTION").Sum(potion => potion.ITEM_CNT) ?? 0;

    /// <summary>Asks the server how much longer the booster of this type works. `cb` receives the time in seconds, or 0 if
    /// none is active.</summary>
    internal void LoadBoosterTime(string buff_type, Action<int> cb)
        => user.get_hottime_booster_info(Server, buff_type, (reply, error) =>
        {
            // A server that can't tell only leaves the time out, so don't show the player an error.
            var times = error == null ? reply.icon_info : null;
            cb((buff_type == "GOLD" ? times?.GOLD_POTION_LEFT_TIME : times?.EXP_POTION_LEFT_TIME) ?? 0);
        });

    public string GetBoosterCountText(string buff_type) => rk.Texts.Fill("총 {0}개", GetInvenBoosterCount(buff_type));

    public string GetDescBuffValue(string buff_type, int buffValue) => rk.Texts.Fill("몬스터 사냥 {0} {1}% 증가",
        L.T(buff_type switch { "GOLD" => "골드", "EXP" => "경험치", _ => "" }), buffValue);
}
