using RC;

namespace Larkfield;

// Moves that start in a field: portals, warps, and following another player.
public partial class UserInfoDataManager
{
    // The portal whose use was requested from the battle server. Empty once the server has replied.
    string last_level_name = "", last_spot_name = "";

    // Enters the destination of an accepted warp. Runs when the warp effect has ended.
    Action? afterEff;

    // Whether a warp was requested, and whether its effect has ended. The effect may end before the server replies.
    bool isWarpAsked, isWarpEffectOver;

    public void clearEnter() => last_level_name = last_spot_name = "";

    /// <summary>Tells the player why the stage behind the portal whose use was requested is locked. Returns false if it
    /// isn't.</summary>
    internal bool TellIfPortalLocked() => Area.getNowNpcList().Exists(npc => npc.NPC_TYPE == "PORTAL"
        && npc.SPOT_NAME == last_spot_name && FindStage(npc.STAGE_IDX, null)?.FIELD_NAME == last_level_name
        && MainDataProvider.getDisplayConditionProvider()?.CheckStage(npc.STAGE_IDX, noToast: false) == false);

    /// <summary>Called when the hero stands in a portal. Asks the battle server to move the player.</summary>
    public void EnterFieldByMsg(string level_name, string spot_name)
        => MainSceneItem.AddOnHomeEvent(() => KBattleScript.CheckHold(() =>
        {
            if (level_name == last_level_name || spot_name == last_spot_name)
                return;
            (last_level_name, last_spot_name) = (level_name, spot_name);
            var move = new vq.CMsgMoveZone { LEVEL_NAME = level_name, SPOT_NAME = spot_name };
            KBattleScript.s_instance.OrNull()?.Send(move);
        }));

    /// <summary>Called when the server has moved the player to another stage.</summary>
    public void ZoneMoved(long battleServerId, int stageIdx, int chNum, string? bg_name, string? q_load)
    {
        Log.Error("ZoneMoved!");
        last_bg = "";
        if (FindStage(stageIdx, null) is not { } stage)
            return;
        tryEnterFiledStageIdx = stageIdx;
        if (NowStage() is { } now && now.STAGE_IDX != stage.STAGE_IDX && !HaveSameBase(now, stage))
            Matches.ResetParty();
        Arrive(stage, chNum, (uint)battleServerId, bg_name, false);
        KBattleScript.s_instance.OrNull()?.IgnorePushBack();
        TellArrival();
        if (q_load == "QUEST_LOAD")
            ReloadQuests();
    }

    static bool HaveSameBase(rk.Stage now, rk.Stage next)
        => next.BASE_STAGE_IDX != 0 && (now.STAGE_IDX == next.BASE_STAGE_IDX || now.BASE_STAGE_IDX == next.BASE_STAGE_IDX);

    static void ReloadQuests() => Quests.loadUserQuest(null, is_first_request: false, update_npc: true);

    /// <summary>Warps to an NPC, a monster or a player. Other moves are refused until the warp has ended.</summary>
    public void WarpTo(int stage_idx, int npc_idx, int mob_idx, long target_seq, Action cb)
    {
        if (MainDataProvider.getStageProvider()?.getInfo(stage_idx) is not { STAGE_IDX: not 0 } stage)
        {
            Log.Error("No stage " + stage_idx);
            return;
        }
        KBattleScript.SetHoldLoading(true);
        (isWarpAsked, isWarpEffectOver) = (true, false);
        MainDataManager.StartLoading(true, false);
        user.warp_to(Server, stage_idx, npc_idx, mob_idx, target_seq, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isWarpAsked = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) != false || !reply.result)
            {
                KBattleScript.SetHoldLoading(false);
                return;
            }
            afterEff = () => ArriveByWarp(stage, reply, cb);
            if (isWarpEffectOver)
                DoAfterEff();
            if (reply.itemUsed)
                MainDataManager.itemMgr!.updateItemList(null, true, true);
        });
    }

    /// <summary>Called when the effect of a teleport has ended. Moves the hero to his destination, or leaves this to
    /// the server's reply if that hasn't arrived yet.</summary>
    public void DoAfterEff()
    {
        var arrive = afterEff;
        // If the server hasn't replied yet, this makes its reply move the hero as soon as it arrives.
        isWarpEffectOver = isWarpAsked && arrive == null;
        afterEff = null;
        arrive?.Invoke();
    }

    void ArriveByWarp(rk.Stage stage, user.warp_to_res reply, Action cb)
    {
        KBattleScript.InitHoldLoading();
        if (reply.sameStage)
        {
            cb();
            return;
        }
        tryEnterFiledStageIdx = stage.STAGE_IDX;
        Arrive(stage, reply.chNum, reply.battleServerId, reply.bg_name, IsSame(reply.bg_name),
            isSamePicture: last_bg == (reply.bg_name ?? ""));
        onChannelListUpdate.Raise();
        LoadingController.AddLoadingDoneEvent(cb);
        if (reply.q_load)
            ReloadQuests();
    }

    /// <summary>Asks the server to move this player to the stage of another player. A push message then starts the
    /// move, not the reply.</summary>
    public void FollowEnter(long follow_seq) => user.follow_enter(Server, follow_seq, OnReply<user.follow_enter_res>(reply =>
    {
        if (FindStage(reply.stageIdx, "No stage info") is not { } stage)
            return;
        var level = SettingProvider.GlobalSetting.RVR_ENTER_LEVEL;
        if (stage.STAGE_TYPE == "RVR" && MainDataManager.unitMgr!.getMainUnit().LEVEL < level)
            MainDataManager.Toast(L.T("분쟁 지역은 _LEVEL_레벨 이후부터 입장이 가능합니다.")!.Replace("_LEVEL_", level.ToString()));
        else if (stage.STAGE_TYPE == "RVR" && !reply.ret)
            MainDataManager.Toast(L.T("분쟁 지역 채널에 더이상 입장할 수 없습니다."));
        else if (reply.q_load)
            ReloadQuests();
    }));
}
