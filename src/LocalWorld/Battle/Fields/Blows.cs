using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Carries out the acts of skills. A skill consists of one or more acts, such as a strike, a projectile or a
/// trap on the ground. An act hits the units that are in its area at that moment, so units can still leave a marked
/// area.</summary>
sealed partial class Blows(Field field)
{
    enum Phase { Waiting, Flying, Trap, Over }

    sealed class Blow
    {
        public ActRow Act = null!;
        public Unit Caster = null!;
        public Unit? Target;
        public uint CasterId, TargetId, Warning, Look;
        public Vector3 Values, Point, AimedAt;
        public float Heading, Reach;
        public bool IsPlaced, CanBeBroken;
        public long At, LaunchedAt;
        public int Landings;
        public Phase Phase;
        public Effects.Open? Missile;
        public readonly List<Unit> Struck = [];

        // The target, or null if it has left the field. The id is compared because a monster's unit is reused after a
        // respawn.
        public Unit? PresentTarget => Target is { IsInField: true } && Target.Id == TargetId ? Target : null;
    }

    readonly List<Blow> blows = [];
    readonly Stack<Blow> spare = [];
    readonly List<Unit> victims = [], near = [];

    /// <summary>Starts all acts of a skill. With `canBeBroken`, they are cancelled if the caster is interrupted, for
    /// example by a stun or its death. Projectiles and traps that already exist continue.</summary>
    public void Begin(SkillRow skill, Vector3 values, Unit caster, Unit? target, float heading, bool canBeBroken)
    {
        foreach (var act in skill.Acts)
        {
            var blow = spare.TryPop(out var used) ? used : new();
            blow.Act = act;
            (blow.Caster, blow.CasterId) = (caster, caster.Id);
            (blow.Target, blow.TargetId) = (target, target?.Id ?? 0);
            blow.Values = values;
            blow.Heading = heading;
            blow.Reach = skill.RANGE / 1000f;
            blow.At = field.Now + skill.CAST + act.AT;
            blow.CanBeBroken = canBeBroken;
            blow.IsPlaced = false;
            blow.Warning = blow.Look = 0;
            blow.Landings = 0;
            blow.Phase = Phase.Waiting;
            blow.Struck.Clear();
            blows.Add(blow);
        }
    }

    public void Break(Unit caster)
    {
        foreach (var blow in blows)
            if (blow.Caster == caster && blow.CanBeBroken && blow.Phase == Phase.Waiting)
                Abandon(blow);
    }

    /// <summary>Lets all attacks that are aimed at one unit strike another.</summary>
    public void ChangeTarget(Unit from, Unit to)
    {
        foreach (var blow in blows)
            if (blow.Target == from && blow.TargetId == from.Id)
                (blow.Target, blow.TargetId) = (to, to.Id);
    }

    public void Step()
    {
        for (var i = 0; i < blows.Count; i++)   // not a foreach, because a trap that is triggered can add to the list
            Advance(blows[i]);
        var kept = 0;
        for (var i = 0; i < blows.Count; i++)
            if (blows[i].Phase == Phase.Over)
                spare.Push(blows[i]);
            else
                blows[kept++] = blows[i];
        blows.RemoveRange(kept, blows.Count - kept);
    }

    void Advance(Blow blow)
    {
        if (blow.Phase != Phase.Over && (!blow.Caster.IsInField || blow.Caster.Id != blow.CasterId))
            Abandon(blow);
        switch (blow.Phase)
        {
            case Phase.Waiting:
                Wait(blow);
                break;
            case Phase.Flying:
                Fly(blow);
                break;
            case Phase.Trap:
                WatchTrap(blow);
                break;
        }
    }

    void Wait(Blow blow)
    {
        var act = blow.Act;
        if (act.WARN > 0 && blow.Warning == 0 && field.Now >= blow.At - act.WARN && !field.IsPreview)
            Warn(blow);
        if (field.Now < blow.At)
            return;
        Place(blow);
        // If a skill hits several times, only the first hit launches a projectile. The later ones strike the same place
        // without one.
        if (act.FLIGHT is Flight.None or Flight.Tether || blow.Landings > 0)
            Land(blow);
        else
            Launch(blow);
    }

    void Abandon(Blow blow)
    {
        if (blow.Warning != 0)
            field.Effects.End(blow.Warning);
        if (blow.Look != 0)
            field.Effects.End(blow.Look);
        blow.Phase = Phase.Over;
    }

    // Sets the centre of the attack's area. An area around the caster moves with him, unless its warning mark is
    // already shown.
    void Place(Blow blow)
    {
        if (blow.IsPlaced)
            return;
        var isAtTarget = blow.Act.ON == Anchor.Target;
        blow.Point = (isAtTarget ? blow.PresentTarget ?? blow.Caster : blow.Caster).Position;
        blow.IsPlaced = isAtTarget || blow.Act.WARN > 0;
    }

    void Warn(Blow blow)
    {
        Place(blow);
        var act = blow.Act;
        var time = blow.At - field.Now + (act.FLIGHT == Flight.Mortar ? FlightTime(blow, blow.Point) : 0);
        var look = field.Content.Look(act.SHAPE switch { Shape.Arc => "WarnArc", Shape.Box => "WarnBox", _ => "WarnCircle" });
        var centre = act.SHAPE == Shape.Box ? blow.Point + Flat.Direction(blow.Heading) * (act.Length / 2) : blow.Point;
        var marker = field.Effects.Begin(blow.Caster, time);
        marker.Tell(field.Wire.Warning(marker.Id, blow.CasterId, act, centre, blow.Heading, time, look.ASSET));
        blow.Warning = marker.Id;
        // The skill's other acts at that time, such as a push, happen in the marked area too. They must not follow a target
        // who has left it.
        foreach (var other in blows)
            if (other.Caster == blow.Caster && other.At == blow.At && other.Act.SKILL_IDX == act.SKILL_IDX && other.Act.ON == act.ON)
                (other.Point, other.IsPlaced) = (blow.Point, true);
    }

    void Land(Blow blow)
    {
        var act = blow.Act;
        if (blow.Landings == 0)
            blow.Look = field.Effects.Show(act.LOOK, blow.Caster, blow.Caster, blow.Point, blow.Heading);
        blow.Landings++;
        blow.Phase = blow.Landings < act.TIMES ? Phase.Waiting : Phase.Over;
        blow.At = field.Now + act.EVERY;
        blow.CanBeBroken &= act.ON == Anchor.Caster && act.FLIGHT == Flight.None;
        if (ActOnCaster(blow))
            return;
        FindVictims(blow);
        var previous = blow.Caster;
        foreach (var victim in victims)
        {
            if (act.FLIGHT == Flight.Tether && !field.IsPreview)
                DrawTether(act, previous, victim);
            previous = victim;
            Strike(blow, victim);
        }
    }

    void FindVictims(Blow blow)
    {
        victims.Clear();
        var act = blow.Act;
        if (act.WHO == Side.Self)
            victims.Add(blow.Caster);
        else if (act.SHAPE == Shape.Chain)
            FindChain(blow);
        else if (act.SHAPE != Shape.Target)
            FindInArea(blow);
        else if (blow.PresentTarget is { } target && IsMeant(blow, target) && !HasEscaped(blow, target))
            victims.Add(target);
    }

    // Whether the target has moved too far away for the skill to hit it. A projectile reaches it anyway.
    static bool HasEscaped(Blow blow, Unit target)
        => blow.Act.FLIGHT == Flight.None && blow.Reach > 0 && blow.Caster.GapTo(target) > blow.Reach + 1.5f;

    // Whether the skill affects this unit: an enemy if the skill is an attack, otherwise a living unit of the caster's
    // camp.
    static bool IsMeant(Blow blow, Unit unit) => blow.Act.WHO == Side.Foe
        ? blow.Caster.CanAttack(unit) && blow.Caster is not HeroUnit { IsSafe: true } && !unit.Spares(blow.Caster)
        : unit.IsAlive && unit.Camp == blow.Caster.Camp;

    void FindInArea(Blow blow)
    {
        var most = MostVictims(blow);
        foreach (var unit in field.Grid.Find(blow.Point,
            blow.Act.Length + (blow.Act.SHAPE == Shape.Box ? blow.Act.Width : 0), near))
            if (victims.Count < most && IsMeant(blow, unit) && IsInShape(blow, unit))
                victims.Add(unit);
    }

    /// <summary>Whether a marked area that will hurt the unit contains the position, or is less than `margin` metres
    /// away from it.</summary>
    public bool IsMarked(Vector3 place, Unit unit, float margin = 0)
    {
        foreach (var blow in blows)
            if (blow.Warning != 0 && IsToLand(blow) && IsMeant(blow, unit) && Covers(blow, place, margin))
                return true;
        return false;
    }

    static bool IsToLand(Blow blow) => blow.Phase == Phase.Waiting || blow is { Phase: Phase.Flying, Act.FLIGHT: Flight.Mortar };

    // Whether the attack's area contains the unit. For a monster any part of its body counts, for a hero only its
    // centre.
    static bool IsInShape(Blow blow, Unit unit) => Covers(blow, unit.Position, unit is HeroUnit ? 0 : unit.Radius);

    static bool Covers(Blow blow, Vector3 place, float radius)
    {
        var act = blow.Act;
        var at = Flat.Relative(blow.Point, blow.Heading, place);
        if (act.SHAPE == Shape.Box)
            return at.X >= -radius && at.X <= act.Length + radius && at.Y <= act.Width / 2 + radius;
        var distance = at.Length();
        if (distance > act.Length + radius)
            return false;
        return act.SHAPE == Shape.Circle || distance <= radius
            || MathF.Atan2(at.Y, at.X) <= float.DegreesToRadians(act.Degrees) / 2 + radius / MathF.Max(distance, 0.01f);
    }

    void FindChain(Blow blow)
    {
        var most = MostVictims(blow);
        var next = blow.PresentTarget is { } first && IsMeant(blow, first) ? first : null;
        while (next is { } last && victims.Count < most)
        {
            victims.Add(last);
            next = null;
            foreach (var unit in field.Grid.Find(last.Position, blow.Act.Length, near))
                if (IsMeant(blow, unit) && !victims.Contains(unit) && (next == null || last.GapTo(unit) < last.GapTo(next)))
                    next = unit;
        }
    }

    int MostVictims(Blow blow) => (int)Eval(blow.Act.MOST, blow, blow.PresentTarget, otherwise: 1000);

    float Eval(Formula? formula, Blow blow, Unit? victim, float otherwise = 0)
        => formula == null ? otherwise : field.Eval(formula, blow.Caster, victim, blow.Values);
}
