using vq;

namespace Larkfield;

public enum PlayerAutoMode { MANUAL, SEMI_AUTO, AUTO }

// Sets the units' targets. The client proposes the hero's target, and the server decides.
public partial class KBattleScript
{
    // Seconds of real time between two target searches.
    const float SearchInterval = 0.5f;

    // Search radius in metres for the AUTO mode in stages with several steps, where the next enemies may be a room
    // away.
    const float NextStepRadius = 60;

    // Seconds without a command after which the hero strikes back by itself.
    const float RevengeDelay = 3;

    /// <summary>Whether the server has reported in this frame that another unit damaged the hero.</summary>
    public static bool hitByVQ;
    static readonly List<int> s_empty = [];

    [State] public PlayerAutoMode autoMode;

    /// <summary>Whether the hero must give up his target for the nearest enemy when his automatic walk ends.</summary>
    [State] public bool needFindTarget;

    /// <summary>The id of the last walk request, from 1 to 255.</summary>
    [State] public byte TRACK_ID = 1;

    // The auto-attack mode for the next field. Null keeps the current mode.
    PlayerAutoMode? nextMode;

    /// <summary>The mode that the player has chosen. `autoMode` differs from it while the hero fights on alone.</summary>
    internal PlayerAutoMode ChosenMode => nextMode ?? autoMode;

    // The game time at which each unit last became the hero's target, by object id.
    readonly Dictionary<uint, double> history2 = [];

    // Seconds without an enemy after which the automatic mode explains why the hero does nothing, and after which it says
    // so again. The latter is longer than a pause between two fights, and doubles each time, so that nobody is nagged who
    // lets the hero wait.
    const double IdleTime = 3, IdleTimeAgain = 15;

    // The game time at which the automatic mode ran out of enemies or told the player so. Null while it has an enemy.
    double? idleSince;
    double idleTime = IdleTime;

    // The context of the marker effects on the hero's target. Ending it removes them.
    IXContext? targettingEffect;
    bool sendRevenge;
    double lastSent = double.NegativeInfinity;

    [ResetAt(Moment.Exit)]
    static void ForgetHit() => hitByVQ = false;

    public ZUnitObject? getTarget() => getCurrentUnitObject()?.target;
    public PlayerAutoMode getNowAttackMode() => autoMode;

    /// <summary>The foes that attack the hero.</summary>
    public IEnumerable<ZUnitObject> Attackers
        => getCurrentUnitObject() is { isDead: false } hero ? hero.GetAimedMe().Where(foe => IsEnemy(hero, foe)) : [];

    /// <summary>Whether the player's hero is fighting: an enemy targets him, or the player attacked near an enemy less
    /// than `AfterBlow` seconds ago.</summary>
    public static bool IsInFight => s_instance.OrNull() is { data: not null } scene
        && (scene.Attackers.Any() || Clock.GameTime - scene.lastBlow < AfterBlow);

    /// <summary>Whether the player pressed an attack less than `AfterBlow` seconds ago, even if it met nobody.</summary>
    internal static bool IsPlayerStriking => s_instance.OrNull() is { } scene && Clock.GameTime - scene.lastPress < AfterBlow;

    /// <summary>Whether the player has steered the hero, attacked or used a skill less than `AfterBlow` seconds
    /// ago.</summary>
    internal static bool IsPlayerActing => IsPlayerStriking || Clock.GameTime - s_lastCommandTime < AfterBlow;

    /// <summary>Whether neither the player nor the game does anything with the hero. He may still strike back.</summary>
    internal bool IsHeroLeftStanding => data != null && getCurrentUnitObject() is { isDead: false } hero && !IsPlayerActing && !IsLed
        && cutsceneCount == 0 && autoMode != PlayerAutoMode.AUTO
        // The half automatic mode fights, but doesn't look for the next enemy.
        && (autoMode == PlayerAutoMode.MANUAL || IsNullOrDead(hero.target));

    // Seconds for which the hero still counts as fighting after the player's last attack near an enemy.
    const float AfterBlow = 2;

    // The game time of the player's last attack, and of the last one near an enemy.
    double lastPress = double.NegativeInfinity, lastBlow = double.NegativeInfinity;

    // --- The targets of units, and the markers on the hero's target

    public void CMD_UnitTarget(VMsgUnitTarget m)
    {
        if (FindUnit(m.ObjectId) is not { } unit)
            return;
        ApplyTarget(unit, FindUnit(m.TargetId));
        if (data.GetDisplayObject(m.TargetId) is ZHerbalObject)
            unit.x.Target = m.TargetId;
    }

    // Whether the hero gathers a herb or walks to it. A herb is no unit, so he has no `target` meanwhile.
    bool IsGathering(ZUnitObject hero) => data.GetDisplayObject(hero.x.Target) is ZHerbalObject;

    void ApplyTarget(ZUnitObject unit, ZUnitObject? target)
    {
        unit.x.Target = target?.getId ?? 0;
        var previous = unit.target;
        if (previous == target)
            return;
        var hero = getCurrentUnitObject();
        if (unit == hero && target == null)
            currentTracking?.SetTarget(null);
        unit.SetTarget(target);
        if (hero == null)
            return;
        if (previous == hero || target == hero)
            CalcShowPrioirty(unit);
        if (unit == hero)
            ShowHeroTarget(hero);
        else if (unit == hero.target)
            ShowTargetOfTarget(target);
    }

    void ShowHeroTarget(ZUnitObject hero)
    {
        if (hero.target != null)
        {
            history2[hero.target.getId] = Clock.GameTime;
            farMessage.OrNull()?.Destroy();
        }
        UpdateCurrentTarget();
        foreach (var portrait in uiCache.currentTarget)
            portrait.SetHero(hero.target);
        ShowTargetOfTarget(hero.target?.target);
        bookRealize = true;
        hero.NotifySkills();
    }

    void ShowTargetOfTarget(ZUnitObject? unit)
    {
        foreach (var portrait in uiCache.currentToT)
            portrait.SetHero(unit);
    }

    /// <summary>Removes the marker effects from the hero's previous target and shows them on the current one.</summary>
    public void UpdateCurrentTarget()
    {
        if (data == null)
            return;
        data.currentTargetContext?.setEnd();
        data.currentTargetContext = targettingEffect = null;
        if (data.selectedUnitObject is not { target: { } target, jobConfigSet: var job })
            return;

        var context = data.currentTargetContext = new XContext();
        target.SetMainTargeted(context);
        foreach (var id in (CameraControl.targetCamera ? job.LOCK_ON_TARGETING_EFFECTS : job.TARGETING_EFFECTS) ?? [])
            if (GetSkillPreset(id) is { } preset)
                preset.OnInvoke(this, target, targettingEffect ??= context.Derive());
    }

    // --- Choosing a target

    /// <summary>Runs in each frame without stick input. `justStopped` tells whether the stick was released in this
    /// frame.</summary>
    internal void StepTargeting(bool justStopped)
    {
        if (getCurrentUnitObject() is not { immovable: false } hero)
            return;
        if (currentTracking is TrackToMob && cutsceneCount > 0)
            return;   // Pause hunting during a cut scene.
        if (currentTracking != null)
            StepTracking(hero);
        else if (autoMode == PlayerAutoMode.MANUAL && CanRevenge())
            StepRevenge(hero, justStopped);
        else
            StepSearch(hero, justStopped);
    }

    void StepSearch(ZUnitObject hero, bool justStopped)
    {
        if (IsNullOrDead(hero.target))
        {
            if (autoMode != PlayerAutoMode.MANUAL && !IsGathering(hero) || justStopped)
                FindNewTarget(0);
        }
        else if (needFindTarget)
        {
            ApplyTarget(hero, null);
            needFindTarget = false;
            FindNewTarget(hero.getId);
        }
        else if (justStopped && !CameraControl.targetCamera)
            FindNewTarget(hero.getId);
    }

    void StepRevenge(ZUnitObject hero, bool justStopped)
    {
        if (hitByVQ && !sendRevenge && Clock.GameTime - s_lastCommandTime > RevengeDelay)
        {
            sendRevenge = CheckRevenge(hero);
            if (sendRevenge)
                return;
            needFindTarget = false;
            FindNewTarget(hero.getId);
        }
        else if (IsNullOrDead(hero.target) || justStopped && hero.target!.getId == noticed)
        {
            if (justStopped || sendRevenge)
                FindNewTarget(hero.getId);
            sendRevenge = needFindTarget = false;
        }
    }

    /// <summary>Finds the nearest enemy and asks the server to make it the hero's target. While the player fights by hand,
    /// attackers and the monsters of his quests come first. Pass the hero's id to show the target at once, or 0 to wait for
    /// the server.</summary>
    public void FindNewTarget(uint id)
    {
        if (cutsceneCount > 0 || Clock.RealTime - lastSent <= SearchInterval)
            return;
        lastSent = Clock.RealTime;
        var found = autoMode == PlayerAutoMode.MANUAL ? FindFirstFoe() : null;
        found ??= FindShortestTarget(currentDetectRadius, null);
        if (found == null && autoMode == PlayerAutoMode.AUTO && GetStepCount() > 0)
            found = FindShortestTarget(NextStepRadius, null);
        var canFight = getCurrentUnitObject() is { isDead: false } && !isFlying;
        TellIfIdle(isIdle: found == null && autoMode == PlayerAutoMode.AUTO && canFight);
        if (found == null)
            return;
        CMD_UnitTarget(new() { ObjectId = id, TargetId = found.getId });
        SendTargetToServer(found);
        noticed = found.getId;
    }

    // The id of the enemy that became the hero's target when he came near it, without the player's choice. 0 for none.
    uint noticed;

    // Finds the enemy that the server will choose if the player attacks now (`HeroUnit.FirstFoe`), unless that is only the
    // nearest one.
    ITargetableObject? FindFirstFoe()
    {
        if (getCurrentUnitObject() is not { } hero || !IsRevengeStage())
            return null;
        var prey = QuestList.OrNull()?.MonstersToDefeat ?? [];
        return Attackers.Where(IsNear).MinBy(hero.DistanceTo) ?? FindShortestTargetCB(hero.displayPosition, currentDetectRadius,
            candidate => candidate is ZUnitObject unit && IsEnemy(hero, unit) && prey.Contains(unit.mobIdx));
    }

    // Called when the player attacks. If he hasn't chosen the hero's target, others may be nearer by now or attack the hero,
    // so the target is found anew. From then on, it counts as chosen.
    void ReviewNoticed(ZUnitObject hero)
    {
        if (noticed == 0 || hero.target?.getId != noticed || autoMode != PlayerAutoMode.MANUAL)
            return;
        noticed = 0;
        if ((FindFirstFoe() ?? FindShortestTarget(currentDetectRadius, null)) is not ZUnitObject found || found == hero.target)
            return;
        ApplyTarget(hero, found);
        SendTargetToServer(found);
    }

    // Explains why the hero stands still although he should fight automatically.
    void TellIfIdle(bool isIdle)
    {
        idleSince = isIdle ? idleSince ?? Clock.GameTime : null;
        if (!isIdle)
            idleTime = Math.Min(idleTime, IdleTimeAgain);
        if (!(Clock.GameTime - idleSince > idleTime) || EnemiesInView.Count == 0 || FieldBanner.IsInView)
            return;
        PopupManager.ToastAlert(L.T("적이 가까이 오면 스스로 싸웁니다."), 3f);
        (idleSince, idleTime) = (Clock.GameTime, Math.Max(IdleTimeAgain, 2 * idleTime));
    }

    public bool IsRevengeStage() => CurrentStageType is not ("PVP" or "PVP2" or "GUILD_WAR");

    public bool CanRevenge() => IsRevengeStage() && GameOptionController.GetRevengeToMonsterOption();

    /// <summary>Makes the unit attack the nearest unit that targets it. Returns false when there is none.</summary>
    public static bool CheckRevenge(ZUnitObject? cUnit)
    {
        var scene = s_instance;
        if (cUnit == null || !scene.Alive() || scene.data == null)
            return false;
        var attacker = scene.data.vobjects.Values.OfType<ZUnitObject>()
            .Where(unit => unit != cUnit && !unit.x.Untargetable && unit.target == cUnit)
            .MinBy(cUnit.DistanceTo);
        if (attacker == null)
            return false;
        scene.ApplyTarget(cUnit, attacker);
        scene.SendTrackedTargetToServer2(attacker, s_empty);
        return true;
    }

    /// <summary>Asks the server to chase and attack a target. Returns the walk id, which the server repeats in its
    /// `VMsgDoneMoveTo`.</summary>
    public byte SendTrackedTargetToServer2(ITargetableObject target, IEnumerable<int> mobIdx)
    {
        camCon?.startCameraParam = null;
        var message = KBattleNetConnect.s_msgSetTrackedTarget;
        message.ObjId = 0;
        message.TargetId = target.getId;
        message.MobIdx = [.. mobIdx];
        message.WALK_NOTIFY_ID = NextTrackId();
        Send(message);
        chase = (TRACK_ID, target.getId);
        return TRACK_ID;
    }

    /// <summary>Whether the hero is chasing this unit. The hero's target doesn't tell this, because it can also be set
    /// without a chase.</summary>
    public bool IsChasing(ZUnitObject? unit) => unit != null && chase == (TRACK_ID, unit.getId);

    (byte WalkId, uint Target) chase;

    // Returns the next walk id. Skips 0, which means that no walk is pending.
    byte NextTrackId() => TRACK_ID = (byte)(TRACK_ID % byte.MaxValue + 1);

    /// <summary>Sets the auto-attack mode and sends it to the server, even if it is unchanged.</summary>
    public void SetAutoAttack(PlayerAutoMode value, bool stopTracking)
    {
        autoMode = value;
        nextMode = null;
        (idleSince, idleTime) = (null, IdleTime);
        Send(new CMsgSetAutoMode { Auto = (byte)value });
        if (stopTracking && currentTracking != null)
        {
            currentTracking = null;
            Send(new CMsgStopTrackTo());
            IsStopped = true;
            MainDataManager.getQuestDataManager()?.CancelQuest(setAuto: false);
        }
        if (data != null)
            foreach (var unit in data.myPlayerInfo.units.Values)
                unit.NotifySkills();
        foreach (var widget in uiCache.settings)
            widget.Set(this);
    }

    /// <summary>Lets the hero fight automatically until he leaves this field. From then on, `mode` applies
    /// again.</summary>
    public void FightOnAlone(PlayerAutoMode mode)
    {
        SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: true);
        nextMode = mode;
    }

    /// <summary>Lets the hero fight automatically from the start, although the player hasn't asked for it in this
    /// field.</summary>
    internal void FightOnAtEntry()
    {
        FightOnAlone(ChosenMode);
        Lead.Begin(Wish.Entry);
    }
}
