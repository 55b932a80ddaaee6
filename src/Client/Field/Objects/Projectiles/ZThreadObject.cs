using System.Numerics;

namespace Larkfield;

/// <summary>A tether between two pivots. The server says which stretch of it shows; a new one shows nothing.</summary>
public class ZThreadObject : ZObject
{
    readonly IPivotPos tr1, tr2;

    // The stretch of the tether that shows: 0 is at the source, 255 at the target.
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
