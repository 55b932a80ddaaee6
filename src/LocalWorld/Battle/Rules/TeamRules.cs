using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Match between camps, which score by kills. A camp wins with SCORE points, or with the most points when the
/// time is up. If the stage has a ROUTE, waves of minions follow it past the towers to the enemy boss, whose death ends
/// the match, and camps gain levels. A camp loses when all its heroes have left.</summary>
public class TeamRules : RuleSet
{
    /// <summary>The reasons for the end of a match. Clients know these values from `StageResult.Ending`. "KILL" means that
    /// the time was up.</summary>
    public const string ByKills = "KILL", ByScore = "SCORE", ByBoss = "NEXUS", ByLeaving = "PVP_LEAVE";

    // Milliseconds. A camp loses if it has no heroes for `GoneAfter` in a row, or for `MostAbsence` in total. A short
    // disconnection does no harm, but players can't avoid damage by disconnecting repeatedly.
    const int BetweenWaves = 20_000, FirstWaveAfter = 3000, GoneAfter = 6000, MostAbsence = 15_000;

    // The highest level of a camp (team). At this level, its players can raise all of their equipment to the top.
    const int HighestLevel = 17;

    // The maximum number of milliseconds for which a hero is invulnerable while its client loads. Without a limit, a
    // client could stay invulnerable by never reporting that it has loaded.
    const int LongestLoad = 20_000;

    const int LevelExp = 100, MinionExp = 6, HeroExp = 20, TowerExp = 50;

    /// <summary>The score, level and units of one camp.</summary>
    protected sealed class Team(uint camp, List<Spawns.Spawn> units)
    {
        public uint Camp => camp;
        public int Points, Level = 1, Exp;
        public long PresentAt, Absence;

        /// <summary>The camp's boss, or null. Clients can't show the score of a camp without a boss.</summary>
        public Spawns.Spawn? Boss { get; } = units.Find(spawn => spawn.Kind.IsBoss);
        public List<Spawns.Spawn> Towers { get; } = units.FindAll(spawn => IsTower(spawn.Kind));
        public List<Spawns.Spawn> Minions { get; } = units.FindAll(spawn => spawn.Row.WAVE > 0);
        public bool HasTower => Towers.Exists(tower => tower.Unit is not { IsAlive: false });
    }

    readonly List<Team> teams;
    readonly List<Vector3> route;

    // Each player's latest hero in this field, by `UserSeq`. Includes heroes who have left.
    readonly Dictionary<long, HeroUnit> players = [];

    // The ids of the minions that have been sent to march, so that each is sent only once.
    readonly HashSet<uint> sent = [];
    long startedAt = -1, wavesAt;
    int wave;
    Team? winner;
    string ending = "";

    public TeamRules(Field field) : base(field)
    {
        var camps = field.Stage.Own.STARTS.Select(start => uint.TryParse(start.Split(':')[0], out var camp) ? camp : 1);
        teams = [.. camps.Distinct().Order().Select(camp
            => new Team(camp, [.. field.Spawns.All.Where(spawn => spawn.Row.CAMP == camp)]))];
        route = [.. field.Stage.Own.ROUTE.Select(spot => field.Stage.SpotOf(spot).Position)];
        foreach (var spawn in field.Spawns.All.Where(spawn => spawn.Row.WAVE == 0))
            field.Spawns.Call(spawn);
    }

    protected IReadOnlyList<Team> Teams => teams;
    protected bool HasStarted => startedAt >= 0;
    protected bool IsOver => ending != "";

    /// <summary>The number of the match's current phase, which clients display.</summary>
    protected virtual int CurrentStep => 1;

    /// <summary>Whether one side of a battle loses when all its heroes have left.</summary>
    protected virtual bool EndsWhenDeserted => true;

    /// <summary>Whether a camp loses when its boss dies, as in stages where minions attack along a route. If not, the
    /// bosses can't be hurt.</summary>
    protected virtual bool CanBossesFall => route.Count > 0;

    protected internal override bool AllowsPeace => false;

    protected internal override bool DetainsLeavers => HasStarted && !IsOver;

    protected internal override bool PeopleLead => false;

    /// <summary>Protects a hero while his client loads the stage, but only the first time. Otherwise, a client could
    /// reconnect whenever its hero is in danger.</summary>
    protected internal override bool ShieldsLoading(HeroUnit hero)
        => !hero.IsBack && Field.Now < Math.Max(hero.CameAt, startedAt) + LongestLoad;

    /// <summary>How long the match had already lasted in an earlier field, in milliseconds. 0 if it began
    /// here.</summary>
    protected long FoughtBefore { get; set; }

    protected int SecondsFought => SecondsSince(startedAt - FoughtBefore);

    long TimeLeft => Field.Stage.Own.TIME > 0 ? startedAt - FoughtBefore + Field.Stage.Own.TIME - Field.Now : long.MaxValue;

    /// <summary>The time at which the match starts even if players are missing, in milliseconds since the field was
    /// created.</summary>
    protected virtual long BeginsAt => long.MaxValue;

    protected vq.VMsgTimer Countdown => new() { Tag = TimerTag, Until = (BeginsAt - Field.Now) / 1000f };

    protected Team? TeamOf(uint camp) => teams.Find(team => team.Camp == camp);

    public override void Start()
    {
        if (HasStarted)
            return;
        startedAt = Field.Now;
        wavesAt = Field.Now + FirstWaveAfter;
        foreach (var team in teams)
            team.PresentAt = Field.Now;
        foreach (var hero in Field.Heroes.Where(hero => !hero.IsLoading))
            Greet(hero, CurrentStep, TimeLeft);
    }

    /// <summary>Nobody can be hurt before the match has begun or after it has ended. A boss also can't be hurt while
    /// his towers stand.</summary>
    protected internal override bool Protects(Unit unit) => !HasStarted || IsOver
        || unit is MonsterUnit { Kind.IsBoss: true } && (!CanBossesFall || TeamOf(unit.Camp) is { HasTower: true });

    protected internal override bool IsBanner(MonsterUnit unit) => unit.Kind.IsBoss && !CanBossesFall;

    protected internal override Spot SeatFor(Arrival arrival) => SeatInRow(arrival);

    /// <summary>Sends the current score to a hero who arrives late or returns.</summary>
    protected internal override void OnEntered(HeroUnit hero)
    {
        players[hero.Sheet.UserSeq] = hero;
        foreach (var team in teams)
        {
            if (team.Points > 0)
                hero.TellOwner(Field.Wire.Rare(PointsMessage(team, team.Points)));
            if (team.Exp > 0 || team.Level > 1)
                hero.TellOwner(Field.Wire.Rare(LevelMessage(team)));
        }
    }

    protected internal override void OnLoaded(HeroUnit hero)
    {
        if (HasStarted)
            Greet(hero, CurrentStep, TimeLeft);
        else if (!IsMatch)
            Start();
        else if (BeginsAt != long.MaxValue)
            hero.TellOwner(Field.Wire.Rare(Countdown));
    }

    protected internal override void Step()
    {
        if (!HasStarted && HasWaitedEnough)
            Start();
        if (!HasStarted || IsOver)
            return;
        if (route.Count > 0)
            StepWaves();
        if (EndsWhenDeserted)
            EndIfDeserted();
        if (TimeLeft <= 0)
        {
            var (winner, ending) = Judge();
            End(winner, ending);
        }
    }

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        if (!HasStarted || IsOver || TeamOf(unit.Camp) is not { } losers)
            return;
        var scorers = killer != null && killer.Camp != unit.Camp ? TeamOf(killer.Camp) : null;
        if (unit is HeroUnit && scorers != null)
            Score(scorers, 1, isToldByKill: killer is HeroUnit);
        if (scorers != null && route.Count > 0)
            AddExp(scorers, ExpOf(unit));
        if (unit == losers.Boss?.Unit && CanBossesFall)
            End(scorers ?? teams.Find(team => team != losers), ByBoss);
    }

    /// <summary>Returns where a hero should go: to the nearest rival or, in stages with waves, to the foremost unit of
    /// his own camp.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero)
    {
        if (!HasStarted || IsOver || TeamOf(hero.Camp) is not { } own)
            return null;
        if (route.Count == 0)
            return Field.Heroes.Where(hero.CanAttack).MinBy(rival => Flat.Distance(rival.Position, hero.Position))?.Position;
        var goal = RouteFrom(own).Last();
        var front = own.Minions.Concat(own.Towers).Select(spawn => spawn.Unit).Where(unit => unit is { IsAlive: true });
        return front.MinBy(unit => Flat.Distance(unit!.Position, goal))?.Position ?? Field.Stage.StartOf(hero.Camp).Position;
    }

    /// <summary>Gives a team points. With `isToldByKill`, doesn't tell the clients, because they have already counted
    /// the kill.</summary>
    protected void Score(Team team, int points, bool isToldByKill = false)
    {
        team.Points += points;
        if (!isToldByKill)
            Field.TellAll(PointsMessage(team, points));
        if (Field.Stage.Own.SCORE > 0 && team.Points >= Field.Stage.Own.SCORE)
            End(team, ByScore);
    }

    /// <summary>Ends the match. `winner` is null for a draw, and `ending` is the reason, such as `ByKills`.</summary>
    protected void End(Team? winner, string ending)
    {
        if (IsOver)
            return;
        this.winner = winner;
        this.ending = ending;
        Decide();
        if (winner != null)
            Celebrate(winner.Camp);
    }

    static int ExpOf(Unit unit) => unit switch
    {
        HeroUnit => HeroExp,
        MonsterUnit { Kind: var kind } when IsTower(kind) => TowerExp,
        _ => MinionExp,
    };

    /// <summary>Returns the winner when the time is up, and the reason for the end.</summary>
    protected virtual (Team? Winner, string Ending) Judge() => (Leader(), ByKills);

    static bool IsTower(MonsterKind kind) => kind.Row.MOB_TYPE == "NAMED";

    void AddExp(Team team, int exp)
    {
        team.Exp += exp;
        if (team.Level >= HighestLevel)
            team.Exp = Math.Min(team.Exp, LevelExp - 1);
        while (team.Exp >= LevelExp)
        {
            team.Exp -= LevelExp;
            team.Level++;
            foreach (var hero in Field.Heroes.Where(hero => hero.Camp == team.Camp))
                Field.Facts.Add(hero.FactOf(FactKind.TeamGrew) with { Level = team.Level });
        }
        Field.TellAll(LevelMessage(team));
    }

    // Starts the next wave of minions when it is due, and sends new minions along their route.
    void StepWaves()
    {
        if (Field.Now >= wavesAt)
        {
            wavesAt = Field.Now + BetweenWaves;
            var last = teams.SelectMany(team => team.Minions).Select(spawn => spawn.Row.WAVE).DefaultIfEmpty().Max();
            wave = wave % Math.Max(1, last) + 1;
            foreach (var spawn in teams.SelectMany(team => team.Minions).Where(spawn => spawn.Row.WAVE == wave))
                Field.Spawns.Call(spawn);
        }
        foreach (var team in teams)
            foreach (var spawn in team.Minions)
                if (spawn.Unit is { IsAlive: true } minion && sent.Add(minion.Id))
                    minion.March(RouteFrom(team));
    }

    // Returns the spots that the team's minions walk to, in this order. The second team walks the first team's route
    // backwards.
    IEnumerable<Vector3> RouteFrom(Team team) => team == teams[0] ? route : Enumerable.Reverse(route);

    void EndIfDeserted()
    {
        foreach (var hero in Field.Heroes)
            if (!hero.IsDeserted && TeamOf(hero.Camp) is { } team)
                team.PresentAt = Field.Now;
        foreach (var team in teams)
            team.Absence += team.PresentAt < Field.Now ? Field.StepTime : 0;
        var present = teams.FindAll(team => Field.Now - team.PresentAt < GoneAfter && team.Absence < MostAbsence);
        if (present.Count < Math.Min(2, teams.Count))
            End(present.FirstOrDefault(), ByLeaving);
    }

    Team? Leader()
    {
        var most = teams.Max(team => team.Points);
        return teams.Count(team => team.Points == most) == 1 ? teams.Find(team => team.Points == most) : null;
    }

    /// <summary>The losers who left the field early. They get the result too, so that nobody can avoid a defeat by
    /// disconnecting.</summary>
    protected override IEnumerable<HeroUnit> Deserters => !EndsWhenDeserted || winner == null ? []
        : players.Values.Where(hero => !hero.IsInField && hero.Camp != winner.Camp);

    protected bool HasWon(Unit unit) => unit.Camp == winner?.Camp;

    protected override StageResult ResultFor(HeroUnit hero)
    {
        var result = new StageResult(HasWon(hero), SecondsFought, hero.DamageDealt, hero.DamageTaken, hero.Kills, hero.Deaths);
        return result with { IsDraw = winner == null, Ending = ending };
    }

    static vq.VMsgCampPointUp PointsMessage(Team team, int points) => new() { Camp = team.Camp, Value = points };

    static vq.VMsgPvpFieldExpUp LevelMessage(Team team) => new() { Camp = team.Camp, Level = team.Level, Exp = team.Exp };
}
