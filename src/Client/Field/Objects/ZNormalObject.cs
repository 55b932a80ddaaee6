using System.Numerics;

namespace Larkfield;

/// <summary>A placed object, such as a trap or a capture pole. It moves to new server positions without
/// interpolation.</summary>
public class ZNormalObject(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo serverPosInfo, Vector3 pos)
    : ZObject(scene, mgo, serverPosInfo, pos)
{
    public override bool UpdateFrame() => false;
    public override void SetMove(vq.GPoint pt, float duration) => SetDisplayPosition(pt.ToWorldPosition());
}

/// <summary>A herb. A hero gathers it by targeting it.</summary>
public class ZHerbalObject(
    IKBattleScript scene, uint id, int mob_idx, IZManagedGameObject mgo, vq.PosInfo serverPosInfo, Vector3 pos)
    : ZNormalObject(scene, mgo, serverPosInfo, pos), ITargetableObject
{
    public uint getId { get; set; } = id;
    public int mobIdx { get; set; } = mob_idx;
}
