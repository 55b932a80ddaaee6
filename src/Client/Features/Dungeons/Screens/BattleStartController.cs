using static Larkfield.RkErrors;

namespace Larkfield;

/// <summary>The start and cancel buttons of fields, raids and PvP modes. The class name of the `DataMapper` on this
/// object tells which kind is shown.</summary>
public class BattleStartController : Component
{
    const string Impossible = "입장불가", AllUsed = "일일 도전 가능 횟수를 모두 다 소진하였습니다.";

    string ShownClass => Object.GetComponent<DataMapper>().OrNull()?.class_name.ToUpperInvariant() ?? "";

    public void startStageBattle()
    {
        if (!Object.GetComponent<DataMapper>().Alive())
            return;
        switch (ShownClass)
        {
            case "PVP":
                if (this.Bound<rk.Pvp>() is { } pvp)
                    BeginPvp(pvp);
                break;
            case "RAID":
                if (this.Bound<rk.Raid>() != null)
                    MainDataManager.raidMgr?.waitRaid(false);
                break;
            default:
                MainDataManager.userInfoMgr?.EnterField(this.Bound<rk.Stage>(), null, false, 0);
                PopupManager.close();
                break;
        }
    }

    static bool IsLeagueOver(rk.Pvp pvp) => pvp.PVP_TYPE switch
    {
        "ARENA" or "FIELD" => MainDataManager.pvpMgr?.checkLeagueEnd(pvp.PVP_TYPE) == true,
        "GUILD_WAR" => MainDataManager.guildMgr?.checkLeagueEnd(pvp.PVP_TYPE) == true,
        _ => false,
    };

    /// <summary>Whether the shown PvP mode is closed until its next league begins.</summary>
    internal bool IsBetweenLeagues => this.Bound<rk.Pvp>() is { } pvp && IsLeagueOver(pvp);

    void BeginPvp(rk.Pvp pvp)
    {
        if (IsLeagueOver(pvp))
        {
            MainDataManager.Toast(rk.Texts.Fill("{0}을 아직 이용할 수 없습니다.", pvp.PVP_NAME));
            // The clock on the same screen counts down to that.
            PopupManager.ToastAlert_NoDuplicate(L.T("다음 리그가 시작되면 다시 열립니다."), 2);
        }
        else if (pvp.USER_PER_REALM == 1 && MainDataManager.getPartyDataManager()?.InParty(false) == true)
            MainDataManager.Toast(L.T("파티중인 상태에서는 이용할 수 없습니다."));
        else if (!check(false))
            Log.Error("check failed");
        else
        {
            PvpDataManager.SELECTED_PVP = pvp;
            ClearScreensAtEntry();
            MainDataManager.matchMgr?.MatchBegin("PVP", pvp.PVP_IDX, false);
        }
    }

    /// <summary>Returns whether the player may enter the PvP mode once more. If not, offers to sell him another visit
    /// or tells him why that isn't possible. `isDirect` is ignored.</summary>
    public bool check(bool isDirect)
    {
        if (this.Bound<rk.Pvp>() is not { } pvp)
        {
            Log.Error("No pvp");
            return false;
        }
        if (pvp.DP_TRY_COUNT > 0 || pvp.IS_FREE_PASS == "OK")
            return true;
        if (pvp.CHARGE_TRY_CNT_IDX == 0
            || MainDataManager.getTryCountDataManager()?.GetInfo(pvp.CHARGE_TRY_CNT_IDX) is { REMAIN_CNT: 0 })
            PopupManager.showAlertPopup(L.T(Impossible), L.T(AllUsed));
        else if (TimerUtil.CheckResetDelay(pvp.TRY_CNT_IDX, SettingProvider.GlobalSetting.CHARGE_TRY_CNT_DELAY))
            MainDataManager.Toast(L.T(ErrString[ERR_CODE_CHARGE_TRY_CNT_DELAY]));
        else
            MainDataManager.userInfoMgr?.ChargeTryCount(pvp.CHARGE_TRY_CNT_IDX, pvp.CHARGE_TYPE, pvp.CHARGE_VALUE, () =>
            {
                MainDataManager.tryCntMgr?.RefreshTryCount(pvp.CHARGE_TRY_CNT_IDX, pvp.PVP_IDX, "PVP");
            }, null, false);
        return false;
    }

    // Makes all open screens close when the match begins. A repeated call doesn't subscribe twice.
    static void ClearScreensAtEntry()
    {
        if (MainDataManager.pvpMgr is not { } pvps)
            return;
        pvps.removeVoidDelegate("onPvpAboutBegin", OnPvpAboutBegin);
        pvps.setVoidDelegate("onPvpAboutBegin", OnPvpAboutBegin);
    }

    static void OnPvpAboutBegin()
    {
        MainDataManager.pvpMgr?.removeVoidDelegate("onPvpAboutBegin", OnPvpAboutBegin);
        MainSceneItem.ClearSceneStack();
        PopupManager.close();
        PopupManager.close();
    }

    public void cancelBattle()
    {
        if (ShownClass == "RAID" && this.Bound<rk.Raid>() is { } raid)
            MainDataManager.matchMgr?.MatchCancel("RAID", raid.RAID_IDX);
    }
}
