using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Dungeons and the like: the waves of a step come in turn, then its gate opens and the next step begins. The
/// stage is won after the last step, and lost when time is up, an escorted ally dies, a fleeing foe gets away, or all
/// heroes are dead with no revival.</summary>
sealed class StepRules : RuleSet
{
    // Milliseconds of slow motion at a boss's death.
    const int SlowMotionTime = 600;
    const float SlowMotion = 0.3f;

    // Metres within which a hero must be so that an escorted ally walks on while foes are left.
    const float EscortReach = 12;

    // Milliseconds for which a fleeing foe catches its breath at each spot of its route.
    const int Breather = 5000;

    readonly List<Spawns.Spawn> foes, allies, wave = [];
    readonly Queue<(int Step, int Wave)> waves;
    readonly Queue<Vector3> route;
    readonly Allies companions;
    int step, doorsOfStep = -1;
    long startedAt = -1, slowUntil = long.MaxValue, runsOnAt;
    bool? isWon;
    bool goalsAreStale;
    Unit? goal;

    public StepRules(Field field) : base(field)
    {
        var heroCamp = new Arrival(default).Camp;
        allies = [.. field.Spawns.All.Where(spawn => spawn.Row.CAMP == heroCamp)];
        foes = [.. field.Spawns.All.Where(spawn => spawn.Row.CAMP != heroCamp && spawn.Row.STEP > 0)];
        waves = new(foes.Select(spawn => (spawn.Row.STEP, spawn.Row.WAVE)).Distinct().Order());
        companions = new(field);
        route = new(field.Stage.Own.ROUTE.Select(spot => field.Stage.SpotOf(spot).Position));
        foreach (var spawn in field.Spawns.All.Except(foes))
            field.Spawns.Call(spawn);
        CloseGates(step);
    }

    bool HasStarted => startedAt >= 0;

    bool OffersRevival => Field.Stage.Row.ON_DEAD?.StartsWith("REBIRTH") == true
        || Field.Stage.Row.ON_DEAD_OPT?.StartsWith("REBIRTH") == true;

    // Whether all heroes who are still here are dead, and the stage has no revival.
    bool IsWipedOut => !OffersRevival && Field.Heroes.Count > 0 && !Field.Heroes.Any(hero => hero.IsAlive);

    long TimeLeft => Field.Stage.Own.TIME > 0 ? startedAt + Field.Stage.Own.TIME - Field.Now : long.MaxValue;

    public override void Start()
    {
        if (HasStarted)
            return;
        startedAt = Field.Now;
        NextWave();
        foreach (var hero in Field.Heroes.Where(hero => !hero.IsLoading))
            Greet(hero);
    }

    protected internal override Spot SeatFor(Arrival arrival) => SeatInRow(arrival);

    protected internal override void OnLoaded(HeroUnit hero)
    {
        if (HasStarted)
            Greet(hero);
        else if (!IsMatch)
            Start();
    }

    protected internal override void Step()
    {
        if (doorsOfStep != step)
        {
            doorsOfStep = step;
            ShowDoors(step);
        }
        if (!HasStarted && HasWaitedEnough)
            Start();
        if (Field.Now >= slowUntil)
            SetGameSpeed(1, long.MaxValue);
        if (!HasStarted || isWon != null)
            return;
        if (Field.IsResting)
        {
            startedAt += Field.StepTime;
            return;
        }
        if (goalsAreStale && !wave.Exists(spawn => spawn.IsPending))
            TellGoals();
        if (allies.Count > 0)
            Escort();
        else if (wave.Find(spawn => spawn.Kind.Brain.FLEES != 0)?.Unit is { IsAlive: true, IsMarching: false } runaway)
            RunOn(runaway);
        if (Field.Stage.Own.ALLIES.Length > 0)
            StepCompanions();
        if (TimeLeft <= 0 || IsWipedOut)
            End(isWon: false);
        else if (!wave.Exists(IsLeft))
            NextWave();
    }

    static bool IsLeft(Spawns.Spawn spawn) => spawn.IsPending && spawn.Unit == null || spawn.Unit is { IsAlive: true };

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        if (unit is MonsterUnit { Kind.IsBoss: true })
            SetGameSpeed(SlowMotion, Field.Now + SlowMotionTime);
        goalsAreStale |= unit == goal && wave.Exists(IsLeft);
        var isEscorted = Field.Stage.Own.ROUTE.Length > 0 && allies.Exists(spawn => spawn.Unit == unit);
        if (isEscorted)
            End(isWon: false);
    }

    /// <summary>Sends a hero to the nearest living foe of the wave.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero)
        => wave.Select(spawn => spawn.Unit).Where(unit => unit is { IsAlive: true }).MinBy(unit => hero.GapTo(unit!))?.Position;

    protected internal override Unit? Escorted
        => Field.Stage.Own.ROUTE.Length > 0 && allies.Count > 0 && allies[0].Unit is { IsAlive: true } ally ? ally : null;

    void NextWave()
    {
        if (!waves.TryDequeue(out var next))
        {
            if (allies.Count == 0 || route.Count == 0 && !allies.Exists(spawn => spawn.Unit is { IsMarching: true }))
                End(isWon: true);
            return;
        }
        wave.Clear();
        wave.AddRange(foes.Where(spawn => (spawn.Row.STEP, spawn.Row.WAVE) == next));
        foreach (var spawn in wave)
            Field.Spawns.Call(spawn, spawn.Row.SPAWN_DELAY * 1000L);
        goalsAreStale = true;
        if (next.Step == step)
            return;
        step = next.Step;
        CloseGates(step);
        Field.TellAll(new vq.VMsgSetStepCount { WaveCount = (byte)step });
    }

    // Lets the story's heroes help the player against a boss. They join when the player no longer watches the scene
    // that opens the fight.
    void StepCompanions()
    {
        if (Field.Heroes[0] is { IsWatching: false } player
            && wave.Exists(spawn => spawn.Unit is { Kind.IsBoss: true, IsAlive: true }))
            companions.Join(player);
        companions.Step();
    }

    // Sends the escorted ally to the next spot of its route when it has reached the last one, and a hero is near or no
    // foe is left.
    void Escort()
    {
        if (route.Count > 0 && allies[0].Unit is { IsAlive: true, IsMarching: false } ally
            && (waves.Count == 0 && !wave.Exists(IsLeft)
                || Field.Heroes.Any(hero => !hero.IsWatching && hero.GapTo(ally) < EscortReach)))
            ally.March([route.Dequeue()]);
    }

    // Sends a fleeing foe, after a rest, to the next spot of its route. At the end of the route it has got away.
    void RunOn(MonsterUnit runaway)
    {
        if (runsOnAt == 0)
            runsOnAt = Field.Now + Breather;
        if (Field.Now < runsOnAt)
            return;
        runsOnAt = 0;
        if (route.TryDequeue(out var next))
            runaway.March([next]);
        else
            End(isWon: false);
    }

    void Greet(HeroUnit hero)
    {
        Greet(hero, step, TimeLeft);
        goalsAreStale = true;
    }

    // Tells the clients one goal for each step so far: the strongest monster of its latest wave, a living one if any is
    // left. Monsters of quests are no goals: a client takes a goal whose unit it doesn't see as reached, and ends its
    // hunt.
    void TellGoals()
    {
        goalsAreStale = false;
        var strongest = foes.Where(spawn => spawn.Row.STEP <= step && spawn is { Unit: not null, Row.SPAWN_TYPE: not "QUEST" })
            .GroupBy(spawn => (byte)spawn.Row.STEP)
            .ToDictionary(spawns => spawns.Key,
                spawns => spawns.MaxBy(spawn => (spawn.Row.WAVE, spawn.Unit!.IsAlive, spawn.Unit.HpMax))!);
        goal = strongest.GetValueOrDefault((byte)step)?.Unit;
        var list = strongest.ToDictionary(entry => entry.Key, entry => new[]
        {
            new vq.GoalInfo
            {
                Step = entry.Key, ObjId = entry.Value.Unit!.Id, RefId = entry.Value.Row.MOB_IDX, Done = entry.Key < step,
            },
        });
        if (list.Count > 0)
            Field.TellAll(new vq.VMsgStageGoals { GoalList = list });
    }

    void SetGameSpeed(float speed, long until)
    {
        slowUntil = until;
        Field.TellAll(new vq.VMsgTimeScaleCheat { TimeScale = speed });
    }

    void End(bool isWon)
    {
        if (this.isWon != null)
            return;
        this.isWon = isWon;
        Decide();
        if (isWon)
            Celebrate(new Arrival(default).Camp);
    }

    protected override StageResult ResultFor(HeroUnit hero)
        => new(isWon == true, SecondsSince(startedAt), hero.DamageDealt, hero.DamageTaken, hero.Kills, hero.Deaths);

    protected override int NextStage => isWon == true ? Field.Stage.Own.NEXT : 0;
}
