namespace Larkfield;

/// <summary>Lists the stage's goals, such as monsters to kill. Touching a goal sends the hero to its monster.</summary>
public class XUIStageGoals : XUIRoot
{
    public XUIStageGoal? template;

    readonly List<XUIStageGoal> entries = [];

    // The goals in the list, by the step of the stage to which they belong. If a step has several, only the last one.
    readonly Dictionary<uint, XUIStageGoal> iii = [];

    // The open goal of the earliest step.
    vq.GoalInfo? next;

    /// <summary>The monster that the hero has to defeat next, or null if the stage has no open goal.</summary>
    public IDisplayObject? Next => next == null ? null : KBattleScript.getObjectById(next.ObjId);

    public void SetGoals(Dictionary<byte, vq.GoalInfo[]> g)
    {
        if (!template.Alive())
            return;
        var before = next;
        Clear();
        next = before;   // `CheckGoals` must know whether the hero is on his way to it.
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        foreach (var (group, goals) in g)
            foreach (var goal in goals)
                AddEntry(group, goal, stage);
        GetComponent<UIGrid>().OrNull()?.Reposition();
        CheckGoals(0);
    }

    void AddEntry(byte group, vq.GoalInfo goal, rk.Stage? stage)
    {
        var target = KBattleScript.getObjectById(goal.ObjId);
        goal.Done |= target?.isEnd != false;
        var entry = iii[goal.Step] = template!.Instantiate(Object);
        entries.Add(entry);
        entry.Name = $"{group}GOAL{goal.ObjId}";
        entry.SetGoal(goal);
        entry.Object.GetOrAddComponent<UIButtonHandler>().handler = () => Touch(goal, stage);
        if (!goal.Done)
            target!.onEnd(() =>
            {
                if (entry.Alive())
                    CheckGoals(target is ZUnitObject unit ? unit.mobIdx : 0);
            });
    }

    /// <summary>Updates the list of goals. If the hero was walking to a monster that has died, sends him to the next
    /// goal. `refid` is the type of the monster that has just died, or 0 if none has.</summary>
    public void CheckGoals(int refid)
    {
        var isChasing = next is { RefId: > 0 } && TraceUtil.CheckTrace(next.RefId);
        next = null;
        foreach (var entry in iii.Values)
        {
            var goal = entry.GetGoal()!;
            // Test `Done` as well: the server may report a goal as done while its object still exists.
            if (goal.Done || KBattleScript.getObjectById(goal.ObjId)?.isEnd != false)
            {
                goal.Done = true;
                entry.SetGoal(goal);
            }
            else if (next == null || goal.Step < next.Step)
                next = goal;
        }
        if (next == null)
            StopChase();
        else if (refid > 0 && TraceUtil.CheckTrace(refid) || isChasing && !TraceUtil.CheckTrace(next.RefId))
            Chase(next);
    }

    void Touch(vq.GoalInfo goal, rk.Stage? stage)
    {
        if (KBattleScript.s_instance.OrNull()?.GetStepCount() is not >= 1)
            PopupManager.ToastAlert(stage == null ? L.T("전투가 아직 시작되지 않았습니다.")
                : rk.Texts.Fill("{0}이 아직 시작되지 않았습니다.", stage.STAGE_NAME), closeOthers: true);
        else if (!goal.Done)
        {
            Lead.Ask();
            Chase(goal);
        }
    }

    static void Chase(vq.GoalInfo goal)
        => TraceUtil.BeginTraceMob(KBattleScript.CurrentStageIdx, [goal.RefId], false, true, false);

    // Stops the hero's automatic walk to a monster. If he isn't on such a walk, his automatic fighting isn't
    // interrupted.
    static void StopChase()
    {
        if (KBattleScript.s_instance.OrNull() is not { currentTracking: null, autoMode: not PlayerAutoMode.MANUAL })
            TraceUtil.StopTrace(true, false);
    }

    public override void Clear()
    {
        foreach (var entry in entries)
            entry.OrNull()?.Remove();
        entries.Clear();
        iii.Clear();
        next = null;
    }
}

/// <summary>One line in the HUD's list of the stage's goals. Shows its goal through the data mapper on this
/// object.</summary>
public class XUIStageGoal : Component
{
    vq.GoalInfo? g;

    public vq.GoalInfo? GetGoal() => g;

    public void SetGoal(vq.GoalInfo info)
    {
        if (g == null)
            KBattleScript.s_instance.OrNull()?.addStepCountDelegate(reset);
        g = info;
        GetComponent<DataMapper>().OrNull()
            ?.setData(new rk.GoalInfo { Step = info.Step, ObjId = info.ObjId, RefId = info.RefId, Done = info.Done });
    }

    /// <summary>Redraws the goal when the stage reaches its next step, because this changes which goal is marked as the
    /// current one.</summary>
    public void reset() => GetComponent<DataMapper>().OrNull()?.reloadData();

    protected override void OnDestroyed() => KBattleScript.s_instance.OrNull()?.delStepCountDelegate(reset);

    /// <summary>Destroys this row of the list of goals. Calls `OnDestroyed` itself, because the engine doesn't for an
    /// object that was never active.</summary>
    internal void Remove()
    {
        OnDestroyed();
        Object.Destroy();
    }
}
