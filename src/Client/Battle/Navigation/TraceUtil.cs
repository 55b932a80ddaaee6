using System.Numerics;

namespace Larkfield;

/// <summary>Sends the hero to an NPC, monsters or a player in any stage; screens and quests all use it. Remembers the
/// goal, so that the HUD can name it and the walk can continue after instant travel.</summary>
public partial class TraceUtil : Component
{
    static int _stageIdx, _npcIdx;
    static long _targetSeq;

    /// <summary>In a list of monster indexes, this value stands for the heroes of other players.</summary>
    public const int Heroes = 0;

    // The kinds of monster that the hero is walking to. Copied from the caller's set, which may change.
    static HashSet<int> _mobList = [];
    static bool _explicitCancel, _isWithFighting;
    static Action<bool>? _onReached;

    /// <summary>The achievement (ACHIEVEMENT_IDX) for which the hero hunts, and with which the hunt ends. 0 if he was sent off
    /// for another reason.</summary>
    internal static int HuntedFor { get; set; }

    /// <summary>The name of the NPC or monster to which the hero is walking. `GetTargetName` updates it.</summary>
    public static string s_targetName = "";
    static int s_lastTargetId;

    /// <summary>The stage that the hero is walking to; 0 means the stage where the hero is now.</summary>
    public static int STAGE_IDX => _stageIdx;

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        Remember(0, 0, 0, [], false, false, null);
        (s_targetName, s_lastTargetId) = ("", 0);
    }

    public static bool IsTracable(int stage_idx, bool no_toast)
        => MainDataProvider.getDisplayConditionProvider()?.CheckStage(stage_idx, no_toast) != false
            && KBattleScript.GetDistanceToNPCInStage(stage_idx, 0) >= 0;

    /// <summary>Whether the hero can walk to a stage. Always true in a dungeon, because the route isn't known
    /// there.</summary>
    public static bool IsWalkable(int stage_idx)
        => MainDataManager.getAreaNpcDataManager()?.IsIDStage() == true || IsTracable(stage_idx, no_toast: true);

    /// <summary>Whether the stage is a field that is open to the hero, but to which no portals lead from here. False during
    /// a fight that the player should leave only by its door.</summary>
    internal static bool IsOffTheRoads(int stage_idx)
        => MainDataProvider.getStageProvider()?.getInfo(stage_idx) is { FIELD_TYPE: "MMO", STAGE_TYPE: "NORMAL" }
            && MainDataManager.areaNpcMgr?.IsFightStage() != true && !IsTracable(stage_idx, no_toast: true)
            && MainDataProvider.getDisplayConditionProvider()?.CheckStage(stage_idx, noToast: true) != false;

    /// <summary>Calls `beginWalk`, which leads the hero to a goal in the stage. If no portals lead there, he first enters the
    /// stage directly, as from the map.</summary>
    internal static void TravelTo(int stage_idx, Action beginWalk)
    {
        if (IsOffTheRoads(stage_idx))
            MainDataManager.userInfoMgr?.EnterField(MainDataProvider.getStageProvider()?.getInfo(stage_idx),
                () => LoadingController.AddLoadingDoneEvent(beginWalk), ignoreMenuChecker: false, 0);
        else
            beginWalk();
    }

    /// <summary>Starts walking the hero to an NPC. If its stage can't be reached, shows a message, calls `onReached`
    /// with false and returns false.</summary>
    public static bool BeginTraceNpc(
        int stage_idx, int npc_idx, bool explicitCancel, bool isWithFighting, bool cancelQuest, Action<bool>? onReached)
    {
        if (!MayBegin(stage_idx, cancelQuest))
        {
            onReached?.Invoke(false);
            return false;
        }
        Remember(stage_idx, npc_idx, 0, [], explicitCancel, isWithFighting, onReached ?? StopWhenOver);
        KBattleScript.MoveToNPCInStage(stage_idx, npc_idx, explicitCancel, isWithFighting, _onReached);
        return true;
    }

    public static bool BeginTraceMob(
        int stage_idx, HashSet<int>? mob_list, bool explicitCancel, bool isWithFighting, bool cancelQuest)
    {
        // `MayBegin` ends the previous walk, which may clear the caller's `mob_list`. So copy it first.
        HashSet<int>? prey = mob_list == null ? null : [.. mob_list];
        if (!MayBegin(stage_idx, cancelQuest))
            return false;
        Remember(stage_idx, 0, 0, [.. prey ?? []], explicitCancel, isWithFighting, null);
        if (MainDataProvider.getStageProvider()?.getInfo(stage_idx)?.FIELD_NAME is not { } field
            || BattleProvider.Current?.GetFieldConfig(field) == null)
            return false;
        var spawns = MainDataProvider.getStageMonsterProvider();
        var spawn = spawns?.getStageMonsterNoDuplicateByStageIdx(stage_idx, true).FirstOrDefault(row => _mobList.Contains(row.MOB_IDX))
            // That list has no herbs. Despite its name, this method finds any monster or herb.
            ?? _mobList.Select(mob => spawns?.getFieldBossInfo(stage_idx, mob)).FirstOrDefault(row => row != null);
        if (spawn != null)
            // The display of the hero's goal shows the name of the first monster in the list, so begin with one that
            // lives in this stage.
            _mobList = [spawn.MOB_IDX, .. _mobList];
        var spotName = spawn?.SPOT_NAME ?? (_mobList.Contains(Heroes) ? CampOfRivals(stage_idx) : null);
        var spot = KBattleScript.FindSpotInStage(stage_idx, spotName) ?? new Vector3(float.NaN, 0, 0);
        KBattleScript.MoveToMobInStage(stage_idx, explicitCancel, isWithFighting, prey, spot);
        return true;
    }

    // Returns the name of the spot where an NPC of the other camp stands, because enemy players are likely to be near
    // it.
    static string? CampOfRivals(int stage_idx) => MainDataProvider.getNpcProvider()?.getListByStage(stage_idx)
        .Find(npc => npc.CAMP_ID > 0 && npc.CAMP_ID != KBattleScript.campId())?.SPOT_NAME;

    /// <summary>Starts walking the hero to a player, who may be in another channel or stage. A `chNum` of 0 means the
    /// hero's own channel.</summary>
    public static bool BeginTracePlayer(int stage_idx, long target_seq, int chNum, Action<bool>? onReached)
    {
        KBattleScript.s_instance.OrNull()?.CancelPresentTracking();
        Remember(stage_idx, 0, target_seq, [], false, false, onReached ?? StopWhenOver);
        if (chNum == 0)
            chNum = MainDataManager.getUserInfoDataManager()?.getCurrentChannel() ?? 0;
        KBattleScript.MoveToPlayerInStage(stage_idx, target_seq, chNum, false, false, _onReached);
        return true;
    }

    /// <summary>Starts walking the hero to a position in the current stage, given in metres east and north. Shows a
    /// message and returns false if there is no path.</summary>
    public static bool BeginTraceSpot(float x, float z)
    {
        if (KBattleScript.s_instance.OrNull() is not { } scene || scene.FindSpotOnFoot(x, z) is not { } spot)
        {
            PopupManager.ToastAlert(L.T("그곳까지는 길이 없습니다."));
            return false;
        }
        MainDataManager.getQuestDataManager()?.CancelQuest(false);
        Remember(KBattleScript.CurrentStageIdx, 0, 0, [], false, false, null);
        scene.MoveToSpot(spot);
        return true;
    }

    /// <summary>Makes the hero fight those who attack him, and nobody else, until there are none. Calls `onCancel` if
    /// this ends earlier.</summary>
    public static void FightBack(Action? onCancel = null)
    {
        Remember(KBattleScript.CurrentStageIdx, 0, 0, [], false, false, null);
        KBattleScript.s_instance.OrNull()?.FightBack(onCancel);
    }

    // Ends the hero's current automatic walk, so that one to this stage can begin. If the stage can't be reached, shows
    // a message and returns false.
    static bool MayBegin(int stage_idx, bool cancelQuest)
    {
        var isTracable = IsTracable(stage_idx, false);
        if (!isTracable)
            PopupManager.ToastAlert(L.T("현재 지역에서는 이용할 수 없습니다."));
        if (!isTracable || cancelQuest)
            MainDataManager.getQuestDataManager()?.CancelQuest(false);
        if (isTracable)
            KBattleScript.s_instance.OrNull()?.CancelPresentTracking();
        return isTracable;
    }

    static void Remember(int stage, int npc, long player, HashSet<int> mobs, bool explicitCancel, bool withFighting,
        Action<bool>? onReached)
    {
        (_stageIdx, _npcIdx, _targetSeq, _mobList) = (stage, npc, player, mobs);
        (_explicitCancel, _isWithFighting, _onReached, HuntedFor) = (explicitCancel, withFighting, onReached, 0);
    }

    static void StopWhenOver(bool isReached) => StopTrace(true, false);

    /// <summary>Whether the hero is walking to a goal automatically.</summary>
    internal static bool IsUnderWay => KBattleScript.s_instance.OrNull()?.IsAutoTracking() == true;

    /// <summary>Handles a tap on a button that starts an automatic walk or, if `isUnderWay`, stops it. Ignores the
    /// second tap of a double click, which would stop the walk at once.</summary>
    public static void Toggle(bool isUnderWay, Action begin, Action end)
    {
        const double doubleClick = 0.5;
        if (!isUnderWay)
        {
            Lead.Ask();
            begin();
        }
        else if (!Lead.WasAskedWithin(doubleClick))
        {
            end();
            Lead.End();
        }
    }

    /// <summary>Stops any automatic walk, and deselects the current quest so that it doesn't start another
    /// one.</summary>
    public static void StopLeading()
    {
        Lead.End();
        MainDataManager.getQuestDataManager()?.CancelQuest(false);
        StopTrace(true, false);
    }

    /// <summary>Stops the hero's automatic walk. If `init` is true, also forgets the NPC or monsters that were its
    /// destination. If `ignoreOnCancel` is true, the walk's `OnCancel` isn't called.</summary>
    public static void StopTrace(bool init, bool ignoreOnCancel)
    {
        if (init)
            (_npcIdx, _mobList) = (0, []);
        KBattleScript.CancelTrack(ignoreOnCancel);
        if (KBattleScript.s_instance.OrNull() is { autoMode: not PlayerAutoMode.MANUAL } scene)
            scene.SetAutoAttack(PlayerAutoMode.MANUAL, stopTracking: true);
    }

    /// <summary>Whether the hero is automatically walking to this NPC or kind of monster. `objIdx` is its NPC_IDX or
    /// MOB_IDX.</summary>
    public static bool CheckTrace(int objIdx) => objIdx == _npcIdx || _mobList.Contains(objIdx);

    /// <summary>Updates `s_targetName`, the name of the NPC or monster to which the hero is walking automatically. It is
    /// empty on the way to other players' heroes. Runs every frame, so it looks up the name only when the hero has a new
    /// destination.</summary>
    public static void GetTargetName()
    {
        if (_npcIdx > 0 && TakeName(_npcIdx, static idx => MainDataProvider.getNpcProvider()?.getInfo(idx)?.NPC_NAME))
            return;
        if (_mobList.Count == 0 || _mobList.Contains(Heroes))
        {
            (s_targetName, s_lastTargetId) = ("", 0);
            return;
        }
        Func<int, string?> nameOfMonster = static idx => MainDataProvider.getMonsterProvider()?.getInfo(idx)?.MOB_NAME;
        if (KBattleScript.s_instance.OrNull()?.getTarget() is { } target)
        {
            TakeName(target.mobIdx, nameOfMonster);
            return;
        }
        foreach (var mob in _mobList)
            if (TakeName(mob, nameOfMonster))
                return;
    }

    static bool TakeName(int idx, Func<int, string?> nameOf)
    {
        if (idx != s_lastTargetId && nameOf(idx) is { } name)
            (s_lastTargetId, s_targetName) = (idx, name);
        return idx == s_lastTargetId;
    }
}

public static partial class NPCFactory
{
    public static void MoveToNpc(int npc_idx, Action<bool>? callback)
        => MoveToNpc(KBattleScript.CurrentStageIdx, npc_idx, callback);

    public static void MoveToNpc(int stage_idx, int npc_idx, Action<bool>? callback)
        => TraceUtil.BeginTraceNpc(stage_idx, npc_idx, explicitCancel: true, isWithFighting: false, cancelQuest: false, callback);
}
