using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Skills used by the player, and automatic hunting. The client chooses the targets. The server moves the hero to them
// and makes him fight. Moving the stick interrupts both.
public sealed partial class HeroUnit
{
    const byte SemiAuto = 1, FullAuto = 2;
    const short NoStick = 10000;

    // A skill button that is pressed without a target finds enemies within this distance, in metres. In dungeons, the next
    // ones may be a room away.
    const float PressFindsFoe = 12, PressFindsFoeInside = 60;

    // Time limits and shortest pauses for the hero's automatic fighting and walking, in milliseconds.
    const int PressIsKept = 1200, ChaseFails = 2000, BetweenPlans = 250, BetweenSearches = 1000,
        BetweenReturns = 5000;

    // A hero who isn't fighting lets go of a target that is farther away than this, in metres. It must be more than the
    // distance at which clients find targets. A target that was already far away when it was chosen may go `Farther`.
    const float LetsGoBeyond = 25, Farther = 5;

    // A hero counts as being at the stage's goal or at his team's start if he is this close to it, in metres.
    const float GoalReach = 5, StartReach = 8;

    // For this many milliseconds after the player uses a basic attack, the server uses no other skills on its own.
    const int FightsByHand = 3000;

    byte autoMode;
    Slot? pressed, held;
    short pressedAngle;
    bool isHolding;
    long pressLapsesAt, fightsByHandUntil, plansAt, stuckSince;
    long stepsAsideUntil;
    Vector3 plannedFor;

    // Whether the client has sent the hero after a target, and is waiting for the message that this is over.
    bool isTracking;

    // Whether the hero attacks his target with all his skills, and not only with an occasional basic attack.
    bool isHunt;
    long strikesBackAt;

    // Whether the player has sent the hero to hunt or walk somewhere, and hasn't cancelled that. The hero then uses all
    // his skills against attackers.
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
        // Nothing has happened yet, but the client keeps the skill button disabled until it gets an answer.
        if (slot.ReadyAt == readyAt)
            TellReady(slot);
    }

    void TellReady(Slot slot) => TellOwner(Wire.SkillReadyIn(Id, slot.Index, slot.ReadyAt - FightTime));

    void Choose(uint targetId)
    {
        // End the hunt of a dead target first. Otherwise, the hero would also hunt the new target, which the player has
        // only selected.
        if (Target is { IsAlive: false })
            LoseTarget();
        var target = IsAlive ? FindInView(targetId) : null;
        // After a fight, the client chooses the next enemy by itself while the player may still be pressing the button. That
        // must not begin a fight with the field boss.
        if (target is MonsterUnit { Spawn: { } spawn } && target.Spares(this) && HasJustFinishedAt(spawn.Row.SPOT_NAME, TimeToStop))
            target = null;
        if (target == Target)   // The client may show another target, so tell it which one the hero still has.
            TellOwner(Wire.Target(Id, target?.Id ?? 0));
        // If the hero is walking to an enemy to fight it, a tap on another enemy sends him to that one instead.
        var huntsOn = target != null && (target.IsWaiting || CanAttack(target));
        if (target != Target && (isTracking && !huntsOn || Target is MonsterUnit { Kind.IsHerb: true }))
            CancelWalk();
        SetTarget(target);
        stuckSince = Now;
    }

    void Track(uint targetId, byte walkId, bool isHunt)
    {
        var target = IsAlive ? FindInView(targetId) : null;
        // During a hunt, the client requests the same target again and again. This must not interrupt the hero's walk
        // to it.
        if (target != Target || trip != null)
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
        if (Target is { } target && (!target.IsAlive || !IsInView(target) || HasLeft(target)))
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
        else if (Rest())
            return;
        else if (Target is { } foe && CanAttack(foe) && (isTracking || autoMode is SemiAuto or FullAuto))
            Fight(foe, FightsAlone ? SkillUse.Auto : SkillUse.Basic);
        else if (isTracking)
            FinishWalk(isCancelled: true);
        else if (autoMode == FullAuto && Target == null && Viewer != null && Field.Rules.Escorted is { } ally)
            StayBeside(ally);
        else if (IsChasing)
            Halt();
        else if ((autoMode == FullAuto || autoMode == SemiAuto && IsAtStartOfMatch) && Target == null && Viewer != null)
            SeekFight();
    }

    // Whether the hero's fight with this monster is over because one of them has gone away. A boss stays the target, so
    // that everybody in the fight can watch its health.
    bool HasLeft(Unit target) => target is MonsterUnit { Kind: { IsBoss: false, IsHerb: false } } && !IsInBattle && !isTracking
        && trip == null && autoMode is not (SemiAuto or FullAuto) && target.Target != this
        && GapTo(target) > Math.Max(LetsGoBeyond, TargetedFrom + Farther);

    // Whether the hero is still near the place where his team starts the match.
    bool IsAtStartOfMatch => !Field.Rules.AllowsPeace && Field.Stage.StartOf(Camp) is var start
        // Only the distance forward counts, because the heroes of a team start side by side, and some of them far from
        // `start`.
        && Flat.Relative(start.Position, start.Heading, Position).X < StartReach;

    // Makes a hero without a target walk to the goal that the stage's rules give him, because he will meet enemies
    // there.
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

    // Uses the skill whose button was pressed, or first moves into its range. Returns true if the hero can do nothing
    // else in this step.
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
        // A stroke in the air isn't worth getting off a mount for.
        var isIdle = target == null && Riding != 0 && slot.Skill.AUTO == SkillUse.Basic;
        if (!IsReady(slot) || target == null && slot.Skill.NeedsTarget || isIdle)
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

    // Tells clients to play the skill's motion in a loop while the player holds the button.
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
        var foe = Field.Rules.FirstTargetOf(this) is { } first && CanMeet(first, slot) ? first : FirstFoe(reach, slot);
        if (foe != null)
            SetTarget(foe);
        return foe;
    }

    // Whether the hero can attack the enemy now. While his player steers him, he doesn't walk to it.
    bool CanMeet(Unit foe, Slot slot) => CanAttack(foe) && !foe.Spares(this) && IsInView(foe)
        && (!IsSteering || IsInRange(slot, foe));

    // Returns the enemy that the hero attacks if his player hasn't chosen one. Clients show it beforehand
    // (`KBattleScript.FindNewTarget`).
    Unit? FirstFoe(float range, Slot slot)
    {
        Unit? first = null;
        var least = (Rank: int.MaxValue, Gap: 0f);
        foreach (var unit in Field.Grid.Find(Position, range, Field.Scratch))
        {
            var order = (RankOf(unit), GapTo(unit));
            if (order.CompareTo(least) < 0 && CanMeet(unit, slot))
                (first, least) = (unit, order);
        }
        return first;
    }

    // Who attacks the hero comes first, then the monsters of his quests if they are near, then all others. In matches
    // between players, it doesn't matter who attacks him.
    int RankOf(Unit foe) => foe.Target == this && Field.Rules.AllowsPeace ? 0
        : foe is MonsterUnit monster && Sheet.Prey.Contains(monster.Kind.Row.MOB_IDX) && GapTo(foe) < PressFindsFoe ? 1
        : 2;

    bool IsStrikingBack => isTracking && !isHunt && autoMode is not (SemiAuto or FullAuto);

    // Uses the strongest skill that is ready, or moves into range. Skills in later slots are stronger.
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
            if (!StepAside(foe.Position))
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
        {
            BreakPeace();
            LastFoe = target;
        }
        Use(slot, target, heading);
    }

    /// <summary>The enemy at which the hero has aimed his last attack.</summary>
    internal Unit? LastFoe { get; private set; }

    // How long a field boss leaves the hero alone after he has defeated his quest's monster beside it, and how long his
    // blows for that monster don't count as an attack on the boss.
    internal const long TimeToLeave = 60_000, TimeToStop = 10_000;

    (string? Spot, long At) finished = (null, long.MinValue / 2);

    /// <summary>Records that the hero has defeated a quest's monster at this spot.</summary>
    internal void FinishAt(string? spotName) => finished = (spotName, Now);

    internal bool HasJustFinishedAt(string? spotName, long within) => finished.Spot == spotName && Now - finished.At < within;

    bool CloseIn(Unit target, Slot slot) => CloseIn(target, slot.Skill.RANGE / 1000f);

    // Moves towards the target. Returns false if the hero hasn't got any closer for a while.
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

    // Returns the distance from the target's centre at which the hero stands to attack.
    float StandOff(Unit target, float range) => Radius + target.Radius + range * 0.7f;

    // Counts the heroes with the same target that come before this hero in `Field.Heroes`. They choose their places
    // around the target first.
    int RivalsFor(Unit target)
    {
        var rivals = 0;
        for (var i = 0; Field.Heroes[i] != this; i++)
            rivals += Field.Heroes[i].Target == target ? 1 : 0;
        return rivals;
    }

    // Returns a position at this distance from the target. Each number of `rivals`, the heroes who have already chosen
    // a place there, gives a different position, so that they don't all stand at the same point.
    Vector3 PlaceBeside(Unit target, float distance, int rivals)
    {
        const float spacing = 2;
        var turn = (rivals + 1) / 2 * (rivals % 2 * 2 - 1) * spacing / distance;
        var side = Flat.Heading(target.Position, Position, Heading + MathF.PI) + turn;
        return Field.Ground.Towards(target.Position, target.Position + Flat.Direction(side) * distance);
    }

    // If another hero stands in the same place, moves this one a step to the side, as seen from `center`. Returns whether
    // he is doing so.
    bool StepAside(Vector3 center)
    {
        const float elbowroom = 0.8f, step = 1.3f;
        const int stepTime = 500;
        if (Now < stepsAsideUntil)
            return IsMoving;
        if (IsMoving || Field.Heroes.FirstOrDefault(other => other != this && other is { IsAlive: true, IsMoving: false }
            && Flat.Distance(other.Position, Position) < elbowroom) is not { } neighbour)
            return false;
        stepsAsideUntil = Now + stepTime;
        var right = Flat.Direction(Flat.Heading(Position, center, Heading) - MathF.PI / 2);
        var side = Vector3.Dot(Position - neighbour.Position, right) < 0 ? -step : step;
        return Walk(Field.Ground.Towards(Position, Position + right * side), Gait.Chase);
    }

    void GiveUpTarget()
    {
        SetTarget(null);
        CancelWalk();
    }

    // Cancels the hero's walk and the pressed skill buttons.
    void GiveUpOrders()
    {
        pressed = held = null;
        isSentOut = false;
        CancelWalk();
    }
}
