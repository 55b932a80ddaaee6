using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Projectiles. A bullet follows its target and always hits. A mortar shell lands on a fixed point. Piercing projectiles
// and boomerangs hit every unit on their path.
sealed partial class Blows
{
    const int TetherTime = 450;

    // Milliseconds that a homing bullet flies straight ahead before it turns toward its target.
    const int FreeFlightTime = 250;

    // Distance in metres that a target may move before its bullet gets a new destination.
    const float AimTolerance = 0.5f;

    readonly TextId chest = new((ushort)(field.Content.Names.Find(BattleNames.Text, "Pivot_Center") ?? 0));

    static long FlightTime(Blow blow, Vector3 goal) => FlightTime(blow, Flat.Distance(blow.Caster.Position, goal));

    static long FlightTime(Blow blow, float metres)
        => Math.Max(2, (long)MathF.Round(metres * 1e6f / Math.Max(blow.Act.SPEED, 1000) / Field.StepTime)) * Field.StepTime;

    static long FreeTime(ActRow act) => act.FLIGHT == Flight.Homing ? FreeFlightTime : 0;

    static bool Sweeps(ActRow act) => act.FLIGHT is Flight.Pierce or Flight.TimedPierce or Flight.Boomerang;

    void Launch(Blow blow)
    {
        var (act, caster, target) = (blow.Act, blow.Caster, blow.PresentTarget);
        var goal = Sweeps(act) ? blow.Point + Flat.Direction(blow.Heading) * act.Length
            : act.FLIGHT == Flight.Mortar ? blow.Point : (target ?? caster).Position;
        var time = FlightTime(blow, goal);
        blow.Phase = Phase.Flying;
        blow.LaunchedAt = field.Now;
        blow.At = field.Now + FreeTime(act) + (act.FLIGHT == Flight.Boomerang ? time * 2 : time);
        caster.TellPosition();   // sends the current position, from which the client launches the projectile

        var missile = blow.Missile = field.Effects.Begin(caster, blow.At - field.Now, isObject: true);
        var wire = field.Wire;
        // A skill preview has no target, so the projectile flies to a point instead.
        var lacksTarget = field.IsPreview && act.FLIGHT is Flight.Bullet or Flight.Homing;
        var flight = lacksTarget ? Flight.TimedPierce : act.FLIGHT;
        missile.Tell(flight switch
        {
            Flight.Bullet => wire.Bullet(missile.Id, act, caster.Id, blow.TargetId, chest),
            Flight.Homing => wire.Homing(missile.Id, act, caster.Id, blow.TargetId, chest, caster.Position, FreeFlightTime),
            Flight.Boomerang => wire.Boomerang(missile.Id, act, caster.Id, chest),
            Flight.Mortar => wire.Mortar(missile.Id, act, caster.Id, chest, goal, time),
            Flight.Pierce => wire.Pierce(missile.Id, act, caster.Id, chest, goal),
            _ => wire.TimedPierce(missile.Id, act, caster.Id, chest, goal, time),
        });
        if (flight == Flight.Pierce)
            missile.Tell(wire.Move(missile.Id, isFirst: true, goal, blow.Heading, time));
        Steer(blow);
    }

    // Tells the clients where a boomerang, or a projectile that follows its target, flies next.
    void Steer(Blow blow)
    {
        var act = blow.Act;
        var start = blow.LaunchedAt + FreeTime(act);
        if (field.Now < start || field.Now >= blow.At)
            return;
        var isFirst = field.Now == start;
        if (act.FLIGHT == Flight.Boomerang)
        {
            var share = (float)(field.Now + Field.StepTime - start) / (blow.At - start);
            var next = blow.Point + Flat.Direction(blow.Heading) * act.Length * (1 - Math.Abs(1 - 2 * share));
            blow.Missile!.Tell(field.Wire.Move(blow.Missile.Id, isFirst, next, blow.Heading, Field.StepTime));
        }
        else if (act.FLIGHT is Flight.Bullet or Flight.Homing && blow.PresentTarget is { } target
            && (isFirst || Vector3.Distance(blow.AimedAt, target.Position) > AimTolerance))
        {
            blow.AimedAt = target.Position;
            blow.Missile!.Tell(field.Wire.Move(blow.Missile.Id, isFirst, blow.AimedAt, blow.Heading, blow.At - field.Now));
        }
    }

    void Fly(Blow blow)
    {
        Steer(blow);
        if (Sweeps(blow.Act))
            Sweep(blow);
        if (field.Now < blow.At)
            return;
        if (!Sweeps(blow.Act))
        {
            Land(blow);
            return;
        }
        if (blow.Act is { FLIGHT: not Flight.Boomerang, IMPACT.No: not 0 })
            blow.Missile!.Tell(field.Wire.Impact(blow.Missile.Id, blow.Act));
        blow.Phase = Phase.Over;
    }

    void Sweep(Blow blow)
    {
        var act = blow.Act;
        var (flown, oneWay) = (field.Now - blow.LaunchedAt, blow.At - blow.LaunchedAt);
        if (act.FLIGHT == Flight.Boomerang)
            oneWay /= 2;
        var along = act.Length * (flown <= oneWay ? flown : 2 * oneWay - flown) / oneWay;
        var reach = act.Length * Field.StepTime / oneWay;
        foreach (var unit in field.Grid.Find(blow.Point + Flat.Direction(blow.Heading) * along, act.Width / 2 + reach, victims))
            if (IsMeant(blow, unit) && IsInShape(blow, unit) && !blow.Struck.Contains(unit))
            {
                blow.Struck.Add(unit);
                Strike(blow, unit);
            }
        if (act.FLIGHT == Flight.Boomerang && flown == oneWay)
            blow.Struck.Clear();
    }

    void DrawTether(ActRow act, Unit from, Unit to)
    {
        var tether = field.Effects.Begin(to, TetherTime, isObject: true);
        tether.Tell(field.Wire.Tether(tether.Id, act, from.Id, to.Id, chest));
        tether.Tell(field.Wire.TetherReach(tether.Id));
    }
}
