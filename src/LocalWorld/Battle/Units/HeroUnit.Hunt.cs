using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Pressed skills and auto-hunting. The client picks the targets; the server closes in and fights. The stick always wins.
public sealed partial class HeroUnit
{
    const byte SemiAuto = 1, FullAuto = 2;
    const short NoStick = 10000;

    // Metres within which a press without a target finds one. A boss may wait at the other end of his room.
    const float PressFindsFoe = 12, PressFindsFoeInside = 30;

    // Milliseconds for which a press that came too early is remembered, and for which a hero tries to reach its target.
    const int PressIsKept = 1200, ChaseFails = 2000, BetweenPlans = 250, BetweenSearches = 1000,
        BetweenReturns = 5000;

    // Metres from the goal of the stage at which the client looks for foes itself.
    const float GoalReach = 5;

    // The client asks for a chase when its hero is hit, even while the player attacks by hand. For so many
    // milliseconds after a basic attack by hand, the other skills are left to the player.
    const int FightsByHand = 3000;

    byte autoMode;
    Slot? pressed, held;
    short pressedAngle;
    bool isHolding;
    long pressLapsesAt, fightsByHandUntil, plansAt, stuckSince;
    Vector3 plannedFor;

    // The client asked to go after the target, and waits for the end of that walk.
    bool isTracking;

    // It names what it hunts. A hero who only strikes back does so with a plain blow now and then: the fight is his
    // player's.
    bool isHunt;
    long strikesBackAt;

    // Its player has sent it to hunt or to walk somewhere, and hasn't called it off. Whoever attacks it meanwhile is fought
    // with all it has.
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
            && slot.ReadyAt - Now < PressIsKept)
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

    void TellReady(Slot slot) => TellOwner(Wire.SkillReadyIn(Id, slot.Index, slot.ReadyAt - Now));

    void Choose(uint targetId)
    {
        if (Target is { IsAlive: false })   // the client is quick to pick the next: a finished chase must not pass on to it
            LoseTarget();
        var target = IsAlive ? FindInView(targetId) : null;
        if (target == Target)   // the client may have changed its own idea of it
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
        if ((pressed ?? held) is { } slot && FollowPress(slot) || IsSteering || !CanAct)
            return;
        if (errand != null)
            StepErrand();
        else if (trip != null)
            StepTrip();
        else if (Target is MonsterUnit { Kind.IsHerb: true } herb)
            GoGather(herb);
        else if (Target is { } foe && CanAttack(foe) && (isTracking || autoMode is SemiAuto or FullAuto))
            Fight(foe, isTracking && isHunt && Now >= fightsByHandUntil || autoMode == FullAuto
                ? SkillUse.Auto : SkillUse.Basic);
        else if (isTracking)
            FinishWalk(isCancelled: true);
        else if (IsChasing)
            Halt();
        else if (autoMode == FullAuto && Target == null && Viewer != null)
            SeekFight();
    }

    // Where people fight for a goal, a hero who hunts by himself also finds the way there when no foe is near.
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

    // True while the press keeps the hero from doing anything else.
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
        if (NearestFoe(reach) is not { } foe || !IsInView(foe) || IsSteering && !IsInRange(slot, foe))
            return null;
        SetTarget(foe);
        return foe;
    }

    bool IsStrikingBack => isTracking && !isHunt && autoMode is not (SemiAuto or FullAuto);

    // The later slots hold the stronger skills.
    void Fight(Unit foe, SkillUse upTo)
    {
        var mayStrike = !IsStrikingBack || Now >= strikesBackAt;
        for (var i = Slots.Count - 1; i >= 0; i--)
            if (Slots[i] is var slot && slot.Skill.AUTO <= upTo && mayStrike && IsReady(slot) && IsInRange(slot, foe)
                && IsWorthUsing(slot, foe))
            {
                stuckSince = Now;
                strikesBackAt = Now + BetweenReturns;
                Attack(slot, foe, Flat.Heading(Position, foe.Position, Heading));
                return;
            }
        if (Slots.Count == 0 || IsInRange(Slots[0], foe))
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

    // False when the hero has got no nearer for a while.
    bool CloseIn(Unit target, float range)
    {
        if (IsChasing || IsRooted)
            stuckSince = Now;
        if (Now >= plansAt && (!IsChasing || Flat.Distance(plannedFor, target.Position) > 0.5f))
        {
            plansAt = Now + BetweenPlans;
            plannedFor = target.Position;
            var distance = Radius + target.Radius + range * 0.7f;
            if (RivalsFor(target) is > 0 and var rivals)
                Walk(PlaceBeside(target, distance, rivals), Gait.Chase);
            else
                Walk(target.Position, Gait.Chase, distance);
        }
        return Now - stuckSince < ChaseFails;
    }

    // The heroes that have the same target and came into the field earlier.
    int RivalsFor(Unit target)
    {
        var rivals = 0;
        for (var i = 0; Field.Heroes[i] != this; i++)
            rivals += Field.Heroes[i].Target == target ? 1 : 0;
        return rivals;
    }

    // To the right and left in turn, so that heroes who come the same way don't end on one point.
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

    // Also forgets the buttons.
    void GiveUpOrders()
    {
        pressed = held = null;
        isSentOut = false;
        CancelWalk();
    }
}
