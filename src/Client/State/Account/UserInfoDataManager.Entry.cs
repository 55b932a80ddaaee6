using RC;

namespace Larkfield;

// Entering the lobby, fields, the guild's town and challenges. The client changes nothing until the server has agreed. The
// screen is covered until then, so that the player can't choose a second way, which would cost him the entry that he has
// used up for the first.
public partial class UserInfoDataManager
{
    /// <summary>The stage that the player last tried to enter. Further attempts to enter it are ignored until this is
    /// reset to 0.</summary>
    public int tryEnterFiledStageIdx;

    // The name of the loaded level. Empty if the next arrival must reload the level, even if it is the same.
    string last_bg = "";

    // The stage of the request to enter a field that is waiting for the server's reply. 0 if there is none.
    int enteringStageIdx;
    readonly List<Action> after_list = [];

    // The callbacks that wait for the reply to a request to enter the lobby or the guild's town. Null if no such request is
    // running.
    List<(Action? Entered, Action? Failed)>? lobbyWaiters;

    // Whether that request to enter the lobby tells the server that the player leaves the guild's town.
    bool isLeavingTown;

    List<Action?>? guildWaiters;

    /// <summary>Whether the player has asked to enter another stage and the server hasn't answered yet.</summary>
    internal bool IsChangingStage => enteringStageIdx != 0 || lobbyWaiters != null || guildWaiters != null;

    static AreaNpcDataManager Area => MainDataManager.areaNpcMgr!;
    static QuestDataManager Quests => MainDataManager.questMgr!;
    static MatchDataManager Matches => MainDataManager.matchMgr!;

    public rk.Stage? NowStage() => Area.CURRENT_STAGE;
    public void ClearEnterFieldStageIdx() => tryEnterFiledStageIdx = 0;
    public void InitLastBg() => last_bg = "";

    /// <summary>Enters the game after the login or the selection of a hero. Also re-enters the current stage after a
    /// change of hero.</summary>
    public void EnterFirst(bool isCurrentFieldHeroChange, Action? cb, bool updateEquipSetStat)
    {
        if (MainDataManager.unitMgr!.MAIN_UNIT is not { UNIT_SEQ: not 0 } hero)
        {
            ChooseFirstHero();
            return;
        }
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() != null)
            MainDataManager.voiceTalkMgr?.SetProfile();
        if (!isCurrentFieldHeroChange)
        {
            if (updateEquipSetStat)
                MainDataManager.unitMgr.GetEquipSetStat(hero.EQUIP_SETTING_IDX);
            // If the server refuses, the hero stays where he is, but the caller must still load his data.
            var then = Once(cb);
            EnterLobby(false, then, failed: then);
            return;
        }
        tryEnterFiledStageIdx = 0;
        if (NowStage()?.STAGE_TYPE == "GUILD_TOWN")
            EnterGuild(false, null);
        else
            EnterField(NowStage(), null, false, 0);
    }

    static void ChooseFirstHero()
    {
        VLAssetBundleManager.LoadScene("03_Scene_Select_Hero");
        VLLogUtil.SendCheckFunnelLog("EVENT_NAME_COMPLETED_REGISTRATION");
        if (SDKManager.instance.OrNull() is not { } sdk)
            return;
        sdk.tuneMgr.OrNull()?.SendEvent("registration");
        sdk.kochavaMgr.OrNull()?.KochavaFireEvent("Registration Complete");
    }

    // --- The lobby

    public void EnterLobby(Action? cb) => EnterLobby(false, cb);

    public void EnterLobby(bool doExitGuildTown, Action? cb, Action? failed = null)
    {
        if (lobbyWaiters != null)
        {
            // The request under way may not say that the player leaves the guild's town. Then a second one must.
            Action? leaveTown = doExitGuildTown && !isLeavingTown ? () => EnterLobby(true, cb, failed) : null;
            lobbyWaiters.Add((leaveTown ?? cb, leaveTown ?? failed));
            return;
        }
        (lobbyWaiters, isLeavingTown) = ([(cb, failed)], doExitGuildTown);
        Quests.CancelQuest(setAuto: true);
        tryEnterFiledStageIdx = 0;
        last_bg = "";
        // If the player isn't in any stage yet, a refusal must end the session. Otherwise, the screen would stay empty.
        var isNowhere = NowStage() == null;
        List<(Action? Entered, Action? Failed)> waiters = [];
        var take = isNowhere ? MainDataManager.OnVitalReply<user.enter_lobby_res>(Enter)
            : OnReply<user.enter_lobby_res>(Enter, Fail);
        MainDataManager.StartLoading(true, false);
        user.enter_lobby(Server, doExitGuildTown, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            (waiters, lobbyWaiters) = (lobbyWaiters ?? [], null);
            take(reply, error);
        });

        void Enter(user.enter_lobby_res reply)
        {
            if (FindStage(reply.stageIdx, "stage is null") is not { } stage)
            {
                if (isNowhere)
                    MainDataManager.instance.OrNull()?.EndFailedLoad();
                else
                    Fail();
                return;
            }
            Matches.Recall(stage, () => Settle(reply, stage));
        }

        void Fail()
        {
            LoadingController.SetAfterLoadingScene(null);   // The screen was meant for home, not for the next dungeon or match.
            waiters.ForEach(waiter => waiter.Failed?.Invoke());
        }

        void Settle(user.enter_lobby_res reply, rk.Stage stage)
        {
            // Reset it again: a portal may have moved the hero to a field after the request, and that field must stay open.
            tryEnterFiledStageIdx = 0;
            Arrive(stage, reply.currChannelNum, reply.battleServerId, reply.bg_name, IsSame(reply.bg_name), () =>
            {
                Area.InitTotalStageReward();
                if (stage.IS_MODE_STAGE == "Y")
                    Matches.ApplyParty();
                else
                    Matches.ResetParty();
            });
            TellArrival();
            if (reply.q_load)
                Quests.loadUserQuest(Quests.UpdateResetATypeQuest, is_first_request: false, update_npc: true);
            waiters.ForEach(waiter => waiter.Entered?.Invoke());
        }
    }

    /// <summary>Enters the lobby. Quests that must be completed within the current stage are reset first.</summary>
    public void EnterLobbyWithQuestCheck(Action? cb) => Quests.ExitCheck(() => EnterLobby(false, cb));

    /// <summary>Leaves a game mode before it has ended.</summary>
    public void GiveUp() => user.give_up(Server, OnCoveredReply<user.give_up_res>(_ => EnterLobby(false, null)));

    // --- The guild's town

    /// <summary>Enters the guild's town. With `check`, first checks whether the player can teleport from the current
    /// stage. Without it, he is on his way out of a guild's stage, and enters the lobby if he is no longer in a
    /// guild.</summary>
    public void EnterGuild(bool check, Action? cb)
    {
        if (guildWaiters != null)
        {
            guildWaiters.Add(cb);
            return;
        }
        if (check && !Area.CheckAvailFieldForTeleport())
            return;
        guildWaiters = [cb];
        Quests.CancelQuest(setAuto: true);
        List<Action?> waiters = [];
        var take = OnReply<user.enter_guild_res>(Enter);
        MainDataManager.StartLoading(true, false);
        user.enter_guild(Server, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            (waiters, guildWaiters) = (guildWaiters ?? [], null);
            take(reply, error);
            if (!check && error?.ErrorCode == RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD)
                EnterLobby(() => waiters.ForEach(waiter => waiter?.Invoke()));
        });

        void Enter(user.enter_guild_res reply)
        {
            if (FindStage(reply.stageIdx, "stage is null") is not { } stage)
                return;
            tryEnterFiledStageIdx = stage.STAGE_IDX;
            Arrive(stage, 0, reply.battleServerId, "", false, Matches.ResetParty);
            TellArrival();
            waiters.ForEach(waiter => waiter?.Invoke());
        }
    }

    /// <summary>Enters the siege directly. For developers.</summary>
    public void CheatGuildSiegeEnter()
    {
        Quests.CancelQuest(false);
        vesper.enter_siege_Cheat(Server, OnReply<vesper.enter_siege_Cheat_res>(reply =>
        {
            if (FindStage(reply.stageIdx, null) is not { } stage)
                return;
            Arrive(stage, 0, reply.battleServerId, "", false);
            onChannelListUpdate.Raise();
        }));
    }

    // --- Entering the field of a stage

    public void EnterChallenge(rk.Challenge cha, bool noCheck, Action? cb)
    {
        if (!noCheck && !Area.CheckAvailFieldForTeleport())
            return;
        Quests.CancelQuest(setAuto: true);
        tryEnterFiledStageIdx = 0;   // Otherwise, `EnterField` would refuse to enter the same stage twice in a row.
        EnterField(cha.STAGE, () =>
        {
            cb?.Invoke();
            if (cha.STAGE?.STAGE_TYPE == "INFINITE")
                MainDataManager.tryCntMgr!.getTryCount(cha.TRY_CNT_IDX, null);
        }, false, 0);
    }

    /// <summary>Enters a field. `ignoreMenuChecker` skips the checks for open popups and unsaved changes. `q_idx` is
    /// the quest for which the player goes there.</summary>
    public void EnterField(rk.Stage? stage, Action? cb, bool ignoreMenuChecker, int q_idx)
    {
        Quests.CancelQuest(setAuto: true);
        KBattleScript.CheckHold(() =>
        {
            if (ignoreMenuChecker)
            {
                PopupManager.close(isAll: true);
                MenuChangeChecker.ClearChecker();
            }
            _EnterField(stage, cb, q_idx);
        });
    }

    public void _EnterField(rk.Stage? stage, Action? cb, int q_idx)
    {
        if (StageProvider.IsNullOrEmpty(stage))
        {
            Log.Error("NO STAGE INFO");
            return;
        }
        var target = stage!;
        // A second request would use up another entry to a challenge, and end the first one's connection to the field.
        if (target.STAGE_IDX == tryEnterFiledStageIdx || target.STAGE_IDX == enteringStageIdx)
        {
            Log.Error($"[EnterField] Duplicate Call To Stage: {target.STAGE_IDX}");
            return;
        }
        enteringStageIdx = tryEnterFiledStageIdx = target.STAGE_IDX;
        var wasMode = NowStage() is { STAGE_TYPE: not ("NORMAL" or "GUILD_TOWN") };
        var isRetry = NowStage()?.STAGE_IDX == target.STAGE_IDX;
        MainDataManager.StartLoading(true, false);
        user.enter_field(Server, target.STAGE_IDX, q_idx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            var hasArrived = error == null && Guard.Run(() => ArriveInField(target, reply, wasMode, cb));
            if (!hasArrived && tryEnterFiledStageIdx == target.STAGE_IDX)
                tryEnterFiledStageIdx = 0;   // The player couldn't enter the stage, so allow another attempt.
            MainDataManager.instance.OrNull()?.IsError(error);
            doAfter();
            if (error == null && reply.q_load)
                Quests.loadUserQuest(ChaseQuest, is_first_request: false, update_npc: !isRetry);
        });
    }

    void ArriveInField(rk.Stage stage, user.enter_field_res reply, bool wasMode, Action? cb)
    {
        // Set it again: a portal may have moved the hero to another field after the request.
        tryEnterFiledStageIdx = stage.STAGE_IDX;
        var isSame = IsSame(reply.bg_name) && stage.STAGE_TYPE is "NORMAL" or "ESCORT" or "LOBBY";
        Arrive(stage, reply.currChannelNum, reply.battleServerId, reply.bg_name, isSame, () =>
        {
            Matches.CheckMatchedStage(stage);
            if (wasMode && stage.STAGE_TYPE is "NORMAL" or "GUILD_TOWN")
                Matches.ResetParty();
            if (stage.REQ_MATCH == "N")
                Matches.ClearMatching();
        });
        cb?.Invoke();
        TellArrival();
        if (SetsOffAtEntry && !HasOwnQuest(stage) && NextLead.HasLedIntoFight(stage))
            LoadingController.AddLoadingDoneEvent(static () => KBattleScript.s_instance.OrNull()?.FightOnAtEntry());
    }

    /// <summary>Runs the action after the current request to enter a field has succeeded or failed, or at once if there
    /// is none.</summary>
    public void AddAfterEnterField(Action ac)
    {
        if (enteringStageIdx != 0)
            after_list.Add(ac);
        else
            ac();
    }

    public void doAfter()
    {
        Log.Error($"doAfter : {after_list.Count}");
        enteringStageIdx = 0;
        var waiting = after_list.ToArray();
        after_list.Clear();
        foreach (var action in waiting)
            Guard.Run(action);
    }

    // Whether the player has enabled the option that the hero sets off by himself when he enters a dungeon or match.
    static bool SetsOffAtEntry => GameOptionController.GetOption(GameOptionController.AUTO_CHASE) == "ON";

    // Whether a quest of the stage itself leads the hero there.
    static bool HasOwnQuest(rk.Stage stage) => MainDataProvider.getStageProvider()?.IsAutoChaseStage(stage.STAGE_TYPE) == true;

    // Starts following the first quest of this stage if the player has enabled that option.
    void ChaseQuest()
    {
        if (!SetsOffAtEntry || NowStage() is not { } stage || !HasOwnQuest(stage))
            return;
        LoadingController.AddLoadingDoneEvent(() =>
        {
            if (Quests.GetNewQuestManager() is not { } shown || Quests.getStageQuestList() is not { } quests)
                return;
            foreach (var quest in quests)
                if (shown.GetQuestCtrl(quest.QUEST_IDX) is { } slot)
                {
                    slot.SelectAtEntry();
                    return;
                }
        });
    }

    // --- Entering a stage

    static rk.Stage? FindStage(int stageIdx, string? complaint)
    {
        var stage = MainDataProvider.getStageProvider()?.getInfo(stageIdx);
        if (stage == null && complaint != null)
            Log.Error(complaint);
        return stage;
    }

    // Whether the new stage uses the level that is already loaded.
    bool IsSame(string? bg_name) => last_bg != "" && last_bg == bg_name;

    // Moves the player to the new stage. `settle` runs after the stage has been set and before the battle begins.
    void Arrive(rk.Stage stage, int channel, uint battleServer, string? bg_name, bool isSame, Action? settle = null,
        bool? isSamePicture = null)
    {
        var left = NowStage();
        currentChannelNum = channel;
        Area.CURRENT_STAGE = stage;
        settle?.Invoke();
        if (left != null && left.STAGE_IDX != stage.STAGE_IDX)
            MainDataManager.pvpMgr?.TellLeftMatch(left);
        MainDataManager.BattleServerId = battleServer;
        UnitAnimLoader.LoadHeroes(stage, isSame);
        KBattleScript.BeginBattle(isSamePicture ?? isSame);
        last_bg = bg_name ?? "";
    }

    void TellArrival()
    {
        onChannelListUpdate.Raise();
        clearEnter();
    }
}
