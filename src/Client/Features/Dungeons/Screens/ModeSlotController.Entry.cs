namespace Larkfield;

// Handles the buttons for entering a game mode, alone or with other players.
public partial class ModeSlotController
{
    const string Impossible = "입장불가", AllUsed = "일일 도전 가능 횟수를 모두 다 소진하였습니다.",
        AncientHours = "DUNGEON_ANCIENT";

    public void BeginMatching()
    {
        if (MayAsk() is not { } asked)
            return;
        var party = MainDataManager.getPartyDataManager()?.CURRENT_PARTY;
        if (party != null && !party.IS_MANAGER)
            Toast(RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_NO_MANAGER]);
        else
            Matches?.MatchBegin(asked.MODE_TYPE, asked.MODE_IDX, false);
    }

    /// <summary>Enters the mode immediately, alone or with the current party, without waiting for other
    /// players.</summary>
    public void DirectMatching()
    {
        if (MayAsk() is { } asked)
            Matches?.MatchBegin(asked.MODE_TYPE, asked.MODE_IDX, true);
    }

    // Returns the current mode if the player may request a match for it. Otherwise shows the reason and returns null.
    rk.Mode? MayAsk()
    {
        if (Current is not { } asked)
            return null;
        if (asked is { MODE_TYPE: "DUNGEON", DUNGEON.TYPE: "ANCIENT" } && !TimerUtil.CheckKey(AncientHours))
        {
            TimerUtil.GetPeriodByKey(AncientHours, out var start, out var end);
            PopupManager.showAlertPopup(L.T(Impossible), rk.Texts.Fill("{0}\n\n{1:HH:mm} ~ {2:HH:mm}",
                L.T(RkErrors.ErrString[RkErrors.ERR_CODE_DUNGEON_ANCIENT_IMPOSSIBLE_TIME]), start, end));
        }
        else if (!asked.HAVE_TRY_COUNT)
            PopupManager.showAlertPopup(L.T(Impossible), L.T(AllUsed));
        else if (MainDataManager.areaNpcMgr?.CURRENT_STAGE?.REQ_MATCH == "N")
            Toast("현재 지역에서는 신청할 수 없습니다.");
        else if (asked.MODE_IDX == 0)
            Toast("선택된 지역이 없습니다.");
        else
            return asked;
        return null;
    }

    static void Toast(string text) => MainDataManager.Toast(L.T(text));

    public void CancelMatching()
    {
        if (Current is { MODE_IDX: not 0 } asked)
            Matches?.MatchCancel(asked.MODE_TYPE, asked.MODE_IDX);
        else
            Toast("선택된 지역이 없습니다.");
    }

    public void CancelRequestMatching() => CancelMatching();

    /// <summary>Returns whether the player may enter the selected game mode once more. If he has used up his entries,
    /// offers to sell him another one, or tells him that none is left to buy.</summary>
    public bool check(bool isDirect)
    {
        if (Current is not { } asked)
            return false;
        if (asked.DP_TRY_COUNT > 0 || asked.IS_FREE_PASS == "OK")
            return true;
        var charges = asked.CHARGE_TRY_COUNT_IDX;
        if (charges == 0 || MainDataManager.getTryCountDataManager()?.GetInfo(charges) is { REMAIN_CNT: 0 })
            PopupManager.showAlertPopup(L.T(Impossible), L.T(AllUsed));
        else
            MainDataManager.userInfoMgr?.ChargeTryCount(charges, asked.CHARGE_TYPE, asked.CHARGE_VALUE, () =>
            {
                MainDataManager.tryCntMgr?.RefreshTryCount(charges, asked.MODE_IDX, asked.MODE_TYPE ?? "");
            }, null, false);
        return false;
    }
}
