using vq;

namespace Larkfield;

public enum PlayerAutoMode { MANUAL, SEMI_AUTO, AUTO }

// The targets of units, and how the player's hero gets a new one: by a search when it stops or hunts by itself, and
// by revenge when it is hit while idle. The client proposes; the server's word overrides.
public partial class KBattleScript
{
    // Seconds of real time between two target searches.
    const float SearchInterval = 0.5f;

    // Metres within which an automatic hero looks for targets in a stage of several steps, which may be a room away.
    const float NextStepRadius = 60;

    // Seconds without a command after which the hero strikes back by itself.
    const float RevengeDelay = 3;

    /// <summary>Whether another unit hit the hero in this frame.</summary>
    public static bool hitByVQ;
    static readonly List<int> s_empty = [];

    [State] public PlayerAutoMode autoMode;

    /// <summary>An automatic walk chose the target from afar: search anew once that walk is over.</summary>
    [State] public bool needFindTarget;

    /// <summary>The id of the last walk request, from 1 to 255.</summary>
    [State] public byte TRACK_ID = 1;

    // The auto-attack mode for the next field, if it isn't the present one.
    PlayerAutoMode? nextMode;

    // When each unit last became the hero's target, in game time, by its object id.
    readonly Dictionary<uint, double> history2 = [];

    // The marker effects on the hero's target end with it.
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

    /// <summary>Whether somebody attacks the hero, or the player has just struck at somebody.</summary>
    public static bool IsInFight => s_instance.OrNull() is { data: not null } scene
        && (scene.Attackers.Any() || Clock.GameTime - scene.lastBlow < AfterBlow);

    // Seconds after the player's last blow near a foe in which the fight still goes on.
    const float AfterBlow = 2;

    // The game time of the player's last blow near a foe.
    double lastBlow = double.NegativeInfinity;

    // --- Applying a target

    public void CMD_UnitTarget(VMsgUnitTarget m)
    {
        if (FindUnit(m.ObjectId) is { } unit)
            ApplyTarget(unit, FindUnit(m.TargetId));
    }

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
            history2[hero.target.getId] = Clock.GameTime;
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

    /// <summary>Puts the marker effects on the hero's target, in place of the old ones.</summary>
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

    /// <summary>Runs once a frame while the stick gives no value. `justStopped`: the stick was released in this
    /// frame.</summary>
    internal void StepTargeting(bool justStopped)
    {
        if (getCurrentUnitObject() is not { immovable: false } hero)
            return;
        if (currentTracking is TrackToMob && cutsceneCount > 0)
            return;   // a hunt waits for the end of the scene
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
            if (autoMode != PlayerAutoMode.MANUAL || justStopped)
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
        else if (IsNullOrDead(hero.target))
        {
            if (justStopped || sendRevenge)
                FindNewTarget(hero.getId);
            sendRevenge = needFindTarget = false;
        }
    }

    /// <summary>Proposes the nearest enemy to the server. With the hero's `id` the target shows at once; with 0 it
    /// shows when the server reports it.</summary>
    public void FindNewTarget(uint id)
    {
        if (cutsceneCount > 0 || Clock.RealTime - lastSent <= SearchInterval)
            return;
        lastSent = Clock.RealTime;
        var found = FindShortestTarget(currentDetectRadius, null);
        if (found == null && autoMode == PlayerAutoMode.AUTO && GetStepCount() > 0)
            found = FindShortestTarget(NextStepRadius, null);
        if (found == null)
            return;
        CMD_UnitTarget(new() { ObjectId = id, TargetId = found.getId });
        SendTargetToServer(found);
    }

    public bool IsRevengeStage() => CurrentStageType is not ("PVP" or "PVP2" or "GUILD_WAR");

    public bool CanRevenge() => IsRevengeStage() && GameOptionController.GetRevengeToMonsterOption();

    /// <summary>Sends the unit after the nearest unit that targets it. False when there is none.</summary>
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

    /// <summary>Asks the server to chase and attack a target. Returns the walk id that the server's "done" will
    /// carry.</summary>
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

    /// <summary>Whether the server was asked to fight this unit and that walk is neither over nor replaced. Being the
    /// target is not enough: a tap or a search also sets one, and a tracking that waited for its death would wait for
    /// ever.</summary>
    public bool IsChasing(ZUnitObject? unit) => unit != null && chase == (TRACK_ID, unit.getId);

    (byte WalkId, uint Target) chase;

    // The next id of a walk; never 0, which means that none is pending.
    byte NextTrackId() => TRACK_ID = (byte)(TRACK_ID % byte.MaxValue + 1);

    /// <summary>Sets how far the hero fights by himself. The server is told even when the mode is not new.</summary>
    public void SetAutoAttack(PlayerAutoMode value, bool stopTracking)
    {
        autoMode = value;
        nextMode = null;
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

    /// <summary>The hero fights by himself until he leaves this field. In the next one he does what the player has chosen:
    /// `mode`.</summary>
    public void FightOnAlone(PlayerAutoMode mode)
    {
        SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: true);
        nextMode = mode;
    }
}
