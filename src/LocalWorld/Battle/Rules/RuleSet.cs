using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>The rules of a stage: when monsters appear, and how the stage ends. The column RULES of S_STAGE selects the
/// rule set.</summary>
public abstract class RuleSet(Field field)
{
    protected const string TimerTag = "STAGE";

    // Milliseconds between the end of the fight and the result, so that players can see the last enemy fall.
    const int ResultDelay = 2000;
    const float GateHeight = 6;
    const uint DoorCamp = 2;

    readonly Dictionary<string, MonsterUnit> doors = [];

    // The heroes who were present when the fight was decided. Each gets the result, even after leaving the field.
    readonly List<HeroUnit> fighters = [];
    long decidedAt = -1;

    /// <summary>Functions that create a stage's rule set, by its name in the column RULES of the table S_STAGE. Add
    /// each new rule set here.</summary>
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

    /// <summary>Whether the stage has been won or lost, or has ended in a draw.</summary>
    public bool IsDecided => decidedAt >= 0;

    /// <summary>Whether the stage is decided but the heroes haven't received the result yet.</summary>
    internal bool OwesResult { get; private set; }

    internal void Advance()
    {
        if (OwesResult && Field.Now >= decidedAt + ResultDelay)
            ReportResult();
        Step();
    }

    /// <summary>Gives the heroes the result that they are owed, without waiting until the players have seen the last enemy
    /// fall.</summary>
    internal void ReportResult()
    {
        OwesResult = false;
        fighters.ForEach(Report);
    }

    /// <summary>Called when a hero's client has loaded the level. If the hero was disconnected when the stage was won
    /// or lost, it gets the result now.</summary>
    internal void Welcome(HeroUnit hero)
    {
        OnLoaded(hero);
        if (!IsDecided || !hero.IsBack || fighters.Exists(other => other.Sheet.UserSeq == hero.Sheet.UserSeq))
            return;
        fighters.Add(hero);
        if (!OwesResult)
            Report(hero);
    }

    /// <summary>Ends the stage. All heroes who are present get the result. Must only be called once.</summary>
    protected void Decide()
    {
        decidedAt = Field.Now;
        OwesResult = true;
        fighters.AddRange(Field.Heroes);
        fighters.AddRange(Deserters);
    }

    /// <summary>Heroes who have left the field early, but are still listed in the stage's final result.</summary>
    protected virtual IEnumerable<HeroUnit> Deserters => [];

    /// <summary>Returns the stage's result for a hero.</summary>
    protected virtual StageResult ResultFor(HeroUnit hero) => throw new NotSupportedException($"{GetType().Name} has no end.");

    /// <summary>The stage to which the heroes move after this one; 0 for none.</summary>
    protected virtual int NextStage => 0;

    protected int SecondsSince(long start) => (int)(((IsDecided ? decidedAt : Field.Now) - start) / 1000);

    void Report(HeroUnit hero) => Field.Facts.Add(hero.FactOf(FactKind.Ended) with
    {
        Result = ResultFor(hero) with { Fighters = [.. fighters.Select(fighter => fighter.Figures)] },
        ToStage = NextStage,
    });

    /// <summary>Starts a match. Called when all its players have reported that they are ready.</summary>
    public virtual void Start() { }

    protected internal virtual void Step() { }

    /// <summary>Called when a hero's client has loaded the level.</summary>
    protected internal virtual void OnLoaded(HeroUnit hero) { }

    protected internal virtual void OnDeath(Unit unit, Unit? killer) { }

    protected internal virtual void OnEntered(HeroUnit hero) { }

    /// <summary>Returns where a hero in automatic mode goes while it sees no enemy, or null for nowhere.</summary>
    protected internal virtual Vector3? GoalOf(HeroUnit hero)
        => Field.Units.Where(unit => unit is MonsterUnit && hero.CanAttack(unit)).MinBy(hero.GapTo)?.Position;

    /// <summary>Whether heroes controlled by the server follow the real players, instead of fighting on their
    /// own.</summary>
    protected internal virtual bool PeopleLead => true;

    /// <summary>Returns the enemy that a hero without a target attacks first, or null to leave the choice to
    /// him.</summary>
    protected internal virtual Unit? FirstTargetOf(HeroUnit hero) => null;

    /// <summary>The ally whom the heroes must escort in this stage, or null. Null also after he has arrived: otherwise, they
    /// would wait beside him for ever while enemies are left elsewhere.</summary>
    protected internal virtual Unit? Escorted => null;

    /// <summary>Returns where a hero appears when he enters the field.</summary>
    protected internal virtual Spot SeatFor(Arrival arrival) => arrival.Spot;

    /// <summary>Returns the position of an arriving hero. At the start of his team, the heroes stand side by
    /// side.</summary>
    protected Spot SeatInRow(Arrival arrival)
    {
        var start = Field.Stage.StartOf(arrival.Camp);
        if (arrival.Spot != start)
            return arrival.Spot;
        var mates = Field.Heroes.Count(hero => hero.Camp == arrival.Camp);
        return start with
        {
            Position = Field.Ground.Towards(Field.Ground.Nearest(start.Position), start.Position + InRow(start.Heading, mates))
        };
    }

    /// <summary>Returns how far aside a hero stands in a row that looks to `heading`, of which `mates` heroes stand there
    /// already. The first one stands in the middle.</summary>
    protected static Vector3 InRow(float heading, int mates)
    {
        const float width = 1.7f;
        return Flat.Direction(heading + MathF.PI / 2) * (width * ((mates + 1) / 2) * (mates % 2 * 2 - 1));
    }

    /// <summary>Whether the rules of the stage make this unit invulnerable at the moment.</summary>
    protected internal virtual bool Protects(Unit unit) => false;

    /// <summary>Whether the unit is a boss that can never be attacked, because the match doesn't depend on its
    /// death.</summary>
    protected internal virtual bool IsBanner(MonsterUnit unit) => false;

    /// <summary>Whether the hero may fight the stage's field boss. Only such heroes are told about him.</summary>
    protected internal virtual bool MayFightBoss(HeroUnit hero) => true;

    /// <summary>Whether enemies ignore heroes in safe zones and cut scenes, and heroes may ride. False in matches
    /// between players.</summary>
    protected internal virtual bool AllowsPeace => true;

    /// <summary>Whether enemies leave this hero alone while he is in a safe zone or his player is watching a cut
    /// scene.</summary>
    protected internal virtual bool LeavesAlone(HeroUnit hero) => AllowsPeace;

    /// <summary>Whether a hero who is fighting stays in the field when his player leaves.</summary>
    protected internal virtual bool DetainsLeavers => false;

    /// <summary>Whether a hero is invulnerable while its client loads the level.</summary>
    protected internal virtual bool ShieldsLoading(HeroUnit hero) => true;

    /// <summary>Whether heroes who fight automatically may rest between two fights, because nothing is lost by
    /// that.</summary>
    protected internal virtual bool AllowsRest => false;

    /// <summary>Whether the stage is a match, which only starts when its players have arrived.</summary>
    protected bool IsMatch => Field.Stage.Row.HOLD_ON_MAX > 0;

    /// <summary>Whether the match has waited long enough for missing players, and can start without them.</summary>
    protected bool HasWaitedEnough => IsMatch && Field.Now >= Field.Stage.Row.HOLD_ON_MAX * 1000L
        && (!Field.Heroes.Any(hero => hero.IsLoading) || Field.Heroes.Any(hero => hero is { Viewer: not null, IsLoading: false }));

    /// <summary>Opens the gates of all steps of the stage before `fromStep`, and closes the others. An entry of GATES
    /// has the form "step:spot:width:depth[:monster]".</summary>
    protected void CloseGates(int fromStep) => Field.Ground.SetGates(
        from text in Field.Stage.Own.GATES
        let gate = text.Split(':')
        where int.Parse(gate[0]) >= fromStep
        let spot = Field.Stage.SpotOf(gate[1])
        select new NavBlock(spot.Position, new(int.Parse(gate[2]) / 1000f, GateHeight, int.Parse(gate[3]) / 1000f),
            90 - float.RadiansToDegrees(spot.Heading)));

    /// <summary>Puts a door into each gate that is still closed in phase `fromStep` of the match, and destroys the
    /// doors of the open gates. Call it only while the field is being updated.</summary>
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
                // Use the exact position of the gate. The nearest walkable point would be beside it.
                door.Appear(Field.Stage.SpotOf(spot), DoorCamp);
            }
        }
    }

    /// <summary>Makes the living heroes of the winning camp cheer, with fireworks.</summary>
    protected void Celebrate(uint camp)
    {
        foreach (var hero in Field.Heroes.Where(hero => hero.Camp == camp && hero.IsAlive))
        {
            Field.Effects.Show("Victory", hero);
            hero.Cheer();
        }
    }

    /// <summary>Tells a player that the stage has started. `timeLeft` is in milliseconds, and ignored if the stage has
    /// no TIME limit.</summary>
    protected void Greet(HeroUnit hero, int step, long timeLeft)
    {
        hero.TellOwner(Field.Wire.Rare(new vq.VMsgCloseLoading()));
        hero.TellOwner(Field.Wire.Rare(new vq.VMsgSetStepCount { WaveCount = (byte)step }));
        if (Field.Stage.Own.TIME > 0)
            hero.TellOwner(Field.Wire.Rare(new vq.VMsgTimer { Tag = TimerTag, Until = timeLeft / 1000f }));
    }
}
