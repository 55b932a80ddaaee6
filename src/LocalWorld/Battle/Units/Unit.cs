using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>A hero or monster in a field. Methods that change something visible also send the change to all clients
/// that see the unit.</summary>
public abstract partial class Unit(Field field)
{
    const byte UnitInfo = 16;

    internal Unit? NextInCell;
    long waited, rested;

    public Field Field { get; } = field;
    public uint Id { get; private set; }
    public uint Camp { get; private set; }
    public Vector3 Position { get; private set; }
    public float Heading { get; private set; }
    public float Radius { get; private protected set; }
    public Unit? Target { get; private set; }

    /// <summary>The distance to the target in metres at the moment when it was chosen.</summary>
    private protected float TargetedFrom { get; private set; }
    public bool IsInField { get; internal set; }

    /// <summary>The stats with all buffs applied, indexed by stat number.</summary>
    public long[] Stats { get; } = new long[field.Content.StatCount];

    public abstract string Name { get; }
    public abstract int Level { get; }

    /// <summary>The number of monsters in the field that this unit has summoned.</summary>
    public int Summons { get; internal set; }

    /// <summary>The only hero who can see this unit, if it is an NPC of a quest scene. Such an NPC takes no part in
    /// fights. Null for all other units.</summary>
    public Unit? OnlyFor { get; init; }

    internal List<Viewer> Watchers { get; } = [];
    internal int TargetedBy { get; private set; }
    internal virtual bool IsAlwaysShown => false;
    internal virtual int PartyId => 0;

    /// <summary>Whether the unit is paused until the players have finished watching its cut scene.</summary>
    internal bool IsWaiting { get; private set; }

    /// <summary>Whether the unit can't be hurt at the moment.</summary>
    internal virtual bool IsSafe => OnlyFor != null || IsWaiting || Field.Rules.Protects(this);

    // The field's time minus the time that the unit has been paused. After a pause, its cooldowns and plans therefore
    // continue where they stopped.
    private protected long Now => Field.Now - waited;

    // Like `Now`, but stands still during cut scenes. Cooldowns, buffs and recovery use it, so that nobody gains an
    // advantage by watching a scene.
    private protected long FightTime => Now - rested;
    private protected ServerMessages Wire => Field.Wire;
    private protected KnownStats Stat => Field.Content.Stat;

    /// <summary>The distance in metres between the edges of the two units.</summary>
    public float GapTo(Unit other) => Flat.Distance(Position, other.Position) - Radius - other.Radius;

    public bool CanAttack(Unit other) => other.Camp != Camp && other.IsAlive && !other.IsSafe && !Spares(other);

    /// <summary>Whether the unit doesn't fight this one. The other's attacks don't hurt it then either.</summary>
    internal virtual bool Spares(Unit other) => false;

    internal int CountFoesNear()
    {
        const float near = 4;
        var count = 0;
        foreach (var unit in Field.Grid.Find(Position, near + Radius, Field.Scratch))
            count += CanAttack(unit) ? 1 : 0;
        return count;
    }

    internal Unit? NearestFoe(float range)
    {
        Unit? nearest = null;
        foreach (var unit in Field.Grid.Find(Position, range, Field.Scratch))
            if (CanAttack(unit) && !unit.Spares(this) && (nearest == null || GapTo(unit) < GapTo(nearest)))
                nearest = unit;
        return nearest;
    }

    /// <summary>Pauses or resumes the unit. A pause interrupts its skill and its movement.</summary>
    internal void SetWaiting(bool isOn)
    {
        if (isOn && !IsWaiting)
        {
            Interrupt();
            Halt();
        }
        IsWaiting = isOn;
    }

    internal void Step()
    {
        if (IsWaiting)
        {
            waited += Field.StepTime;
            return;
        }
        rested += Field.IsResting ? Field.StepTime : 0;
        StepBuffs();
        StepHealth();
        StepCast();
        Think();
        if (IsInField)
            StepMove();
    }

    private protected abstract void Think();

    /// <summary>Resets the unit for a new life and gives it a new id.</summary>
    private protected void Begin(Spot at, uint camp, long[] stats)
    {
        Id = Field.NewId();
        Camp = camp;
        Position = at.Position;
        Heading = at.Heading;
        ForgetMoves();
        ClearBuffs(all: true);
        IsInBattle = false;
        SetBaseStats(stats);
        Stats[Stat.Hp] = Stats[Stat.HpMax];
    }

    internal void SetTarget(Unit? target)
    {
        if (target == Target)
            return;
        if (Target != null)
            Target.TargetedBy--;
        Target = target;
        TargetedFrom = target == null ? 0 : GapTo(target);
        if (target != null)
            target.TargetedBy++;
        Tell(Wire.Target(Id, target?.Id ?? 0));
    }

    internal void Tell(WireWriter message)
    {
        foreach (var viewer in Watchers)
            viewer.Send(message);
    }

    /// <summary>Sends a message to the player who controls this hero. Does nothing for other units.</summary>
    internal virtual void TellOwner(WireWriter message) { }

    private protected void Play(string state) => Tell(Wire.State(Id, Field.Content.State(state)));

    /// <summary>Sends a complete description of this unit to a viewer who has just come into range.</summary>
    internal virtual void Introduce(Viewer viewer)
    {
        var to = Wire.Object(UnitInfo, Id, default, Position, Heading);
        WriteIdentity(to);
        to.UInt(Target?.Id ?? 0);
        WriteStats(to);
        viewer.Send(to.UInt(EffectListFor(viewer)).Int(0));
        // The client shows a unit as dead only if a separate message sets its health to 0.
        if (Hp == 0)
        {
            viewer.Send(Wire.Stat(Id, Stat.Hp, 0));
            viewer.Send(Wire.State(Id, Field.Content.State("Dead")));
        }
        else if (IsSeated)
        {
            viewer.Send(Wire.State(Id, Field.Content.State("Sit_Loop")));
        }
        IntroduceBuffs(viewer);
        IntroduceMove(viewer);
    }

    internal void Withdraw(Viewer viewer)
    {
        WithdrawBuffs(viewer);
        viewer.Send(Wire.Gone(Id));
    }

    /// <summary>The id of the list of visual effects that the client loads when it first sees the unit, or 0 for
    /// none.</summary>
    private protected virtual uint EffectListFor(Viewer viewer) => 0;

    /// <summary>Writes the unit's name, guild, camp, equipment and whatever else identifies it.</summary>
    private protected abstract void WriteIdentity(WireWriter to);

    void WriteStats(WireWriter to)
    {
        var count = 0ul;
        for (var stat = 0; stat < Stats.Length; stat++)
            count += IsTold(stat) ? 1ul : 0;
        to.Leb(count);
        for (var stat = 0; stat < Stats.Length; stat++)
            if (IsTold(stat))
                to.UShort((ushort)stat).Long(OnWire(stat, stat == Stat.Hp ? Math.Max(Hp, 1) : Stats[stat]));

        bool IsTold(int stat) => Stats[stat] != 0 || stat == Stat.Hp || stat == Stat.Speed;
    }

    // Stats are sent as thousandths. The speed is already stored in thousandths of a metre per second.
    long OnWire(int stat, long value) => stat == Stat.Speed ? value : value * 1000;

    private protected void SetStat(int stat, long value)
    {
        if (Stats[stat] == value)
            return;
        Stats[stat] = value;
        Tell(Wire.Stat(Id, stat, OnWire(stat, value)));
    }
}
