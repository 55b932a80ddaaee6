namespace Larkfield.LocalWorld.Battle;

/// <summary>A running instance of a stage. With a seed it is deterministic, for it uses no clock or socket. Between two
/// steps, `BattleServer` adds heroes and passes on the commands of their clients. After a step, each viewer has a packet
/// to send, and `Facts` contains the events until the server removes them.</summary>
public sealed class Field
{
    /// <summary>The length of one simulation step in milliseconds.</summary>
    public const int StepTime = 50;

    const uint FirstId = 1000;

    readonly List<Unit> units = [];
    readonly List<HeroUnit> heroes = [];
    readonly Scope scope = new();
    uint nextId;
    bool hasGaps, areFightsHeld;

    /// <summary>Creates a field. Without a seed, nobody can calculate its random numbers. With `isPreview`, it is only used
    /// to record the effects of a skill.</summary>
    public Field(BattleContent content, StagePlan stage, int? seed, bool isPreview = false)
    {
        Content = content;
        Stage = stage;
        IsPreview = isPreview;
        nextId = isPreview ? 1 : FirstId;
        Chance = seed is { } known ? new Random(known) : new SecretRandom();
        Ground = new(stage.Mesh.Value);
        Views = new(this);
        Effects = new(this);
        Blows = new(this);
        Spawns = new(this);
        Rules = RuleSet.Make(this);
    }

    public BattleContent Content { get; }
    public StagePlan Stage { get; }
    public bool IsPreview { get; }
    public Random Chance { get; }
    public Ground Ground { get; }
    public Spawns Spawns { get; }
    public RuleSet Rules { get; }
    public List<Fact> Facts { get; } = [];

    /// <summary>Milliseconds since the field was created.</summary>
    public long Now { get; private set; }

    /// <summary>Whether all fighting is paused because every player in the field is watching a cutscene.</summary>
    public bool IsResting { get; private set; }

    /// <summary>All units, including corpses. Units that leave during a step stay in the list until its end.</summary>
    public IReadOnlyList<Unit> Units => units;
    public IReadOnlyList<HeroUnit> Heroes => heroes;

    internal ServerMessages Wire { get; } = new();
    internal UnitGrid Grid { get; } = new();
    internal Views Views { get; }
    internal Effects Effects { get; }
    internal Blows Blows { get; }

    /// <summary>A shared result buffer for `Grid.Find`, which avoids allocations. Use the result immediately, because
    /// the next search overwrites it.</summary>
    internal List<Unit> Scratch { get; } = [];

    /// <summary>Returns a new id for a unit, projectile or effect. Ids are never reused within a field.</summary>
    internal uint NewId() => nextId++;

    /// <summary>Adds a hero to the field. `viewer` is null for a hero played by the server.</summary>
    public HeroUnit Enter(HeroSheet sheet, Arrival arrival, Viewer? viewer)
    {
        // A fight may still keep the player's last hero here, who may even be another one than now.
        if (heroes.Find(other => other.IsDeserted && other.Sheet.UserSeq == sheet.UserSeq) is { } kept)
        {
            heroes.Remove(kept);
            Remove(kept);
        }
        var hero = new HeroUnit(this, sheet, arrival with { Spot = Beside(Rules.SeatFor(arrival), sheet.UserSeq) }, viewer);
        heroes.Add(hero);
        Add(hero);
        if (viewer != null)
            Views.Open(viewer, hero);
        if (arrival.Before is { } before)
        {
            hero.TakeOver(before);
            Recognise(hero, before);
        }
        Rules.OnEntered(hero);
        return hero;
    }

    // Turns all attacks against the hero's previous unit to the new one. Otherwise, a player could dodge them by closing
    // his connection to the field and opening it again.
    void Recognise(HeroUnit hero, HeroUnit before)
    {
        Blows.ChangeTarget(before, hero);
        foreach (var unit in units)
        {
            (unit as MonsterUnit)?.Recognise(hero, before);
            if (unit.Target == before)
                unit.SetTarget(hero);
        }
    }

    /// <summary>Removes the hero of a player who has left the field.</summary>
    public void Leave(long userSeq)
    {
        if (heroes.Find(hero => hero.Sheet.UserSeq == userSeq) is { } hero)
            Leave(hero);
    }

    // Returns the spot, or the nearest position around it that isn't occupied by another player's hero.
    Spot Beside(Spot spot, long userSeq)
    {
        const float room = 1, goldenAngle = 2.39996f;
        const int places = 30;
        for (var i = 0; i < places; i++)
        {
            var offset = Flat.Direction(spot.Heading + i * goldenAngle) * (room * MathF.Sqrt(i));
            var place = Ground.Towards(Ground.Nearest(spot.Position), spot.Position + offset);
            if (!heroes.Exists(other => other.Sheet.UserSeq != userSeq && Flat.Distance(other.Position, place) < room))
                return spot with { Position = place };
        }
        return spot;
    }

    /// <summary>Removes a hero whose player has left. Some stages keep him until his fight is over, so that nobody can
    /// escape by closing the game.</summary>
    public void Leave(HeroUnit hero)
    {
        if (!heroes.Contains(hero))
            return;
        if (hero.Viewer != null)
            Views.Close(hero.Viewer);
        hero.DismissSceneNpcs();
        hero.IsDeserted = true;
        if (hero.IsHeld && Rules.DetainsLeavers)
            return;
        heroes.Remove(hero);
        Remove(hero);
    }

    /// <summary>Removes the heroes whom a fight has kept. For a field that everybody has left: time stands still there, so
    /// their fights would never end.</summary>
    internal void ReleaseKept()
    {
        foreach (var hero in heroes)
            if (hero.IsDeserted)
                Remove(hero);
        heroes.RemoveAll(static hero => hero.IsDeserted);
    }

    public void Step()
    {
        Now += StepTime;
        DropGaps();
        Grid.Fill(units);
        HoldFights();
        for (var i = 0; i < units.Count; i++)   // not a foreach, because summoned monsters may be added
            if (units[i].IsInField)
                units[i].Step();
        Blows.Step();
        Effects.Step();
        DropGaps();
        Spawns.Step();
        Rules.Advance();
        Views.Step();
    }

    /// <summary>Sends a message to every viewer of the field.</summary>
    public void TellAll(vq.IServerMessage message) => Views.TellAll(Wire.Rare(message));

    internal void Add(Unit unit)
    {
        unit.IsInField = true;
        units.Add(unit);
        Views.Announce(unit);
    }

    internal void Remove(Unit unit)
    {
        if (!unit.IsInField)
            return;
        unit.Interrupt();
        unit.SetTarget(null);
        Views.Withdraw(unit);
        unit.IsInField = false;
        hasGaps = true;
    }

    internal float Eval(Formula formula, Unit self, Unit? target, System.Numerics.Vector3 values = default,
        float amount = 0, float defence = 0)
    {
        scope.Self = self;
        scope.Target = target;
        scope.Values = values;
        scope.Amount = amount;
        scope.Defence = defence;
        return formula.Eval(scope);
    }

    /// <summary>Evaluates a formula of the table S_RULE.</summary>
    internal float Rule(string name, Unit self, Unit? target = null, float amount = 0, float defence = 0)
        => Eval(Content.Rules[name], self, target, default, amount, defence);

    /// <summary>Pauses the fights of players who are watching a cut scene, and continues the others.</summary>
    internal void HoldFights()
    {
        var isWatched = heroes.Exists(hero => hero.IsInScene);
        if (!isWatched && !areFightsHeld)
            return;
        areFightsHeld = isWatched;
        IsResting = isWatched && !Stage.HasChannels && heroes.TrueForAll(hero => hero.Viewer == null || hero.IsInScene);
        foreach (var unit in units)
            unit.SetWaiting(isWatched && unit is { IsInField: true, OnlyFor: null } and not HeroUnit { Viewer: not null }
                && (IsResting || unit is MonsterUnit { Spawn: { } spawn } && Spawns.IsOnlyForWatchers(spawn)));
    }

    void DropGaps()
    {
        if (hasGaps)
            units.RemoveAll(unit => !unit.IsInField);
        hasGaps = false;
    }
}
