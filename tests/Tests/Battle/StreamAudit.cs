using System.Numerics;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Processes the messages to a player like a client, and fails if one of them would put a client into an
/// invalid state.</summary>
public sealed class StreamAudit
{
    readonly Dictionary<uint, GPoint> told = [];
    readonly HashSet<uint> everOpened = [];

    public HashSet<uint> Units { get; } = [];
    public HashSet<uint> Objects { get; } = [];
    public HashSet<uint> Effects { get; } = [];
    public HashSet<uint> Casts { get; } = [];

    /// <summary>Returns a unit's position according to the last movement message.</summary>
    public Vector3 PlaceOf(uint id) => told[id].toVector3;

    public StreamAudit Follow(IEnumerable<object> messages)
    {
        foreach (var message in messages)
            Follow(message);
        return this;
    }

    void Follow(object message)
    {
        switch (message)
        {
            case VMsgUnitInfo unit:
                Assert.True(Units.Add(unit.ObjId));
                told[unit.ObjId] = unit.PosL.Point;
                break;
            case VMsgHerbalInfo herb: Assert.True(Units.Add(herb.ObjId)); break;
            case VMsgObjectDestroyed gone: Assert.True(Units.Remove(gone.ObjectId) || Objects.Remove(gone.ObjectId)); break;
            case VMsgCloseEffect effect: Assert.True(Effects.Remove(effect.EffectId)); break;
            case VMsgCastingStart or VMsgNpcCastingStart: Assert.True(Casts.Add(Number(message, "EffId"))); break;
            case VMsgCastingDone or VMsgCastingCanceled or VMsgNpcCastingDone or VMsgNpcCastingCanceled:
                Assert.True(Casts.Remove(Number(message, "EffId")));
                break;
            case VMsgBullet or VMsgHomingBullet or VMsgBoomerang or VMsgMortar or VMsgPierceBullet or VMsgPierceBullet2
                or VMsgThreadEffect or VMsgObjectInfo:
                Assert.True(everOpened.Add(Number(message, "ObjId")) && Objects.Add(Number(message, "ObjId")));
                break;
            case VMsgSetCameraOption camera: Assert.True(Effects.Add(camera.EffId)); break;
            case VMsgUnitMove move: Move(move.ObjId, move.Pos.Point); break;
            case VMsgUnitMoveStart move: Move(move.ObjId, move.Pos.Point); break;
            case VMsgMyUnitMove move: Move(move.ObjId, move.Pos.Point); break;
            case VMsgUnitLongWalk walk: Move(walk.ObjId, walk.Target); break;
            case VMsgUnitLongWalkEnd walk: Move(walk.ObjId, walk.Target); break;
            case VMsgUnitMoveFirst_Simple_MOVE_TICK step: Step(step.ObjId, step.DX10, step.DY10, 0); break;
            case VMsgUnitMove_Simple_MOVE_TICK step: Step(step.ObjId, step.DX10, step.DY10, 0); break;
            case VMsgUnitMove_By10_MOVE_TICK step: Step(step.ObjId, step.DX10, step.DY10, step.DZ10); break;
            default:
                if (Number(message, "EffectId") is > 0 and var opened)
                    Assert.True(Effects.Add(opened));
                if (Number(message, "ObjId") is > 0 and var named)
                    Assert.True(Units.Contains(named) || Objects.Contains(named), $"{message} names {named}, which is unknown");
                break;
        }
    }

    void Move(uint id, GPoint to)
    {
        Assert.True(Units.Contains(id) || Objects.Contains(id));
        told[id] = to;
    }

    void Step(uint id, byte x, byte y, byte z) => Move(id, told[id] + new GPoint((sbyte)x, (sbyte)y, (sbyte)z) * 10);

    static uint Number(object message, string field) => message.GetType().GetField(field)?.GetValue(message) as uint? ?? 0;
}
