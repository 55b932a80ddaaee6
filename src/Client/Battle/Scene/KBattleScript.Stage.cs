using System.Numerics;
using System.Text;
using vq;

namespace Larkfield;

// Handles messages about the whole stage: steps, goals, timers, bosses, announcements, game speed and zone changes.
public partial class KBattleScript
{
    // --- The stage's current step and its goals

    public void addStepCountDelegate(EventManager.VoidDelegate cb) => data?.onStepCountChanged += cb;
    public void delStepCountDelegate(EventManager.VoidDelegate cb) => data?.onStepCountChanged -= cb;
    public int GetStepCount() => data?.stepCount ?? 0;

    void CMD_SetStepCount(VMsgSetStepCount x)
    {
        data.STEP_COUNT = x.WaveCount;
        MapSettingController.instance.OrNull()?.ObstacleDisenable(x.WaveCount);
        if (x.WaveCount == 1 && CurrentStage?.STAGE_TYPE == "GUILD_SIEGE")
            PopupManager.showGuildSiegeStartPopup(3);
    }

    void CMD_StageGoals(VMsgStageGoals x)
    {
        if (x.GoalList == null)
            return;
        foreach (var goals in uiCache.goals)
            goals.SetGoals(x.GoalList);
    }

    /// <summary>Returns the next corner of the hero's way to the stage's goal, or null if he needs no guidance: while an
    /// enemy is near, or if he finds the way by himself.</summary>
    public Vector3? FindWayToGoal()
    {
        const float nextCorner = 4;
        if (uiCache.goals is not [{ Next: { } goal }, ..] || getCurrentUnitObject() is not { isDead: false } hero || IsLed
            || autoMode != PlayerAutoMode.MANUAL || cutsceneCount > 0 || EnemiesInView.Exists(IsNear)
            || float.IsNaN(FindWalkLengthToObject(hero.displayPosition, goal)))
            return null;
        foreach (var corner in s_pathTemp)
            if (Vector3.Distance(corner, hero.displayPosition) > nextCorner)
                return corner;
        return null;
    }

    // --- Timers, announcements and texts

    void CMD_Timer(VMsgTimer x)
    {
        foreach (var timer in uiCache.timers)
            timer.SetTimer(x.Tag ?? "", x.Until);
    }

    public void StopTimers()
    {
        foreach (var timer in uiCache.timers)
            timer.StopTimer();
    }

    void CMD_BroadcastMessage(VMsgBroadcastMessage x)
    {
        foreach (var board in uiCache.messages)
            board.SetMessage(x.code, x.values ?? []);
    }

    void CMD_SetText(VMsgSetText x)
    {
        if (BattleProvider.GetPivotString(x.Key) is { Length: > 0 } name && data.GetDisplayObject(x.ObjId) is ZUnitObject unit)
            unit.SetText(name, BattleProvider.GetPivotString(x.Value) ?? "");
    }

    // Sets the game speed, and hides the HUD during slow motion. A value of 0 shows the HUD without changing the speed.
    void CMD_TimeScaleCheat(VMsgTimeScaleCheat x)
    {
        if (!float.IsFinite(x.TimeScale) || x.TimeScale < 0)
            throw new InvalidDataException($"{x.TimeScale} is no speed for the game");
        UIOnOffManager.SetEventMode(x.TimeScale is > 0 and < 1);
        if (x.TimeScale > 0)
            Clock.Scale = data.defaultTimeScale = x.TimeScale;
    }

    // --- Messages about boss fights, field bosses and the guild's tree

    void CMD_BossBattle(VMsgBossBattle x) => MainDataManager.SetBossBattleMode(x.Flag);

    void CMD_FieldBoss(VMsgFieldBoss x)
    {
        var boss = new rk.FieldBossInfo(x.StageIdx, x.BossIdx, x.Alive, x.IsKilled, x.Until);
        if (MainDataProvider.getStageProvider()?.getInfo(x.StageIdx)?.STAGE_TYPE == "GUILD_RVR")
            MainDataManager.areaNpcMgr?.GUILD_RVR_BOSS = boss;
        else
            MainDataManager.areaNpcMgr?.FIELD_BOSS = boss;
        if (x.Alive || MainDataProvider.getMonsterProvider()?.getInfo(x.BossIdx) is not { } monster)
            return;
        if (data.selectedUnitObject is not { } hero || hero.target != getUnitByBaseMobIdx(monster.BASE_MOB_IDX))
            return;
        UpdateCurrentTarget();
        foreach (var portrait in uiCache.currentTarget)
            portrait.SetHero(null);
    }

    void CMD_TempFBResult(VMsgTempFBResult x)
    {
        var text = new StringBuilder();
        foreach (var (user, rewards) in x.Result ?? [])
        {
            text.AppendLine($">>> user {user}");
            foreach (var reward in rewards)
                text.AppendLine($"> reward {reward.REWARD_TYPE} {reward.REWARD_VALUE}");
        }
        Log.Info(text.ToString());
    }

    void CMD_GuildTreeLevelUp(VMsgGuildTreeLevelUp x)
    {
        if (MainDataManager.getGuildDataManager() is not { } guild || guild.getGuildTreeInfo() is not { } tree)
            return;
        if (x.Status == "N" && x.Level != 0)
        {
            tree.TREE_LEVEL = x.Level;
            tree.LEVEL_UP_STATUS = x.Status;
            guild.setGuildTreeInfo(tree);
            guild.IS_GET_TREE_LEVEL_UP_MSG = true;
        }
        NPCFactory.RefreshGuildTree();
    }

    // --- Moves to other zones

    void CMD_MoveZoneCanceled(VMsgMoveZoneCanceled x)
    {
        if (isFlying)
            FlyBack();
        else if (MainDataManager.userInfoMgr?.TellIfPortalLocked() != true)
            MainDataManager.Toast(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_COMMON_IN_BATTLE]));
        MainDataManager.userInfoMgr?.clearEnter();
    }

    void CMD_TeleportEffDone(VMsgTeleportEffDone x) => MainDataManager.userInfoMgr?.DoAfterEff();

    // --- For developers. The program itself doesn't call these methods

    public void CheatBox() { }
    public void ClearPlayerPrefs() => KeyValueStore.DeleteAll();
}
