namespace Larkfield;

/// <summary>A monster in the list beside the stage map. Selecting it marks its position on the map; its button sends
/// the hero there. For a field boss, also counts down to the next spawn or disappearance.</summary>
public class WorldMapMonsterController : Component, ISelectableSlot
{
    static readonly string[] leftBeforeTrace =
        ["NORMAL", "DUNGEON", "HERO_DUNGEON", "RAID", "HERO_RAID", "CLASH_ROYAL", "GUILD_SIEGE", "SINGLE"];

    public TimerController? tc;

    /// <summary>The objects that are visible while the field boss is present, and while it is absent.</summary>
    public SceneObject? IsAppear, IsNotAppear;
    public SceneObject? selectedLayer;

    rk.StageMonster? smob;
    GridMapper? gm;

    // The original text of the label in `IsAppear`. Another text replaces it while the boss is dead.
    string? appearText;

    protected override void OnStarted()
    {
        gm = GetComponentAbove<GridMapper>();
        smob = this.Bound<rk.StageMonster>();
        if (smob == null)
            Log.Error(GetComponent<DataMapper>().Alive() ? "No Stage Monster" : "No Data Mapper");
        else if (smob.IS_FIELD_BOSS)
            displayFieldBossInfo();
    }

    /// <summary>Restarts the countdown, which stopped when the slot was hidden.</summary>
    protected override void OnEnabled()
    {
        if (smob is { IS_FIELD_BOSS: true })
            displayFieldBossInfo();
    }

    // --- Showing whether the field boss is present, and a countdown until that changes

    public void displayFieldBossInfo()
    {
        if (smob == null)
            Log.Error("No Stage Monster");
        else if (MainDataProvider.getFieldBossProvider()!.getFieldBossSpawnTime(smob, out var seconds))
            SetIsAppear(seconds);
        else
            SetIsNotAppear(seconds);
    }

    public void SetIsAppear(float dur)
    {
        ShowPresence(true);
        var isDead = MainDataManager.areaNpcMgr?.FIELD_BOSS is { IS_ALIVE: false };
        if (IsAppear.OrNull()?.GetComponent<Label>() is { } label)
        {
            appearText ??= label.text;
            label.text = isDead ? L.T("처치됨")! : appearText;
        }
        if (isDead)
            tc.OrNull()?.label.OrNull()?.text = "";
        else
            CountDown(dur);
    }

    public void SetIsNotAppear(float dur)
    {
        ShowPresence(false);
        CountDown(dur);
    }

    void ShowPresence(bool isUp)
    {
        IsAppear.OrNull()?.SetActive(isUp);
        IsNotAppear.OrNull()?.SetActive(!isUp);
    }

    void CountDown(float seconds)
    {
        if (!tc.Alive())
            return;
        tc.ClearOnTimeEnd(all: false);
        if (seconds <= 0)
            return;   // The time at which the monster appears isn't known, so there is nothing to count down.
        tc.AddOnTimerEnd(lateCall, isInstant: true);
        tc.startTimer(seconds);
    }

    public void lateCall()
    {
        if (IsActiveAndEnabled)
            VLUtil.Invoke2(this, displayFieldBossInfo, 1, "");
    }

    // --- Sending the hero to the monster that this slot shows

    public void TraceMonster()
    {
        if (smob is not { MONSTER: { } monster } spawn)
        {
            Log.Error("Data Mapper error");
            return;
        }
        if (!spawn.SPAWN_STAGE.IS_CURRENT_STAGE && MainDataManager.areaNpcMgr?.CheckAvailFieldForTeleport() == false)
            return;
        var question = L.T("해당 몬스터를 추적하시겠습니까?\nLv._MON_LEVEL_ _MON_NAME_")!
            .Replace("_MON_LEVEL_", $"{monster.LEVEL}").Replace("_MON_NAME_", monster.MOB_NAME);
        PopupManager.showConfirmPopup(L.T("추적"), question, () =>
        {
            if (StageProvider.IsNullOrEmpty(MainDataProvider.getStageProvider()?.getInfo(spawn.STAGE_IDX)))
                Log.Error("No Stage Error");
            else
                Check(null, "MAP", spawn.STAGE_IDX, () => BeginTrace(spawn));
        }, null, "TraceConfirmPopup");
    }

    static void BeginTrace(rk.StageMonster spawn)
    {
        PopupManager.close();
        UIOnOffManager.SetByTag("SET_MAP", true);
        if (TraceUtil.BeginTraceMob(spawn.STAGE_IDX, [spawn.MOB_IDX], explicitCancel: false, isWithFighting: false,
            cancelQuest: true))
            MainDataManager.areaNpcMgr?.TellIfAway(spawn);
    }

    /// <summary>Runs `cb` if a feature is unlocked; otherwise shows the reason. `type` and `key` name the feature, such
    /// as "MAP" and the index of a stage. `stage` isn't used.</summary>
    public void Check(rk.Stage? stage, string type, int key, Action cb)
    {
        if (!AreaNpcDataManager.TellIfLocked(type, key))
            MainDataManager.areaNpcMgr?.LeaveInstanceFirst(leftBeforeTrace, cb);
    }

    // --- Selecting the monster, which marks its position on the map

    public void SelectSlot()
    {
        gm.OrNull()?.SelectedSlot = this;
        if (smob != null)
            WorldmapStageController.SetMinimapFocus(smob);
    }

    public void OnSelected(bool flag) => selectedLayer.OrNull()?.SetActive(flag);
    public void SetEnd() => WorldmapStageController.InitFocus();
}
