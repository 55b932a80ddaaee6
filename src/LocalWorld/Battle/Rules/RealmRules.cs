using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Team match in which killing monsters also scores. After the match, a boss appears for the winners.</summary>
sealed class RealmRules : TeamRules
{
    // In milliseconds: the time between two reports of the score, how long after the match the boss appears, how long he
    // waits for players who are reading their result, how long he stays, and how long after that the last report is sent.
    const int BetweenReports = 3000, BossComesAfter = 12_000, BossWaits = 300_000, BossStays = 90_000, LastReportAfter = 8000;

    readonly Spawns.Spawn? boss;
    long reportsAt, waited, endedAt = -1, closedAt = -1;
    bool isClosed, isReported;

    public RealmRules(Field field) : base(field) => boss = field.Spawns.All.FirstOrDefault(spawn => spawn.IsFieldBoss);

    /// <summary>The battle must not end when one side is empty, because a guild may arrive late.</summary>
    protected override bool EndsWhenDeserted => false;

    protected override long BeginsAt => Field.Stage.Row.HOLD_ON_MAX * 1000L;

    bool IsBossTime => endedAt >= 0 && Field.Now >= endedAt + BossComesAfter && !isClosed;

    /// <summary>Protects losers who are still there when the boss comes. This also keeps them from hurting
    /// anybody.</summary>
    protected internal override bool Protects(Unit unit)
        => IsBossTime ? unit is MonsterUnit monster ? IsBanner(monster) : !HasWon(unit) : base.Protects(unit);

    protected internal override bool MayFightBoss(HeroUnit hero) => HasWon(hero);

    /// <summary>After the match, nobody is attacked while he reads his result.</summary>
    protected internal override bool LeavesAlone(HeroUnit hero) => IsOver;

    /// <summary>After the match, companions gather around the winners, so that they don't kill the boss without
    /// them.</summary>
    protected internal override bool PeopleLead => IsOver;

    protected internal override bool IsBanner(MonsterUnit unit) => unit.Spawn != boss && base.IsBanner(unit);

    protected internal override void Step()
    {
        base.Step();
        if (HasStarted && !IsOver && Field.Now >= reportsAt)
        {
            reportsAt = Field.Now + BetweenReports;
            Report(isLast: false);
        }
        if (isClosed && !isReported && Field.Now >= closedAt + LastReportAfter)
        {
            isReported = true;
            // This last report makes the clients close the battle's popups.
            Report(isLast: true);
        }
        if (!IsOver || isClosed)
            return;
        if (endedAt < 0)
            endedAt = Field.Now;
        if (Field.IsResting && waited < BossWaits)
        {
            waited += Field.StepTime;
            endedAt += Field.StepTime;
            return;
        }
        if (IsBossTime && boss is { IsPending: false, Unit: null })
        {
            Field.Heroes.Where(hero => hero.Viewer == null && !HasWon(hero)).ToList().ForEach(Field.Leave);
            Field.Spawns.WakeFieldBoss(boss.Row.MOB_IDX, until: 0);
        }
        if (Field.Now < endedAt + BossComesAfter + BossStays && boss?.Unit is not { IsAlive: false })
            return;
        (isClosed, closedAt) = (true, Field.Now);
        if (boss?.Unit is { IsAlive: true })
            // Only announce that the boss has left. A kill is announced elsewhere, after it has been saved.
            Field.Spawns.TellFieldBossLeft(boss.Row.MOB_IDX);
    }

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        base.OnDeath(unit, killer);
        if (HasStarted && !IsOver && unit is MonsterUnit && killer != null && TeamOf(killer.Camp) is { } scorers)
            Score(scorers, 1);
    }

    /// <summary>Sends a hero to the nearest unit that it can attack, because every kill scores.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero) => Field.Units.Where(hero.CanAttack)
        .MinBy(unit => Flat.Distance(unit.Position, hero.Position))?.Position ?? base.GoalOf(hero);

    void Report(bool isLast)
    {
        foreach (var hero in Field.Heroes)
            if (TeamOf(hero.Camp) is { } own)
                Field.Facts.Add(hero.FactOf(FactKind.TeamScored) with
                {
                    Points = (own.Points, Teams.FirstOrDefault(team => team != own)?.Points ?? 0),
                    IsLast = isLast,
                });
    }
}
