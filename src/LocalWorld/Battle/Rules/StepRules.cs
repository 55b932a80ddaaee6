using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Rules for stages with steps, such as dungeons. The waves of a step appear one after the other, then its
/// gate opens and the next step starts. The stage is won after the last step. It is lost when the time is up, an
/// escorted ally dies, a fleeing enemy escapes, or all heroes are dead and can't be revived.</summary>
sealed class StepRules : RuleSet
{
    /// <summary>The reasons why such a stage is lost: all heroes have died, the time is up, the escorted ally has died, or
    /// the fleeing enemy has escaped. The layout of the result shows a text for each.</summary>
    public const string ByDeath = "DEATH", ByTime = "TIME", ByAlly = "ALLY", ByEscape = "ESCAPE";

    // Milliseconds of slow motion when a boss dies.
    const int SlowMotionTime = 600;
    const float SlowMotion = 0.3f;

    // While enemies are left, an escorted ally only walks on if a hero is within this distance in metres.
    const float EscortReach = 12;

    // Milliseconds for which a fleeing enemy rests at each spot of its route.
    const int Breather = 5000;

    // Automatic heroes only rest while more than this time is left, in milliseconds. Most last fights take half of it.
    const int TimeForBoss = 120_000;

    readonly List<Spawns.Spawn> foes, allies, wave = [];
    readonly Queue<(int Step, int Wave)> waves;
    readonly Queue<Vector3> route;
    readonly Allies companions;
    int step, doorsOfStep = -1;
    long startedAt = -1, slowUntil = long.MaxValue, runsOnAt;
    bool? isWon;
    string ending = "";
    bool goalsAreStale, clocksAreAhead;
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

    // Whether all heroes in the field are dead and the stage has no revival.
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
            clocksAreAhead = true;   // the clients' clocks go on meanwhile
            return;
        }
        if (clocksAreAhead)
            TellTime();
        if (goalsAreStale && !wave.Exists(spawn => spawn.IsPending))
            TellGoals();
        if (allies.Count > 0)
            Escort();
        else if (wave.Find(spawn => spawn.Kind.Brain.FLEES != 0)?.Unit is { IsAlive: true, IsMarching: false } runaway)
            RunOn(runaway);
        if (Field.Stage.Own.ALLIES.Length > 0)
            StepCompanions();
        if (IsWipedOut)
            Lose(ByDeath);
        else if (TimeLeft <= 0)
            Lose(ByTime);
        else if (!wave.Exists(IsLeft))
            NextWave();
    }

    // Whether no enemy is left. An escorted ally may still have to arrive.
    bool IsCleared => waves.Count == 0 && !wave.Exists(IsLeft);

    static bool IsLeft(Spawns.Spawn spawn) => spawn.IsPending && spawn.Unit == null || spawn.Unit is { IsAlive: true };

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        if (unit is MonsterUnit { Kind.IsBoss: true })
            SetGameSpeed(SlowMotion, Field.Now + SlowMotionTime);
        goalsAreStale |= unit == goal && wave.Exists(IsLeft) || Escorted != null && IsCleared;
        var isEscorted = Field.Stage.Own.ROUTE.Length > 0 && allies.Exists(spawn => spawn.Unit == unit);
        if (isEscorted)
            Lose(ByAlly);
    }

    /// <summary>A hero in automatic mode goes to the nearest living enemy of the current wave.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero)
        => wave.Select(spawn => spawn.Unit).Where(unit => unit is { IsAlive: true }).MinBy(unit => hero.GapTo(unit!))?.Position;

    protected internal override Unit? Escorted
        => allies.Count > 0 && allies[0].Unit is { IsAlive: true } ally && (route.Count > 0 || ally.IsMarching) ? ally : null;

    protected internal override bool AllowsRest => HasStarted && isWon == null && TimeLeft > TimeForBoss
        && Field.Stage.Own.ROUTE.Length == 0;

    /// <summary>Nobody can be hurt after the stage has ended. Clouds of a dead boss may still lie on the ground, and the
    /// players are reading the result or throwing dice. But an enemy comes back for a player whose quest wants it and who had
    /// no part in its defeat.</summary>
    protected internal override bool Protects(Unit unit) => isWon == false || isWon == true && IsCleared;

    void NextWave()
    {
        if (!waves.TryDequeue(out var next))
        {
            if (Escorted == null)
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

    // Lets heroes of the story help the player against a boss, but not before he has watched the opening cut scene.
    void StepCompanions()
    {
        if (Field.Heroes[0] is { IsWatching: false } player
            && wave.Exists(spawn => spawn.Unit is { Kind.IsBoss: true, IsAlive: true }))
            companions.Join(player);
        companions.Step();
    }

    // Sends the escorted ally to the next point of its route if a hero is near, or if no enemy is left.
    void Escort()
    {
        if (route.Count > 0 && allies[0].Unit is { IsAlive: true, IsMarching: false } ally
            && (IsCleared || Field.Heroes.Any(hero => !hero.IsWatching && hero.GapTo(ally) < EscortReach)))
            ally.March([route.Dequeue()]);
    }

    // Sends a fleeing enemy to the next spot of its route after a rest. At the end of the route it escapes, and the
    // stage is lost.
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
            Lose(ByEscape);
    }

    void Greet(HeroUnit hero)
    {
        Greet(hero, step, TimeLeft);
        goalsAreStale = true;
    }

    void TellTime()
    {
        clocksAreAhead = false;
        if (Field.Stage.Own.TIME > 0)
            Field.TellAll(new vq.VMsgTimer { Tag = TimerTag, Until = TimeLeft / 1000f });
    }

    // Tells the clients which monster is the goal in each section of the stage: the strongest one. Quest monsters don't
    // count, because some clients can't see them.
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
                Step = entry.Key, ObjId = entry.Value.Unit!.Id, RefId = entry.Value.Row.MOB_IDX,
                Done = entry.Key < step || IsCleared,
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

    void Lose(string reason)
    {
        if (isWon == null)
            ending = reason;
        End(isWon: false);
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
        => new(isWon == true, SecondsSince(startedAt), hero.DamageDealt, hero.DamageTaken, hero.Kills, hero.Deaths) { Ending = ending };

    protected override int NextStage => isWon == true ? Field.Stage.Own.NEXT : 0;
}
