using System.Numerics;

namespace Larkfield;

/// <summary>A line effect between two pivots, such as a chain. The server sends which part is visible; initially
/// nothing is.</summary>
public class ZThreadObject : ZObject
{
    readonly IPivotPos tr1, tr2;

    // Where the visible part of this line effect begins and ends, from 0 at its source to 255 at its target.
    byte r, r2;

    public ZThreadObject(IKBattleScript scene, IZManagedGameObject mgo, IPivotPos tr1, IPivotPos tr2)
        : base(scene, mgo, default, tr1.position)
    {
        this.tr1 = tr1;
        this.tr2 = tr2;
        UpdateFrame();
    }

    public void SetHeadTail(byte r, byte r2) => (this.r, this.r2) = (r, r2);

    public sealed override bool UpdateFrame()
    {
        Vector3 source = tr1.position, target = tr2.position;
        float head = r / 255f, tail = r2 / 255f;
        SetDisplayPosition(Vector3.Lerp(source, target, tail));
        mgo2.LookAt(target);
        mgo2.SetParticleSystemRendererLength((head - tail) * Vector3.Distance(source, target));
        return true;
    }
}
