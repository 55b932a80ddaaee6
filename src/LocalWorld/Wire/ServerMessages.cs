using System.Numerics;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>Writes the frequent battle messages without allocating memory. All calls return the same writer, so a
/// message is only valid until the next call. Positions and lengths are in metres, headings in radians.</summary>
public sealed class ServerMessages
{
    // The launch angles relative to the target. The client expects tenths of a radian for mortar shells, but tenths of
    // a degree for homing bullets.
    const short MortarAngle = 11, HomingAngle = 450;

    readonly WireWriter to = new();

    /// <summary>Writes any message by reflection. This is slow and allocates, so use it only for rare
    /// messages.</summary>
    public WireWriter Rare(vq.IServerMessage message)
    {
        to.Clear();
        return to.Message(message);
    }

    public WireWriter Begin(byte code)
    {
        to.Clear();
        return to.Byte(code);
    }

    WireWriter Of(byte code, uint id) => Begin(code).UInt(id);

    // --- Messages about a unit's state and animation

    public WireWriter Gone(uint id) => Of(17, id);
    public WireWriter State(uint id, StateId state) => Of(65, id).Byte(0).Byte(state.No);
    public WireWriter Trigger(uint id, byte trigger) => Of(20, id).Byte(trigger);
    public WireWriter Blend(uint id, byte parameter, float value) => Of(18, id).Byte(parameter).Float(value);
    public WireWriter Switch(uint id, byte parameter, bool isOn) => Of(isOn ? (byte)41 : (byte)42, id).Byte(parameter);
    public WireWriter SetText(uint id, TextId key, TextId text) => Of(70, id).UShort(key.No).UShort(text.No);
    public WireWriter Target(uint id, uint target) => Of(61, id).UInt(target);
    public WireWriter BattleMode(uint id, bool isOn) => Of(74, id).Bool(isOn);
    public WireWriter Ride(uint id, int ride) => Of(97, id).Int(ride);
    public WireWriter Died(string killer) => Begin(73).Text(killer);
    public WireWriter Revived() => Begin(124).Bool(false);

    public WireWriter Herb(uint id, int mobIdx, Vector3 at, float heading, AssetId look)
        => Of(106, id).UInt(0).Int(mobIdx).Point(at).Heading(heading).UShort(look.No);

    /// <summary>Writes a unit's stat in the shortest message that can hold the value.</summary>
    public WireWriter Stat(uint id, int stat, long thousandths) => thousandths switch
    {
        >= 0 and <= 255_000 when thousandths % 1000 == 0 => Of(30, id).UShort((ushort)stat).Byte((byte)(thousandths / 1000)),
        >= 0 and <= uint.MaxValue => Of(31, id).UShort((ushort)stat).UInt((uint)thousandths),
        _ => Of(29, id).UShort((ushort)stat).Long(thousandths),
    };

    public WireWriter TagTime(uint id, int stat, long remain) => Of(96, id).UShort((ushort)stat).Time(remain);

    // --- Movement

    public WireWriter Steerable(uint id, bool isFree) => Of(isFree ? (byte)3 : (byte)2, id);
    public WireWriter HoldReleased() => Begin(136).Int(1);
    public WireWriter WalkDone(byte walkId, bool isCancelled) => Begin(66).Byte(walkId).Bool(isCancelled);
    public WireWriter Pace(uint id, float speed) => Of(98, id).Metres(speed);
    public WireWriter Turn(uint id, float heading) => Of(52, id).Heading(heading);
    public WireWriter Blink(uint id, Vector3 at) => Of(43, id).Point(at);
    public WireWriter Place(uint id, Vector3 at, float heading) => Of(76, id).Point(at).Heading(heading);
    public WireWriter OwnStep(uint id, Vector3 at, float heading) => Of(7, id).Point(at).Heading(heading).UShort(67);

    public WireWriter Move(uint id, bool isFirst, Vector3 at, float heading, long time)
        => Of(isFirst ? (byte)6 : (byte)8, id).Point(at).Heading(heading).UShort(Narrow(time));

    /// <summary>Writes a small movement of a unit. `dx` and `dy` are in units of 10 mm.</summary>
    public WireWriter Step(uint id, bool isFirst, int dx, int dy)
        => Of(isFirst ? (byte)10 : (byte)14, id).Byte((byte)dx).Byte((byte)dy);

    public WireWriter TurningStep(uint id, int dx, int dy, int dz, int turn)
        => Of(11, id).Byte((byte)dx).Byte((byte)dy).Byte((byte)dz).Byte((byte)turn);

    public WireWriter LongWalk(uint id, Vector3 goal, float heading, float speed, int steps)
        => Of(128, id).Point(goal).Heading(heading).UShort(Narrow(speed * 1000)).Byte((byte)steps);

    public WireWriter LongWalkEnd(uint id, Vector3 at) => Of(129, id).Point(at);
    public WireWriter Stroll(uint id, Vector3 goal, float speed) => Of(134, id).Point(goal).UShort(Narrow(speed * 1000));

    public WireWriter Dash(uint id, Vector3 goal, float heading, float speed)
        => Of(130, id).Point(goal).Heading(heading).UShort(Narrow(speed * 1000 / 30));

    public WireWriter Push(uint id, Vector3 goal, float heading, float speed, float braking)
        => Of(131, id).Point(goal).Heading(heading).UShort(Narrow(speed * 1000)).UShort(Narrow(braking * 1000));

    public WireWriter Lift(uint id, float speed) => Of(132, id).Short((short)Math.Min(speed * 1000, short.MaxValue));
    public WireWriter Landed(uint id) => Of(133, id);

    // --- Skills and casts

    public WireWriter SkillUsed(uint id, byte slot) => Of(47, id).Byte(slot);
    public WireWriter Offer(uint id, byte slot, bool isOn) => Of(32, id).Byte(slot).Bool(isOn);
    public WireWriter SkillEnabled(uint id, byte slot, bool isOn) => Of(isOn ? (byte)48 : (byte)49, id).Byte(slot);
    public WireWriter SkillOpen(uint id, byte slot, bool isOpen) => Of(isOpen ? (byte)50 : (byte)51, id).Byte(slot);

    public WireWriter SkillReadyIn(uint id, byte slot, long remain)
        => remain > 0 ? Of(45, id).Byte(slot).Time(remain) : Of(46, id).Byte(slot);

    public WireWriter CastBegins(uint cast, long time, TextId bar, string? text)
        => Of(107, cast).Time(time).UShort(bar.No).Text(text);

    public WireWriter CastEnds(uint cast, bool isDone, string text) => Of(isDone ? (byte)109 : (byte)108, cast).Text(text);

    public WireWriter NpcCastBegins(uint cast, long time, TextId bar, int npc)
        => Of(110, cast).Time(time).UShort(bar.No).Int(npc);

    public WireWriter NpcCastEnds(uint cast, bool isDone, int npc) => Of(isDone ? (byte)112 : (byte)111, cast).Int(npc);

    public WireWriter Hit(uint id, uint caster, AssetId text, long damage)
        => Of(27, id).UInt(caster).UShort(text.No).Long(damage);

    public WireWriter Miss(uint id, AssetId text) => Of(28, id).UShort(text.No);

    public WireWriter Number(uint id, LookRow look, long value)
        => Of(71, id).UShort(look.ASSET.No).UShort(look.TEXT.No).Long(value).Float(0);

    // --- Messages that start and end effects, such as sounds and camera movements

    public WireWriter Close(uint effect) => Of(24, effect);
    public WireWriter Sound(uint id, TextId sound) => Of(116, id).UShort(sound.No);
    public WireWriter Banner(uint effect, uint id, int skill) => Of(88, effect).UInt(id).UInt(id).Int(skill);

    public WireWriter Camera(uint effect, uint id, AssetId camera, long time)
        => Of(60, effect).UInt(id).Leb(1).Float(time / 1000f).UShort(camera.No);

    public WireWriter Effect(uint effect, uint caster, uint id, LookRow look, float heading, byte showOption)
        => Of(22, effect).UInt(caster).UInt(id).UShort(look.AT.No).NoRotation().UShort(look.ASSET.No).Heading(heading)
            .Byte(showOption).Bool(look.KIND != LookKind.Child);

    public WireWriter TemplateEffect(uint effect, uint caster, uint id, int template, float heading)
        => Of(23, effect).UInt(caster).UInt(id).UShort((ushort)template).Heading(heading);

    public WireWriter GroundEffect(uint effect, uint caster, Vector3 at, AssetId asset)
        => Of(80, caster).UInt(effect).Point(at).NoRotation().UShort(asset.No);

    /// <summary>Writes the message that starts an effect made of one to four prefabs.</summary>
    public WireWriter Presets(uint effect, uint caster, uint id, AssetId[] presets)
    {
        Of((byte)(34 + presets.Length), effect).UInt(caster).UInt(id);
        foreach (var preset in presets)
            to.UShort(preset.No);
        return to;
    }

    /// <summary>Marks the area of a coming attack on the ground. A box lies around `centre`, with its length along the
    /// heading. For an arc, the message contains half of its angle.</summary>
    public WireWriter Warning(uint effect, uint caster, ActRow act, Vector3 centre, float heading, long time, AssetId preset)
        => Of(67, effect).UInt(0).UInt(caster).Byte((byte)(act.SHAPE - Shape.Circle)).Point(centre).Heading(heading)
            .Metres(act.Length).Short((short)(act.SHAPE == Shape.Arc ? act.Degrees * 10 / 2 : 0))
            .Metres(act.Width).Metres(act.Length).Time(time).UShort(preset.No);

    // --- Projectiles. They start from the pivot `at`, and aim at the same pivot of their target.

    public WireWriter Bullet(uint id, ActRow act, uint source, uint target, TextId at)
        => Of(25, id).UShort(act.MISSILE.No).UInt(source).UInt(target).UShort(at.No).UShort(at.No).Int(act.SPEED);

    public WireWriter Homing(uint id, ActRow act, uint source, uint target, TextId at, Vector3 start, long freeFlight)
        => Of(91, id).UShort(act.MISSILE.No).UInt(source).UInt(target).UShort(at.No).UShort(at.No)
            .Short(HomingAngle).Short(0).Int(act.SPEED / 2).Time(freeFlight).Point(start);

    public WireWriter Boomerang(uint id, ActRow act, uint source, TextId at)
        => Of(90, id).UShort(act.MISSILE.No).UInt(source).UShort(at.No);

    public WireWriter Mortar(uint id, ActRow act, uint source, TextId at, Vector3 goal, long time)
        => Of(83, id).UShort(act.MISSILE.No).UShort(act.IMPACT.No).UInt(source).UShort(at.No).Point(goal).Time(time)
            .Short(MortarAngle);

    public WireWriter Pierce(uint id, ActRow act, uint source, TextId at, Vector3 goal)
        => Of(79, id).UShort(act.MISSILE.No).UInt(source).UShort(at.No).Point(goal).UInt(0).UShort(0);

    public WireWriter TimedPierce(uint id, ActRow act, uint source, TextId at, Vector3 goal, long time)
        => Of(138, id).UShort(act.MISSILE.No).UInt(source).UShort(at.No).Point(goal).UInt(0).UShort(0).UShort(Narrow(time));

    public WireWriter Impact(uint id, ActRow act) => Of(81, id).UShort(act.IMPACT.No).Time(1000);

    public WireWriter Tether(uint id, ActRow act, uint source, uint target, TextId at)
        => Of(56, id).UShort(act.MISSILE.No).UInt(source).UInt(target).UShort(at.No).UShort(at.No).Byte(255).Byte(0);

    public WireWriter TetherReach(uint id) => Of(57, id).Byte(255).Byte(0);

    /// <summary>Writes a message that places an object in the field, such as a trap. The message for a unit begins with
    /// the same fields.</summary>
    public WireWriter Object(byte code, uint id, AssetId look, Vector3 at, float heading)
        => Of(code, id).UShort(look.No).Point(at).Heading(heading).Byte(0).Leb(0).Leb(0).Leb(0).Int(0).Leb(0)
            .Point(at).Heading(heading).Long(0);

    static ushort Narrow(float value) => (ushort)Math.Clamp(value, 0, ushort.MaxValue);
}

static class BattleWire
{
    public static WireWriter Point(this WireWriter to, Vector3 at)
    {
        var point = new vq.GPoint(at);
        return to.Int(point.X).Int(point.Y).Int(point.Z);
    }

    public static WireWriter Heading(this WireWriter to, float radians) => to.Short(Flat.ToWire(radians));
    public static WireWriter Metres(this WireWriter to, float metres) => to.Int((int)MathF.Round(metres * 1000));
    public static WireWriter Time(this WireWriter to, long time) => to.UInt((uint)Math.Clamp(time, 0, uint.MaxValue));
    public static WireWriter NoRotation(this WireWriter to) => to.Float(0).Float(0).Float(0);
}
