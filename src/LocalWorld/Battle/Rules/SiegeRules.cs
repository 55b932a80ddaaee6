using System.Numerics;
using vq;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Siege of a castle that one camp defends. Each STEP has one or more gates, which are units and block the way
/// until they are destroyed. The attackers win when the last gate falls, the defenders when the time is up.</summary>
sealed class SiegeRules : TeamRules
{
    public const string ByGates = "GATES", ByTime = "TIME";

    const uint Defenders = 1;

    // The minimum time between two warnings to the defenders that the same gates are under attack, in milliseconds.
    const int BetweenAlarms = 12_000;

    // The distance in metres behind a gate at which its defenders gather.
    const float GuardDistance = 6;

    // The distance in metres from a gate within which an attacker without a target attacks the gate.
    const float GateReach = 8;

    readonly List<Spawns.Spawn> gates;
    int step = 1;
    long alarmsAt, beginsAt = long.MaxValue;

    public SiegeRules(Field field) : base(field)
    {
        gates = [.. field.Spawns.All.Where(spawn => spawn.Kind.IsWall)];
        CloseGates(step);
    }

    protected override int CurrentStep => step;

    /// <summary>False, because the attackers must destroy the gates even if nobody defends them.</summary>
    protected override bool EndsWhenDeserted => false;

    protected override (Team? Winner, string Ending) Judge() => (TeamOf(Defenders), ByTime);

    IEnumerable<Spawns.Spawn> StandingGates => gates.Where(gate => gate.Row.STEP == step && gate.Unit is not { IsAlive: false });

    /// <summary>Also protects a gate until those in front of it are destroyed, because arrows could fly over
    /// them.</summary>
    protected internal override bool Protects(Unit unit) => base.Protects(unit)
        || unit is MonsterUnit { Kind.IsWall: true, Spawn.Row.STEP: var its } && its > step;

    /// <summary>Starts the siege after at most `delay` milliseconds, even if players are missing.</summary>
    public void BeginAfter(long delay)
    {
        beginsAt = Math.Min(beginsAt, Field.Now + delay);
        if (!HasStarted)
            Field.TellAll(Countdown);
    }

    /// <summary>Continues a siege that was interrupted when the server stopped. The gates before `step` are already
    /// destroyed, and the siege has lasted for `seconds`.</summary>
    public void GoOnFrom(int step, int seconds)
    {
        if (HasStarted || step <= this.step)
            return;
        this.step = step;
        FoughtBefore = seconds * 1000L;
        CloseGates(step);
    }

    protected override long BeginsAt => beginsAt;

    protected internal override void Step()
    {
        if (!HasStarted)
            foreach (var earlier in gates.Where(gate => gate.Row.STEP < step))
                earlier.Unit?.Lose(long.MaxValue, null);
        if (!HasStarted && Field.Now >= beginsAt)
            Start();
        base.Step();
        if (HasStarted && !IsOver && !StandingGates.Any())
            End(Teams.FirstOrDefault(team => team.Camp != Defenders), ByGates);
        if (HasStarted && !IsOver && Field.Now >= alarmsAt)
            WarnDefenders();
    }

    // Tells the defenders when one of their gates is under attack.
    void WarnDefenders()
    {
        if (StandingGates.FirstOrDefault(gate => gate.Unit is { IsInBattle: true }) is not { Unit: { } gate })
            return;
        alarmsAt = Field.Now + BetweenAlarms;
        var alarm = Field.Wire.Rare(new VMsgBroadcastMessage
        {
            code = RkMessages.MSG_CODE_GUILD_SIEGE_UNDER_ATTACK, values = [gate.Name, LangUtil.Get_ga(gate.Name)],
        });
        foreach (var defender in Field.Heroes.Where(hero => hero.Camp == Defenders))
            defender.TellOwner(alarm);
    }

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        base.OnDeath(unit, killer);
        if (!HasStarted || IsOver)
            return;
        if (unit is HeroUnit && killer is HeroUnit)
            Announce(RkMessages.MSG_CODE_GUILD_SIEGE_KILL_USER, $"{killer.Camp}", killer.Name, LangUtil.Get_ga(killer.Name),
                $"{unit.Camp}", unit.Name, LangUtil.Get_lul(unit.Name));
        if (unit is not MonsterUnit { Kind.IsWall: true })
            return;
        Announce(RkMessages.MSG_CODE_GUILD_SIEGE_DESTROYED, unit.Name, LangUtil.Get_ga(unit.Name));
        if (StandingGates.Any())
            return;
        step++;
        alarmsAt = 0;
        foreach (var hero in Field.Heroes)
            Field.Facts.Add(hero.FactOf(FactKind.GateFell) with { Level = step, Seconds = SecondsFought });
        CloseGates(step);
        Field.TellAll(new VMsgSetStepCount { WaveCount = (byte)step });
    }

    /// <summary>Makes attackers near a gate attack the gate, even if a defender is closer.</summary>
    protected internal override Unit? FirstTargetOf(HeroUnit hero) => hero.Camp == Defenders ? null
        : StandingGates.Select(gate => gate.Unit)
            .FirstOrDefault(gate => gate != null && hero.CanAttack(gate) && hero.GapTo(gate) < GateReach);

    /// <summary>Sends attackers to the current gate. Defenders stand side by side behind the last closed one, because they
    /// can't get to those in front of it.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero)
    {
        if (!HasStarted || IsOver || StandingGates.FirstOrDefault() is not { } gate)
            return null;
        if (hero.Camp != Defenders)
            return gate.Home.Position;
        // The last one of all is the castle's lamp, which doesn't close a way.
        var (place, heading) = (gates.Where(other => other.Row.STEP >= step).SkipLast(1).LastOrDefault() ?? gate).Home;
        var mates = Field.Heroes.TakeWhile(other => other != hero).Count(other => other.Camp == Defenders);
        return place + Flat.Direction(heading) * GuardDistance + InRow(heading, mates);
    }

    void Announce(int code, params string[] values) => Field.TellAll(new VMsgBroadcastMessage { code = code, values = values });
}
