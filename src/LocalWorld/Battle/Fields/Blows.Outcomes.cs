namespace Larkfield.LocalWorld.Battle;

// Carries out acts. An act is one part of a skill, such as a hit, a dash or a summon.
sealed partial class Blows
{
    // Carries out acts that need no victim, such as a dash or a summon. Returns whether the act was one of these.
    bool ActOnCaster(Blow blow)
    {
        var (act, caster) = (blow.Act, blow.Caster);
        switch (act.DO)
        {
            case Outcome.Dash:
                caster.Dash(blow.Heading, Metres(blow, blow.PresentTarget), (long)Eval(act.TIME, blow, null, otherwise: 250));
                return true;
            case Outcome.Blink:
                caster.Blink(blow.Heading, Metres(blow, null));
                return true;
            case Outcome.Summon:
                for (var left = (int)Eval(act.AMOUNT, blow, null, otherwise: 1); left > 0; left--)
                    if (field.Spawns.Summon(act.REF, caster, act.Length, (long)Eval(act.TIME, blow, null)) is { } summoned)
                        field.Effects.Show(act.HIT, caster, summoned, summoned.Position, blow.Heading);
                return true;
            case Outcome.Trap:
                SetTrap(blow);
                return true;
            default:
                return act.DO == Outcome.Show && act.HIT == null;
        }
    }

    void Strike(Blow blow, Unit victim)
    {
        var (act, caster) = (blow.Act, blow.Caster);
        if (!victim.IsAlive)
            return;
        switch (act.DO)
        {
            case Outcome.Damage when !victim.Suffer(caster, Eval(act.AMOUNT, blow, victim), act.DEFENCE):
                return;
            case Outcome.Heal:
                victim.Heal((long)Eval(act.AMOUNT, blow, victim));
                break;
            case Outcome.Buff when field.IsPreview && victim != caster:
                break;
            case Outcome.Buff when field.Content.Buffs.TryGetValue(act.REF, out var buff):
                victim.AddBuff(buff, caster, Eval(act.AMOUNT, blow, victim, otherwise: buff.Shown.STAT_VALUE),
                    (long)Eval(act.TIME, blow, victim, otherwise: buff.Shown.DURATION * 1000));
                break;
            case Outcome.Push:
                victim.Push(Flat.Heading(blow.Point, victim.Position, blow.Heading), Metres(blow, victim));
                break;
            case Outcome.Lift:
                victim.Lift((long)Eval(act.TIME, blow, victim, otherwise: 700));
                break;
            case Outcome.Taunt:
                (victim as MonsterUnit)?.Taunt(caster);
                break;
        }
        field.Effects.Show(act.HIT, caster, victim, victim.Position, blow.Heading);
    }

    float Metres(Blow blow, Unit? victim) => Eval(blow.Act.AMOUNT, blow, victim) / 1000;

    void SetTrap(Blow blow)
    {
        const byte plainObject = 26;
        var time = (long)Eval(blow.Act.TIME, blow, null, otherwise: 10_000);
        var trap = field.Effects.Begin(blow.Caster, time, isObject: true);
        trap.Tell(field.Wire.Object(plainObject, trap.Id, blow.Act.MISSILE, blow.Point, blow.Heading));
        blow.Look = trap.Id;
        blow.At = field.Now + time;
        blow.Phase = Phase.Trap;
    }

    // Waits for an enemy to step into the trap, and then hits him with the skill `blow.Act.REF`.
    void WatchTrap(Blow blow)
    {
        FindVictims(blow);
        if (victims.Count > 0 && field.Content.Skills.TryGetValue(blow.Act.REF, out var skill))
            Begin(skill, blow.Values, blow.Caster, victims[0], blow.Heading, canBeBroken: false);
        if (victims.Count > 0 || field.Now >= blow.At)
            Abandon(blow);
    }
}
