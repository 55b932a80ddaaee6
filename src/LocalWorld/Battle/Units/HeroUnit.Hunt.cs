using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Pressed skills and auto-hunting. The client picks the targets; the server walks the hero to them and fights. Steering
// with the stick interrupts both.
public sealed partial class HeroUnit
{
    const byte SemiAuto = 1, FullAuto = 2;
    const short NoStick = 10000;

    // Metres within which a skill that is pressed without a target finds one: in the open, and in a dungeon, where a
    // boss may wait at the far end of a room.
    const float PressFindsFoe = 12, PressFindsFoeInside = 30;

    // Milliseconds: for how long a press that came too early is remembered, and a hero tries to reach a target; and the
    // least time between two paths to a target, two walks to the stage's goal, and two blows of a hero who only strikes
    // back.
    const int PressIsKept = 1200, ChaseFails = 2000, BetweenPlans = 250, BetweenSearches = 1000,
        BetweenReturns = 5000;

    // Metres. This near to the stage's goal the client finds the foes itself, and a hero who isn't this far ahead of its
    // camp's start hasn't left for the fight.
    const float GoalReach = 5, StartReach = 8;

    // Milliseconds after a basic attack by hand during which a hunt uses basic skills only: the player picks the
    // others. The client asks for a chase whenever its hero is hit, also while the player fights by hand.
    const int FightsByHand = 3000;

    byte autoMode;
    Slot? pressed, held;
    short pressedAngle;
    bool isHolding;
    long pressLapsesAt, fightsByHandUntil, plansAt, stuckSince;
    Vector3 plannedFor;

    // Whether the client has asked for a chase of the target. It waits for the message that the chase is over.
    bool isTracking;

    // Whether the hero uses all its skills in that chase, as on a hunt. Otherwise it only strikes back with a plain
    // blow now and then, and leaves the fight to the player.
    bool isHunt;
    long strikesBackAt;

    // Whether the player has sent the hero to hunt or to walk somewhere, and hasn't called it off. It then uses all its
    // skills against whoever attacks it.
    bool isSentOut;

    void Press(vq.CUnitMsgAttack press)
    {
        if (press.SkillId >= Slots.Count)
            return;
        var slot = Slots[press.SkillId];
        if (!press.Pressing)
        {
            held = held == slot ? null : held;
            return;
        }
        var readyAt = slot.ReadyAt;
        if (IsAlive && !IsLoading && !IsInScene && slot is { IsOpen: true, Skill.IsPassive: false }
            && slot.ReadyAt - FightTime < PressIsKept)
        {
            held = slot.Skill.HELD != 0 ? slot : held;
            pressed = slot;
            pressedAngle = press.Angle;
            pressLapsesAt = Now + PressIsKept;
            stuckSince = Now;
            FollowPress(slot);
        }
        if (slot.ReadyAt == readyAt)   // not used yet: without an answer the button would stay dead
            TellReady(slot);
    }

    void TellReady(Slot slot) => TellOwner(Wire.SkillReadyIn(Id, slot.Index, slot.ReadyAt - FightTime));

    void Choose(uint targetId)
    {
        if (Target is { IsAlive: false })   // the client is quick to pick the next: a finished chase must not pass on to it
            LoseTarget();
        var target = IsAlive ? FindInView(targetId) : null;
        if (target == Target)   // the client may show another target by now
            TellOwner(Wire.Target(Id, target?.Id ?? 0));
        // a tap on another foe turns a hunt against that one
        var huntsOn = target != null && (target.IsWaiting || CanAttack(target));
        if (target != Target && (isTracking && !huntsOn || Target is MonsterUnit { Kind.IsHerb: true }))
            CancelWalk();
        SetTarget(target);
        stuckSince = Now;
    }

    void Track(uint targetId, byte walkId, bool isHunt)
    {
        var target = IsAlive ? FindInView(targetId) : null;
        if (target != Target || trip != null)   // a hunt asks for the same herb again and again
            ClearWalk();
        SetTarget(target);
        this.walkId = walkId;
        isTracking = true;
        isSentOut |= isHunt;
        this.isHunt = isSentOut;
        stuckSince = Now;
        if (target == null || target is not MonsterUnit { Kind.IsHerb: true } && !target.IsWaiting && !CanAttack(target))
            FinishWalk(isCancelled: true);
    }

    void Hunt()
    {
        if (Target is { } target && (!target.IsAlive || !IsInView(target)))
            LoseTarget();
        if (pressed != null && Now >= pressLapsesAt)
            pressed = null;
        if (!CanAct || IsSteering)
            stuckSince = Now;
        if (IsInScene && errand == null && trip is null or { IsInterrupted: true })
        {
            stuckSince = Now;
            return;
        }
        var isPressing = (pressed ?? held) is { } slot && FollowPress(slot);
        if (isPressing || IsSteering || FightsAlone && errand == null && trip == null && Evade() || !CanAct)
            return;
        if (errand != null)
            StepErrand();
        else if (trip != null)
            StepTrip();
        else if (Target is MonsterUnit { Kind.IsHerb: true } herb)
            GoGather(herb);
        else if (Target is { } foe && CanAttack(foe) && (isTracking || autoMode is SemiAuto or FullAuto))
            Fight(foe, FightsAlone ? SkillUse.Auto : SkillUse.Basic);
        else if (isTracking)
            FinishWalk(isCancelled: true);
        else if (IsChasing)
            Halt();
        else if ((autoMode == FullAuto || autoMode == SemiAuto && IsAtStartOfMatch) && Target == null && Viewer != null)
            SeekFight();
    }

    // In half-automatic mode a hero fights what is near. No foe ever comes near the start of a match, so it would stand
    // there until the end.
    bool IsAtStartOfMatch => !Field.Rules.AllowsPeace && Field.Stage.StartOf(Camp) is var start
        && Flat.Relative(start.Position, start.Heading, Position).X < StartReach;   // the heroes' row may be long

    // Walks the hero to the goal of the stage when no foe is near.
    void SeekFight()
    {
        if (Now < plansAt || IsMoving || Field.Stage is { HasChannels: true, Row.STAGE_TYPE: not "RVR" })
            return;
        plansAt = Now + BetweenSearches;
        if (Field.Rules.GoalOf(this) is { } goal && Flat.Distance(Position, goal) > GoalReach)
            Walk(goal, Gait.Route, GoalReach / 2);
    }

    void LoseTarget()
    {
        if (Target is MonsterUnit { Kind.IsHerb: true })
            CancelWalkIfCasting();
        SetTarget(null);
        if (isTracking)
            FinishWalk(isCancelled: false);
    }

    // Uses a pressed skill, or walks into its range first. Returns true when the hero can do nothing else in this step.
    bool FollowPress(Slot slot)
    {
        if (!CanAct || flight != null)
        {
            pressLapsesAt += IsBusy && pressed != null ? Field.StepTime : 0;
            return false;
        }
        var target = AimOf(slot);
        if (target != null && !IsInRange(slot, target))
        {
            if (!IsSteering && CloseIn(target, slot))
            {
                pressLapsesAt = Now + PressIsKept;
                return true;
            }
            target = null;
        }
        if (!IsReady(slot) || target == null && slot.Skill.NeedsTarget)
            return false;
        if (pressed == null)
            SetHolding(true);
        pressed = null;
        if (slot.Skill.AUTO == SkillUse.Basic)
            fightsByHandUntil = Now + FightsByHand;
        var isSteered = pressedAngle != NoStick && IsSteering;
        Attack(slot, target, target != null && target != this ? Flat.Heading(Position, target.Position, Heading)
            : isSteered && slot != held ? Flat.FromWire(pressedAngle) : Heading);
        return true;
    }

    // The animator's "Loop" is on while a held button repeats its skill.
    void SetHolding(bool isOn)
    {
        if (isOn != isHolding && Field.Content.Names.Find(BattleNames.Bool, "Loop") is { } loop)
            Tell(Wire.Switch(Id, (byte)loop, isOn));
        isHolding = isOn;
    }

    Unit? AimOf(Slot slot)
    {
        if (slot.Skill.AIM != Side.Foe)
            return slot.Skill.AIM == Side.Ally && Target is { IsAlive: true } ally && ally.Camp == Camp ? ally : this;
        if (Target is { } target && CanAttack(target) && (!IsSteering || IsInRange(slot, target)))
            return target;
        var reach = Field.Stage.HasChannels || !Field.Rules.AllowsPeace ? PressFindsFoe : PressFindsFoeInside;
        if ((Field.Rules.FirstTargetOf(this) ?? NearestFoe(reach)) is not { } foe || !IsInView(foe) || IsSteering && !IsInRange(slot, foe))
            return null;
        SetTarget(foe);
        return foe;
    }

    bool IsStrikingBack => isTracking && !isHunt && autoMode is not (SemiAuto or FullAuto);

    // Uses the strongest skill that is ready, or walks into range. The later slots hold the stronger skills.
    void Fight(Unit foe, SkillUse upTo)
    {
        if (FightsAlone && Escort(foe))
            return;
        var mayStrike = !IsStrikingBack || Now >= strikesBackAt;
        for (var i = Slots.Count - 1; i >= 0; i--)
        {
            var slot = Slots[i];
            if (slot.Skill.AUTO > upTo || !mayStrike || !IsReady(slot) || !IsInRange(slot, foe) || !IsWorthUsing(slot, foe))
                continue;
            stuckSince = Now;
            strikesBackAt = Now + BetweenReturns;
            Attack(slot, foe, Flat.Heading(Position, foe.Position, Heading));
            return;
        }
        if (Slots.Count == 0 || IsInRange(Slots[0], foe) || FightsAlone && IsApproachMarked(foe, Slots[0]))
        {
            stuckSince = Now;
            Halt();
        }
        else if (!CloseIn(foe, Slots[0]))
            GiveUpTarget();
    }

    void Attack(Slot slot, Unit? target, float heading)
    {
        CancelWalkIfCasting();
        SetRiding(0);
        if (slot.Skill.FightsFoes)
            BreakPeace();
        Use(slot, target, heading);
    }

    bool CloseIn(Unit target, Slot slot) => CloseIn(target, slot.Skill.RANGE / 1000f);

    // Walks towards the target. Returns false when the hero has been stuck for a while.
    bool CloseIn(Unit target, float range)
    {
        if (IsChasing || IsRooted)
            stuckSince = Now;
        if (Now >= plansAt && (!IsChasing || Flat.Distance(plannedFor, target.Position) > 0.5f))
        {
            plansAt = Now + BetweenPlans;
            plannedFor = target.Position;
            var distance = StandOff(target, range);
            var rivals = RivalsFor(target);
            if (rivals > 0)
                Walk(PlaceBeside(target, distance, rivals), Gait.Chase);
            else
                Walk(target.Position, Gait.Chase, distance);
        }
        return Now - stuckSince < ChaseFails;
    }

    // How far from the target's middle the hero stands to reach it.
    float StandOff(Unit target, float range) => Radius + target.Radius + range * 0.7f;

    // Counts the heroes that have the same target and came into the field earlier.
    int RivalsFor(Unit target)
    {
        var rivals = 0;
        for (var i = 0; Field.Heroes[i] != this; i++)
            rivals += Field.Heroes[i].Target == target ? 1 : 0;
        return rivals;
    }

    // A place at this distance around the target, to the right and left in turn: heroes who come from the same side
    // mustn't end on one point.
    Vector3 PlaceBeside(Unit target, float distance, int rivals)
    {
        const float spacing = 2;
        var turn = (rivals + 1) / 2 * (rivals % 2 * 2 - 1) * spacing / distance;
        var side = Flat.Heading(target.Position, Position, Heading + MathF.PI) + turn;
        return Field.Ground.Towards(target.Position, target.Position + Flat.Direction(side) * distance);
    }

    void GiveUpTarget()
    {
        SetTarget(null);
        CancelWalk();
    }

    // Cancels the walk, and forgets the pressed buttons.
    void GiveUpOrders()
    {
        pressed = held = null;
        isSentOut = false;
        CancelWalk();
    }
}
