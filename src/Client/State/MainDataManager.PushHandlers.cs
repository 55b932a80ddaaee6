using vw;

namespace Larkfield;

// Handlers of the server's push messages that are too long for the table in `MainDataManager.Push.cs`.
public partial class MainDataManager
{
    /// <summary>The number of players ahead of this one in the queue for a full world; -1 until the server has reported
    /// it.</summary>
    public int ReadyUserCount = -1;

    SceneObject? serverScriptObject;

    // The controller of the realm battle's screen while that is open.
    static GuildRvrInfoController? guild_rvr_ctrl;

    public void SetReadyUserCount(int count) => ReadyUserCount = count;
    public void SetServerScriptObject(SceneObject? go) => serverScriptObject = go;
    public static void SetGuildRvrInfo(GuildRvrInfoController? grc) => guild_rvr_ctrl = grc;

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
        void Show() => matchMgr?.GetResult(isStage, m.IntValue, m.StringValue, m.Msg, m.StringValue2);
        if (userInfoMgr!.IS_TUTORIAL_PLAYING)
            MainSceneItem.AddOnHomeEvent(Show);
        else
            Show();
    }

    static void ShowDiceResult(SessionMessage m)
        => matchMgr!.GetResultAhead(m.Msg, result =>
            DiceRewardManager.ShowStageDiceResultPopup(m.StringValue2,
                () => userInfoMgr?.resultStage(m.IntValue, m.StringValue, result)));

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

    // Opens the dice popup. If another popup is open, waits until that is closed.
    static void AskForDice(SessionMessage m)
    {
        if (PopupManager.isPopupOn())
            PopupManager.onPopupClose += () => DiceRewardManager.ShowDiceRewardPopup(m);
        else
            DiceRewardManager.ShowDiceRewardPopup(m);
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
            Calm.AfterFight(() => PopupManager.showAlertPopup("길드 신청 수락", $"<{m.StringValue}>님이 초대에 응하였습니다."));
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
        if (VLJson.ToObject<rk.GuildRvrInfo?>(m.StringValue ?? "") is { } info && guild_rvr_ctrl.Alive())
            guild_rvr_ctrl.SetGuildRvrInfo(info);
    }

    static void RunScript(SessionMessage m)
    {
        if (m.Msg == "NoticeMsgDisplayer")
            NoticeMsg(m);
        else
            DoLua(m);
    }
}
