using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// The behaviour of all monsters: they wander around, chase enemies, and return home when they are lured too far away.
public sealed partial class MonsterUnit
{
    // Intervals and time limits of the monster's behaviour, in milliseconds.
    const int BetweenLooks = 400, BetweenPlans = 300, GivesUpAfter = 5000, LeastRest = 7000, MostRest = 16_000;
    const int FirstSpecialAfter = 1500;

    readonly Queue<Vector3> march = [];
    Vector3 home, plannedFor, stand, nextPlace;
    long looksAt, strollsAt, plansAt, stuckSince;
    bool isGoingHome, hasSetOffHome, isBackingOff, hasNextPlace;
    Action? onArrived;

    /// <summary>Whether the monster is still on the way to a position set with `March`.</summary>
    public bool IsMarching => march.Count > 0;

    /// <summary>Makes the monster walk through these positions whenever it isn't fighting. Calls `arrived` at the last
    /// one.</summary>
    public void March(IEnumerable<Vector3> places, Action? arrived = null)
    {
        Halt();
        march.Clear();
        foreach (var place in places)
            march.Enqueue(place);
        hasNextPlace = false;
        onArrived = arrived;
        if (march.Count == 0)
            arrived?.Invoke();
    }

    void BeginLife(Vector3 at)
    {
        home = at;
        isGoingHome = isBackingOff = isWary = false;
        phase = Kind.Brain.PHASE;
        march.Clear();
        looksAt = Now + 1000 + Field.Chance.Next(BetweenLooks);
        strollsAt = Now + Field.Chance.Next(MostRest);
    }

    private protected override void Think()
    {
        if (Now >= vanishesAt || master is { IsAlive: false } && IsAlive || master is MonsterUnit { isGoingHome: true })
            Vanish();
        else if (!CanAct || Kind.IsHerb)
            return;
        else if (isGoingHome)
            GoOnHome();
        else if (Kind.Brain.FLEES != 0)
            Flee();
        else if (GreatestThreat() is { } foe && !IsLedTooFar)
            Fight(foe);
        else if (grudges.Count > 0)
            GiveUp();
        else
            Idle();
    }

    // Keeps a fleeing monster moving. If it was attacked, it also stays in battle mode, so that it hardly regenerates.
    void Flee()
    {
        if (grudges.Count > 0)
            StayInBattle();
        Idle();
    }

    bool IsLedTooFar => Kind.Brain.LEASH > 0 && Flat.Distance(Position, home) > Kind.Brain.LEASH / 1000f;

    void Idle()
    {
        if (Now >= looksAt && Kind.Brain.SIGHT > 0 && OnlyFor == null && Spawn?.Row.DETECT_TYPE != "NONE")
        {
            looksAt = Now + BetweenLooks;
            if (NearestFoe(Kind.Brain.SIGHT / 1000f) is { } foe)
                AddThreat(foe, 0, 0);
            else if (Kind.IsBoss)
                SetWary(NearestFoe(WarySight * Kind.Brain.SIGHT / 1000f) != null);
        }
        if (IsMarching)
            GoOnMarching();
        else if (Now >= strollsAt && Kind.Brain.ROAM > 0 && OnlyFor == null)
            Stroll();
    }

    void Stroll()
    {
        strollsAt = Now + Field.Chance.Next(LeastRest, MostRest);
        if (Watchers.Count == 0 || IsMoving)
            return;
        var offset = Flat.Direction(Field.Chance.NextSingle() * MathF.Tau) * (Kind.Brain.ROAM / 1000f);
        Walk(Field.Ground.Towards(Position, home + offset * MathF.Sqrt(Field.Chance.NextSingle())), Gait.Stroll);
    }

    void GoOnMarching()
    {
        home = Position;
        if (IsMoving || IsRooted)
            return;
        // Search for the next point of the route only once, because that can take long.
        if (!hasNextPlace)
            nextPlace = Field.Ground.Nearest(march.Peek());
        hasNextPlace = true;
        if (Flat.Distance(Position, nextPlace) > 0.5f && Speed > 0)
        {
            if (Now < plansAt)   // A gate blocks the way. Wait before searching for a path again.
                return;
            plansAt = Now + BetweenPlans;
            Walk(nextPlace, Gait.Route);
            return;
        }
        march.Dequeue();
        hasNextPlace = false;
        plansAt = Now;
        if (march.Count == 0)
            onArrived?.Invoke();
    }

    void Fight(Unit foe)
    {
        if (Target == null)
            BeginFight();
        SetTarget(foe);
        StayInBattle();
        if (Kind.IsBoss)
            DrawHeroesIn();
        if (isBackingOff && IsMoving)
            return;
        isBackingOff = false;
        if (Slots.Count == 0)
            return;
        var isPlacing = IsChasing && Flat.Distance(plannedFor, foe.Position) < 0.5f && IsCrowded();
        if (!isPlacing && PickSkill(foe) is { } slot)
        {
            stuckSince = Now;
            SetPhase(slot.Skill.PHASE);
            Use(slot, foe, Flat.Heading(Position, foe.Position, Heading));
        }
        else if (!IsInRange(Slots[^1], foe) || isPlacing)
            CloseIn(foe);
        else if (!BackOff(foe))
        {
            stuckSince = Now;
            Halt();
        }
    }

    // Delays all special skills by a random time, so that a fight starts with basic attacks and a group of monsters
    // doesn't use its special skills all at once.
    void BeginFight()
    {
        Halt();
        stuckSince = Now;
        plansAt = 0;
        foreach (var slot in Slots)
            if (slot.Skill.AUTO != SkillUse.Basic)
                slot.ReadyAt = FightTime + Field.Chance.Next(FirstSpecialAfter / 3, FirstSpecialAfter + slot.Skill.COOLDOWN / 4);
        isWary = false;   // Clients needn't be told, because wary and fighting monsters look the same.
    }

    Slot? PickSkill(Unit foe)
    {
        foreach (var slot in Slots)
            if (IsReady(slot) && IsInRange(slot, foe) && IsWorthUsing(slot, foe))
                return slot;
        return null;
    }

    void CloseIn(Unit foe)
    {
        if (IsMoving || IsRooted || Speed <= 0)
            stuckSince = Now;
        if (Now - stuckSince > GivesUpAfter)
            GiveUp();
        else if (Now >= plansAt && (!IsChasing || Flat.Distance(plannedFor, foe.Position) > 0.5f))
        {
            plansAt = Now + BetweenPlans;
            plannedFor = foe.Position;
            stand = FreePlaceAround(foe);
            Walk(stand, Gait.Chase);
        }
    }

    // Returns the nearest position from which the enemy can be attacked and which no other monster occupies or
    // approaches. This makes a group surround its enemy.
    Vector3 FreePlaceAround(Unit foe)
    {
        const float packRadius = 10;
        var distance = Radius + foe.Radius + Slots[^1].Skill.RANGE / 1000f * 0.6f;
        var side = Flat.Heading(foe.Position, Position, Heading + MathF.PI);
        var turn = 2.3f * Radius / distance;
        var others = Field.Grid.Find(foe.Position, distance + packRadius, Field.Scratch);
        for (var i = 0; i < 7; i++)
        {
            var place = foe.Position + Flat.Direction(side + turn * ((i + 1) / 2) * (i % 2 * 2 - 1)) * distance;
            if (!IsTaken(place, others))
                return Field.Ground.Towards(foe.Position, place);
        }
        return Field.Ground.Towards(foe.Position, foe.Position + Flat.Direction(side) * distance);
    }

    bool IsCrowded() => IsTaken(Position, Field.Grid.Find(Position, Radius + 3, Field.Scratch));

    bool IsTaken(Vector3 place, List<Unit> others)
    {
        foreach (var other in others)
            if (other is MonsterUnit { Target: not null } mate && mate != this && mate.Camp == Camp
                && Flat.Distance(mate.IsChasing ? mate.stand : mate.Position, place) < Radius + mate.Radius)
                return true;
        return false;
    }

    // Makes a ranged monster step back from a nearby enemy. There is a pause between two steps, so that melee attackers
    // can still reach it.
    bool BackOff(Unit foe)
    {
        const int pause = 6000;
        var keep = Kind.Brain.KEEP / 1000f;
        if (keep <= 0 || GapTo(foe) > keep / 2 || Now < strollsAt)
            return false;
        strollsAt = Now + pause;
        var away = Flat.Direction(Flat.Heading(foe.Position, Position, Heading)) * keep;
        isBackingOff = Walk(Field.Ground.Towards(Position, Position + away), Gait.Chase);
        return isBackingOff;
    }

    void GiveUp()
    {
        grudges.Clear();
        SetTarget(null);
        SetInBattle(false);
        Halt();
        SetPhase(Kind.Brain.PHASE);
        if (master != null)
            Vanish();
        else if (Kind.Brain.LEASH > 0 && !IsMarching)
        {
            isGoingHome = true;
            hasSetOffHome = false;
            ClearBuffs(all: true);
        }
    }

    void GoOnHome()
    {
        if (IsMoving || IsRooted)
            return;
        if (!hasSetOffHome)
        {
            hasSetOffHome = true;
            Walk(home, Gait.Route);
            return;
        }
        isGoingHome = false;
        grudges.Clear();
        SetStat(Stat.Hp, HpMax);
        looksAt = Now + 1000;
    }
}
