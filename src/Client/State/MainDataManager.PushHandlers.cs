using vw;

namespace Larkfield;

// Handlers of the server's push messages that are too long for the table in `MainDataManager.Push.cs`.
public partial class MainDataManager
{
    /// <summary>The number of players ahead of this one in the queue for a full world; -1 until the server has reported
    /// it.</summary>
    public int ReadyUserCount = -1;

    SceneObject? serverScriptObject;

    // The realm battle's part of the HUD. Null while a screen covers the HUD.
    static GuildRvrInfoController? guild_rvr_ctrl;

    // The last report from the realm battle in the current stage, and whether the HUD hasn't received it yet.
    static rk.GuildRvrInfo? realmBattle;
    static bool isRealmBattleNew;

    public void SetReadyUserCount(int count) => ReadyUserCount = count;
    public void SetServerScriptObject(SceneObject? go) => serverScriptObject = go;

    /// <summary>Registers the realm battle's part of the HUD when it appears, or null when a screen covers it. The HUD
    /// gets the last report again in the next frame, because it may open popups, and the screen must be closed
    /// before.</summary>
    public static void SetGuildRvrInfo(GuildRvrInfoController? grc)
    {
        guild_rvr_ctrl = grc;
        if (grc.Alive() && realmBattle != null && instance.OrNull() is { } hub)
            VLUtil.Invoke2(hub, TellRealmBattle, 0, "");
    }

    /// <summary>Enters the world when the player has reached the front of the entry queue. Called by both the server's
    /// message and the waiting screen; only the first call has an effect.</summary>
    public void EnterWorld(bool isServerPush)
    {
        Log.Info($"[EnterWorld] {!serverScriptObject.Alive()} {isServerPush}");
        if (!serverScriptObject.Alive())
            return;
        var waiting = serverScriptObject.GetComponent<ServerScript>();
        serverScriptObject = null;
        if (waiting.Alive())
            waiting.ReadyDone();
    }

    // --- The end of the session

    static void EndByDuplicateLogin()
    {
        Log.Error("DUPLICATE_LOGIN");
        EndByServer("접속 오류", "중복 로그인입니다.");
    }

    static void EndByServer(string title, string text)
    {
        if (instance.OrNull() is { } hub)
            hub.showDisconnectPopup(title, text, hub.ReturnToTitle);
    }

    // --- Showing the result of a stage or match

    static void ShowResult(SessionMessage m, bool isStage)
    {
        void Show()
        {
            KBattleScript.s_instance.OrNull()?.StopTimers();   // The stage is over, and only its result waits.
            Calm.AfterTyping(() =>   // The result closes the chat.
                matchMgr?.GetResult(isStage, m.IntValue, m.StringValue, m.Msg, m.StringValue2));
        }
        if (userInfoMgr!.IS_TUTORIAL_PLAYING)
            MainSceneItem.AddOnHomeEvent(Show);
        else
            LoadingController.AddLoadingDoneEvent(Show);   // The HUD, which shows it, may still be loading after a restart.
    }

    static void ShowDiceResult(SessionMessage m)
    {
        KBattleScript.s_instance.OrNull()?.StopTimers();   // The stage is over, and only its result waits for the dice.
        var offeredAt = Clock.RealTime;
        Calm.AfterTyping(() => matchMgr!.GetResultAhead(m.Msg, result =>
        {
            var dice = DiceRewardManager.ShowStageDiceResultPopup(m.StringValue2,
                () => userInfoMgr?.resultStage(m.IntValue, m.StringValue, result));
            // The server's countdown has begun with the message.
            foreach (var prize in dice.OrNull()?.GetComponentsBelow<DiceRewardController>() ?? [])
                prize.Shorten(Clock.RealTime - offeredAt);
        }));
    }

    // --- Loot and experience

    static void TakeLoot(SessionMessage m)
    {
        switch (m.Msg)
        {
            case "GLD":
                KBattleScript.StartUnitEff("DropGold", m.IntValue, m.StringValue);
                if (areaNpcMgr!.IsTotalRewardStage())
                    areaNpcMgr.AddTotalGoldInStage(m.IntValue);
                break;
            case "HERO_EXP":
                areaNpcMgr!.AddTotalExpInStage(m.IntValue);
                break;
            default:
                itemMgr!.AddQuestRewardLootItem(m.Msg, m.IntValue, m.IntValue2, m.IntValue3, (int)m.LongValue,
                    (int)m.LongValue2, "LOOT", 0);
                break;
        }
    }

    static void TakeExperience(SessionMessage m)
    {
        if (VLJson.ToObject<rk.ExpInfo?>(m.Msg ?? "") is not { } gain)
            return;
        if (gain.PVP_LV == 0)
        {
            KBattleScript.StartUnitEff("DropXP", m.IntValue, m.StringValue);
            if (areaNpcMgr!.IsTotalRewardStage() && !AddToStage(gain, m.IntValue))
                return;
        }
        unitMgr!.updateUnitExp(gain);
    }

    // Adds experience that was earned in the current stage to the total that is shown at its end. Returns false if it
    // is the reward of an unknown quest.
    static bool AddToStage(rk.ExpInfo gain, int exp)
    {
        if (gain.LOG_TYPE == "QUEST_REWARD_RECEIVE")
        {
            if (MainDataProvider.getQuestProvider()?.getQuestListByIdx((int)gain.LOG_KEY) is not { Count: > 0 } steps)
            {
                Log.Error("No Quest Info error");
                return false;
            }
            if (areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == steps[^1].LOC_TARGET_IDX)
                areaNpcMgr.AddTotalExpInStage(exp);
        }
        else if (gain.LOG_TYPE is "FIELD" or "PARTY")
        {
            areaNpcMgr!.AddTotalExpInStage(exp);
        }
        return true;
    }

    // Shows an item to roll for. If a popup is open, a new item waits until that is closed.
    static void AskForDice(SessionMessage m)
    {
        var now = Clock.RealTime;
        if (PopupManager.isPopupOn() && !DiceRewardManager.IsOnShow(m.StringValue))
            PopupManager.onPopupClose += () => DiceRewardManager.ShowOffer(m, now);
        else
            DiceRewardManager.ShowOffer(m, now);
    }

    // Shows the dice result after half a second, while the dice seem to roll.
    static void ShowDiceLater(SessionMessage m)
    {
        if (instance.Alive())
            VLUtil.Invoke2(instance, () => DiceRewardManager.diceResult(m), 0.5f, "");
    }

    // --- Chat and guild

    static void TellMissingChannel(SessionMessage m)
    {
        Log.Error($"NO_CH : {m.StringValue}, {m.Msg}");
        switch (m.StringValue)
        {
            case "GD":
                Toast(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD]);
                break;
            case "PT":
                Toast(RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_NO_PARTY]);
                break;
            default:
                chatMgr!.AddMsg(m);
                break;
        }
    }

    static void TellInvitationAnswer(SessionMessage m)
    {
        if (m.Msg == "Y")
        {
            Calm.Tell("길드 신청 수락", $"<{m.StringValue}>님이 초대에 응하였습니다.");
            guildMgr!.loadGuildInfo(null, true);
        }
        guildMgr!.loadInvitedUserList(null);
    }

    static void ReloadGuildRequests(SessionMessage m)
    {
        if (m.Msg == "INVITED")
            guildMgr!.loadInvitedGuildList(null);
        else if (m.Msg == "REQUESTED")
            guildMgr!.loadRequestGuildList(null);
    }

    static void ReloadGuild(SessionMessage m)
    {
        if (m.Msg is not ("APPROVE" or "INVITE"))
        {
            guildMgr!.loadGuildInfo(null, true);
            return;
        }
        guildMgr!.loadRequestedUserList(null);
        guildMgr.loadInvitedUserList(null);
    }

    static void ShowRealmBattle(SessionMessage m)
    {
        if (VLJson.ToObject<rk.GuildRvrInfo?>(m.StringValue ?? "") is not { } info)
            return;
        (realmBattle, isRealmBattleNew) = (info, true);
        TellRealmBattle();
    }

    static void TellRealmBattle()
    {
        if (realmBattle == null || !guild_rvr_ctrl.Alive())
            return;
        if (isRealmBattleNew)
            guild_rvr_ctrl.SetGuildRvrInfo(realmBattle);
        else
            guild_rvr_ctrl.ShowScores(realmBattle);
        isRealmBattleNew = false;
    }

    /// <summary>Whether the realm battle in the current stage is won, lost or drawn.</summary>
    internal static bool IsRealmBattleOver => realmBattle?.GUILD_RVR1 is { IS_DECIDED: true };

    /// <summary>The result of the realm battle, if a screen has covered the HUD since it arrived. Null if the player has
    /// seen it, or there is none.</summary>
    internal static rk.GuildRvrRecord? UnseenRealmResult
        => isRealmBattleNew && realmBattle?.OwnRecord is { IS_DECIDED: true } own ? own : null;

    /// <summary>Called when the player enters a stage.</summary>
    internal static void ForgetRealmBattle() => realmBattle = null;

    static void RunScript(SessionMessage m)
    {
        if (m.Msg == "NoticeMsgDisplayer")
            NoticeMsg(m);
        else
            DoLua(m);
    }
}
