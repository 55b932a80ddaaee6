using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Teams that also score by killing the monsters of the stage. After the match a boss comes, which the heroes
/// who stay may fight.</summary>
sealed class RealmRules : TeamRules
{
    // Milliseconds: between two reports of the score, from the match's end until the boss comes, for which the boss
    // stays, and from then until the last report.
    const int BetweenReports = 3000, BossComesAfter = 12_000, BossStays = 90_000, LastReportAfter = 8000;

    readonly Spawns.Spawn? boss;
    long reportsAt, endedAt = -1, closedAt = -1;
    bool isClosed, isReported;

    public RealmRules(Field field) : base(field) => boss = field.Spawns.All.FirstOrDefault(spawn => spawn.IsFieldBoss);

    /// <summary>A camp without heroes doesn't lose: a guild may come late, while the other one already fights the
    /// monsters.</summary>
    protected override bool EndsWhenDeserted => false;

    protected override long BeginsAt => Field.Stage.Row.HOLD_ON_MAX * 1000L;

    bool IsBossTime => endedAt >= 0 && Field.Now >= endedAt + BossComesAfter && !isClosed;

    protected internal override bool Protects(Unit unit)
        => IsBossTime ? unit is MonsterUnit monster && IsBanner(monster) : base.Protects(unit);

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
            Report(isLast: true);   // it closes all popups of those who are still here, also the boss's ranking
        }
        if (!IsOver || isClosed)
            return;
        if (endedAt < 0)
            endedAt = Field.Now;
        if (IsBossTime && boss is { IsPending: false, Unit: null })
            Field.Spawns.WakeFieldBoss(boss.Row.MOB_IDX, until: 0);
        if (Field.Now < endedAt + BossComesAfter + BossStays && boss?.Unit is not { IsAlive: false })
            return;
        (isClosed, closedAt) = (true, Field.Now);
        if (boss?.Unit is { IsAlive: true })
            Field.Spawns.TellFieldBossLeft(boss.Row.MOB_IDX);   // a kill is announced when it has been saved
    }

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        base.OnDeath(unit, killer);
        if (HasStarted && !IsOver && unit is MonsterUnit && killer != null && TeamOf(killer.Camp) is { } scorers)
            Score(scorers, 1);
    }

    /// <summary>Sends a hero to the nearest unit that it can attack: every kill scores.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero) => Field.Units.Where(hero.CanAttack)
        .MinBy(unit => Flat.Distance(unit.Position, hero.Position))?.Position ?? base.GoalOf(hero);

    void Report(bool isLast)
    {
        foreach (var hero in Field.Heroes)
            if (TeamOf(hero.Camp) is { } own)
                Field.Facts.Add(hero.FactOf(FactKind.TeamScored) with
                {
                    Points = (own.Points, Teams.FirstOrDefault(team => team != own)?.Points ?? 0), IsLast = isLast,
                });
    }
}
