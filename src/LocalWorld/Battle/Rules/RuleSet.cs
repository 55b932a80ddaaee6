using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>What makes a stage a mode: which monsters come when, and how it ends. S_STAGE names it in RULES.</summary>
public abstract class RuleSet(Field field)
{
    protected const string TimerTag = "STAGE";

    // Milliseconds from the last blow to the result: players see it fall first.
    const int ResultDelay = 2000;
    const float GateHeight = 6;
    const uint DoorCamp = 2;

    readonly Dictionary<string, MonsterUnit> doors = [];

    // Who was there when the stage was decided: they get the result wherever they are by then, and once.
    readonly List<HeroUnit> fighters = [];
    long decidedAt = -1;

    /// <summary>A new mode adds its line.</summary>
    public static readonly IReadOnlyDictionary<string, Func<Field, RuleSet>> All = new Dictionary<string, Func<Field, RuleSet>>
    {
        ["Open"] = field => new OpenRules(field),
        ["Steps"] = field => new StepRules(field),
        ["Teams"] = field => new TeamRules(field),
        ["Poles"] = field => new PoleRules(field),
        ["Realm"] = field => new RealmRules(field),
        ["Siege"] = field => new SiegeRules(field),
    };

    protected Field Field { get; } = field;

    internal static RuleSet Make(Field field) => All.GetValueOrDefault(field.Stage.Own.RULES, All["Open"])(field);

    /// <summary>It is settled how the stage has ended.</summary>
    public bool IsDecided => decidedAt >= 0;

    /// <summary>Those who were there have yet to be told.</summary>
    internal bool OwesResult { get; private set; }

    internal void Advance()
    {
        if (OwesResult && Field.Now >= decidedAt + ResultDelay)
        {
            OwesResult = false;
            fighters.ForEach(Report);
        }
        Step();
    }

    /// <summary>A hero's client has loaded the level.</summary>
    internal void Welcome(HeroUnit hero)
    {
        OnLoaded(hero);
        // Its link was cut at that very moment.
        if (!IsDecided || !hero.IsBack || fighters.Exists(other => other.Sheet.UserSeq == hero.Sheet.UserSeq))
            return;
        fighters.Add(hero);
        if (!OwesResult)
            Report(hero);
    }

    /// <summary>Call it once, when the stage is won or lost.</summary>
    protected void Decide()
    {
        decidedAt = Field.Now;
        OwesResult = true;
        fighters.AddRange(Field.Heroes);
        fighters.AddRange(Deserters);
    }

    /// <summary>Those who have to bear the result though they aren't there.</summary>
    protected virtual IEnumerable<HeroUnit> Deserters => [];

    /// <summary>How the stage has ended for this hero.</summary>
    protected virtual StageResult ResultFor(HeroUnit hero) => throw new NotSupportedException($"{GetType().Name} has no end.");

    /// <summary>The stage to which this one leads.</summary>
    protected virtual int NextStage => 0;

    protected int SecondsSince(long start) => (int)(((IsDecided ? decidedAt : Field.Now) - start) / 1000);

    void Report(HeroUnit hero) => Field.Facts.Add(hero.FactOf(FactKind.Ended) with
    {
        Result = ResultFor(hero) with { Fighters = [.. fighters.Select(fighter => fighter.Figures)] }, ToStage = NextStage,
    });

    /// <summary>Lets a match begin, when all its players have said that they are ready.</summary>
    public virtual void Start() { }

    protected internal virtual void Step() { }

    /// <summary>A hero's client has loaded the level.</summary>
    protected internal virtual void OnLoaded(HeroUnit hero) { }

    protected internal virtual void OnDeath(Unit unit, Unit? killer) { }

    protected internal virtual void OnEntered(HeroUnit hero) { }

    /// <summary>Where a hero that the server plays should go when it sees no foe. Null lets it stay with the others.</summary>
    protected internal virtual Vector3? GoalOf(HeroUnit hero)
        => Field.Units.Where(unit => unit is MonsterUnit && hero.CanAttack(unit)).MinBy(hero.GapTo)?.Position;

    /// <summary>Where a hero stands when it comes in.</summary>
    protected internal virtual Spot SeatFor(Arrival arrival) => arrival.Spot;

    /// <summary>Heroes of one camp begin in a row.</summary>
    protected Spot SeatInRow(Arrival arrival)
    {
        const float width = 1.7f;
        var start = Field.Stage.StartOf(arrival.Camp);
        if (arrival.Spot != start)
            return arrival.Spot;
        var mates = Field.Heroes.Count(hero => hero.Camp == arrival.Camp);
        var aside = Flat.Direction(start.Heading + MathF.PI / 2) * (width * ((mates + 1) / 2) * (mates % 2 * 2 - 1));
        return start with { Position = Field.Ground.Towards(Field.Ground.Nearest(start.Position), start.Position + aside) };
    }

    /// <summary>Nothing can hurt this unit now.</summary>
    protected internal virtual bool Protects(Unit unit) => false;

    /// <summary>Nothing will ever hurt this unit, and the client doesn't offer it as a target.</summary>
    protected internal virtual bool IsBanner(MonsterUnit unit) => false;

    /// <summary>Heroes are left alone in safe zones and cut scenes. Not where players fight for a result: there nobody
    /// rides, either.</summary>
    protected internal virtual bool AllowsPeace => true;

    /// <summary>The hero's client says that it is in a safe zone or a cut scene. Is it left alone?</summary>
    protected internal virtual bool LeavesAlone(HeroUnit hero) => AllowsPeace;

    /// <summary>A hero whose player goes while a fight bars the ways out stays until they are open.</summary>
    protected internal virtual bool DetainsLeavers => false;

    /// <summary>Nothing can hurt this hero while its client loads the level.</summary>
    protected internal virtual bool ShieldsLoading(HeroUnit hero) => true;

    /// <summary>A match waits for its players.</summary>
    protected bool IsMatch => Field.Stage.Row.HOLD_ON_MAX > 0;

    /// <summary>But for no longer than HOLD_ON_MAX seconds, if any of them is there: heroes whom the server plays would
    /// begin, and fall, while the only person still loads.</summary>
    protected bool HasWaitedEnough => IsMatch && Field.Now >= Field.Stage.Row.HOLD_ON_MAX * 1000L
        && (!Field.Heroes.Any(hero => hero.IsLoading) || Field.Heroes.Any(hero => hero is { Viewer: not null, IsLoading: false }));

    /// <summary>A gate is "step:spot:width:depth", and ":monster" for the door that shows it. It stands across the
    /// spot's heading until its step is over.</summary>
    protected void CloseGates(int fromStep) => Field.Ground.SetGates(
        from text in Field.Stage.Own.GATES
        let gate = text.Split(':')
        where int.Parse(gate[0]) >= fromStep
        let spot = Field.Stage.SpotOf(gate[1])
        select new NavBlock(spot.Position, new(int.Parse(gate[2]) / 1000f, GateHeight, int.Parse(gate[3]) / 1000f),
            90 - float.RadiansToDegrees(spot.Heading)));

    /// <summary>Puts the doors of closed gates into the field, and opens the others. Call it in a step of the field.</summary>
    protected void ShowDoors(int fromStep)
    {
        foreach (var text in Field.Stage.Own.GATES)
        {
            if (text.Split(':') is not [var step, var spot, _, _, var mob])
                continue;
            var door = doors.GetValueOrDefault(text);
            if (int.Parse(step) < fromStep)
                door?.Lose(door.HpMax, null);
            else if (door == null && Field.Content.Monsters.TryGetValue(int.Parse(mob), out var kind))
            {
                doors[text] = door = new(Field, kind, null);
                door.Appear(Field.Stage.SpotOf(spot), DoorCamp);   // right there, where nobody can stand
            }
        }
    }

    /// <summary>Winners cheer under fireworks, if they can stand.</summary>
    protected void Celebrate(uint camp)
    {
        foreach (var hero in Field.Heroes.Where(hero => hero.Camp == camp && hero.IsAlive))
        {
            Field.Effects.Show("Victory", hero);
            hero.Cheer();
        }
    }

    /// <summary>Tells a player that the stage has begun. `timeLeft` is in milliseconds, and counts only where the stage
    /// has a TIME.</summary>
    protected void Greet(HeroUnit hero, int step, long timeLeft)
    {
        hero.TellOwner(Field.Wire.Rare(new vq.VMsgCloseLoading()));
        hero.TellOwner(Field.Wire.Rare(new vq.VMsgSetStepCount { WaveCount = (byte)step }));
        if (Field.Stage.Own.TIME > 0)
            hero.TellOwner(Field.Wire.Rare(new vq.VMsgTimer { Tag = TimerTag, Until = timeLeft / 1000f }));
    }
}
