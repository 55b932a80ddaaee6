using System.Collections;
using System.Globalization;

namespace Larkfield;

/// <summary>Controls the screen of a PvP match: intro, start, result and return.</summary>
public class BattlePvpController : Component
{
    // How long the match's introduction and its result are shown, in seconds.
    const float IntroTime = 1.5f, ResultTime = 5;

    public ShortCutListPreset? scList;

    /// <summary>The name of the intro object in `scList`. It covers the screen until the fight begins.</summary>
    public string scIntro = "";
    public float introFadeOut = 2;
    public string ResultPopup = "FieldResultRewardPopup";

    readonly Dictionary<string, ShortCutAtItem> scDic = [];
    rk.Pvp? pvp;
    rk.Stage? pvpStageInfo;

    // The match that has begun. The HUD asks for its beginning each time that it comes back from a screen.
    object? begun;

    static PvpDataManager? Manager => MainDataManager.getPvpDataManager();

    protected override void OnCreated()
    {
        foreach (var item in scList.OrNull()?.GetItems() ?? [])
            scDic[item.atName] = item;
    }

    public void initPvpBattle()
    {
        if (MainDataManager.getMatchDataManager()?.MATCHED_MODE is not { } matched)
        {
            Log.Error("Matched is null");
            return;
        }
        if (matched == begun)
            return;
        pvp = MainDataProvider.getPvpProvider()?.getInfo(matched.MODE_IDX);
        if (pvp == null)
            Log.Error("Pvp Info is null");
        else if (LoadingController.GetActiveLoadingController() && LoadingController.s_instance.OrNull() is { } loading)
        {
            // Begin when the loading screen closes, which is when all players are ready. `Begin` is removed first, so
            // that it isn't registered twice.
            loading.onLoadingClose -= Begin;
            loading.onLoadingClose += Begin;
        }
        else
            Begin();
    }

    void Begin()
    {
        if (!this.Alive() || !Object.ActiveInHierarchy)
            return;
        begun = MainDataManager.getMatchDataManager()?.MATCHED_MODE;
        // Fill the panels of both camps now, because the units may have loaded before them.
        KBattleScript.s_instance.OrNull()?.onCampUpdate();
        if (scDic.GetValueOrDefault(scIntro)?.tr is { } intro && intro.Object.Alive())
        {
            intro.Object.SetActive(true);
            VLUtil.Invoke2(this, () =>
            {
                if (IsActiveAndEnabled && intro.Object.Alive() && intro.Object.GetComponent<Widget>() is { } widget)
                    StartRoutine(closeIntro(widget));
                else
                    intro.Object.OrNull()?.SetActive(false);
                battleBegin();
            }, IntroTime, "");
        }
        else
            battleBegin();
    }

    public void battleBegin()
    {
        if (pvp?.PVP_TYPE == "GUILD_WAR")
            // appears when the intro has faded out
            VLUtil.Invoke2(this, () => PopupManager.showGuildWarStartPopup(), introFadeOut, "");
        else if (pvp?.PVP_TYPE == "FIELD" && Manager is { } manager)
            manager.PVP_USER_EQUIP = new();
    }

    /// <summary>Fades out the intro and hides it. Then restores its opacity for the next match.</summary>
    public IEnumerator closeIntro(Widget widget)
    {
        for (var left = introFadeOut; left > 0; left -= Clock.RealDelta)
        {
            widget.alpha = left / introFadeOut;
            yield return null;
        }
        widget.Object.SetActive(false);
        widget.alpha = 1;
    }

    public void OnPvpDone()
    {
        if (pvp == null)
        {
            Log.Error("No Pvp Info");
            return;
        }
        if (pvp.STAGE is not { } stage)
        {
            Log.Error("No Stage Info");
            return;
        }
        KBattleScript.s_instance.OrNull()?.StopTimers();
        pvpStageInfo = stage;
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { } current)
        {
            stage.SET_CLEAR_INFO = current.CLEAR_INFO switch { "WIN" => 1, "LOSE" => -1, _ => 0 };
            stage.CLEAR_TYPE = current.CLEAR_TYPE;
        }
        PopupManager.close(true);
        showResultEffect();
    }

    public void showResultEffect()
    {
        Manager?.EndKillNews();
        var popup = PopupManager.showPopup("PvpResultPopup");
        popup.OrNull()?.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull()?.setData(pvpStageInfo);
        VLUtil.Invoke2(this, () => Manager?.LoadResult(pvp!.PVP_IDX, points =>
        {
            if (!this.Alive())
                return;
            if (popup.Alive())
                PopupManager.close(popup);
            showPvpRewardPopup(points);
        }), ResultTime, "");
    }

    /// <summary>Opens the popup with the result of the match. `pc` is the change of the player's points; without it, no
    /// points are shown.</summary>
    public void showPvpRewardPopup(rk.PointChangeInfo? pc)
    {
        var result = Manager?.PVP_RESULT ?? 0;
        var index = pvp!.PVP_IDX.ToString(CultureInfo.InvariantCulture);
        if (MainDataProvider.getRewardProvider()?.getList("PVP", index, result) is null or { Count: 0 })
        {
            ForgetMatch();
            MainDataManager.userInfoMgr?.EnterLobby(null);
            return;
        }
        var popup = PopupManager.showPopup(ResultPopup);
        if (!popup.Alive())
        {
            Log.Error("Result Popup is null");
            Leave();
            return;
        }
        if (popup.GetComponent<ModeSummaryController>() is { } summary)
        {
            if (pc != null)
                summary.SetPoint(pc);
            summary.setRewards(MainDataManager.userInfoMgr?.getLastReward());
        }
        if (pvpStageInfo != null && popup.GetComponentBelow<DataMapper>() is { } mapper
            && mapper.class_name.ToUpperInvariant() == "STAGE")
        {
            pvpStageInfo.SET_CLEAR_INFO = result;
            mapper.setData(pvpStageInfo);
        }
        popup.GetOrAddComponent<PopupConfirmHandler>().setCancelNoClose(Leave);
    }

    void Leave()
    {
        PopupManager.close();
        ForgetMatch();
        if (pvp?.PVP_TYPE is "GUILD_WAR" or "ARENA" or "FIELD")
            VLTabManager.setTabMenu("BATTLE_LIST", pvp.PVP_TYPE);
        LoadingController.AddLoadingDoneEvent(LeaveVoiceRoom);
        LoadingController.SetAfterLoadingScene("UI_PVP2");
        MainDataManager.userInfoMgr?.EnterLobby(null);
        if (MainDataManager.getUnitDataManager() is { MAIN_UNIT: { } hero } heroes)
            heroes.loadUnitInfo(hero.UNIT_SEQ, null);
    }

    static void ForgetMatch()
    {
        if (MainDataManager.getMatchDataManager() is { } matches)
            matches.MATCHED_MODE = null;
    }

    static void LeaveVoiceRoom() => MainDataManager.getVoiceTalkDataManager()?.LeaveTalkRoomInstant(VoiceTalkType.Mode);
}
