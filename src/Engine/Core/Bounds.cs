using System.Numerics;

namespace Larkfield.Engine;

/// <summary>An axis-aligned box. The default value is a box of size 0 at the origin. To enclose points, start with
/// `Nothing` instead.</summary>
public struct Bounds
{
    public Vector3 Min, Max;

    public Bounds(Vector3 center, Vector3 size) => (Min, Max) = (center - size * 0.5f, center + size * 0.5f);

    /// <summary>An empty box. The first `Enclose` sets it to exactly that point or box.</summary>
    public static Bounds Nothing => new() { Min = new(float.MaxValue), Max = new(float.MinValue) };

    public readonly bool IsNothing => Min.X > Max.X;

    public Vector3 Center
    {
        readonly get => (Min + Max) * 0.5f;
        set => this = new(value, Size);
    }

    public readonly Vector3 Size => Max - Min;

    /// <summary>Returns the distance from the box to a point, or 0 if the point is inside.</summary>
    public readonly float DistanceTo(Vector3 point) => Vector3.Distance(point, Vector3.Clamp(point, Min, Max));

    public void Enclose(Vector3 point)
    {
        Min = Vector3.Min(Min, point);
        Max = Vector3.Max(Max, point);
    }

    public void Enclose(in Bounds other)
    {
        Min = Vector3.Min(Min, other.Min);
        Max = Vector3.Max(Max, other.Max);
    }

    /// <summary>Whether the line segment from `from` to `from + reach * direction` intersects the box.</summary>
    internal static bool IsHit(Vector3 min, Vector3 max, Vector3 from, Vector3 direction, float reach)
    {
        // If `direction` is 0 on an axis, the values are infinite. The comparisons below handle this correctly.
        var (a, b) = ((min - from) / direction, (max - from) / direction);
        var (near, far) = (Vector3.Min(a, b), Vector3.Max(a, b));
        return MathF.Max(MathF.Max(near.X, near.Y), MathF.Max(near.Z, 0)) <= MathF.Min(MathF.Min(far.X, far.Y),
            MathF.Min(far.Z, reach));
    }

    /// <summary>Transforms this box by a matrix and returns the axis-aligned box around the result.</summary>
    public readonly Bounds Transformed(in Matrix4x4 by)
    {
        if (IsNothing)
            return this;
        var result = Nothing;
        for (var i = 0; i < 8; i++)
            result.Enclose(Vector3.Transform(new((i & 1) == 0 ? Min.X : Max.X, (i & 2) == 0 ? Min.Y : Max.Y,
                (i & 4) == 0 ? Min.Z : Max.Z), by));
        return result;
    }

    /// <summary>Returns the box around all active widgets of an object, in the space of `relativeTo`, or `Nothing` if
    /// there are none. Also works while the object itself or its parents are inactive. A clipping panel counts with its
    /// visible area, and a grid with all its cells.</summary>
    public static Bounds OfWidgets(SceneObject content, Transform relativeTo)
    {
        var result = Nothing;
        Anchor.CatchUp(content);
        Add(content, content.Transform.MatrixTo(relativeTo), relativeTo, ref result);
        return result;
    }

    static void Add(SceneObject o, in Matrix4x4 toTarget, Transform relativeTo, ref Bounds result)
    {
        foreach (var component in o.ComponentList)
            if (component is Widget { Enabled: true, width: > 0, height: > 0 } widget)
                result.Enclose(widget.LocalBounds.Transformed(toTarget));
            else if (component is UIGrid { HasEmptyCells: true } grid)
            {
                grid.CalcBound(out var whole, relativeTo);
                result.Enclose(whole);
            }
        foreach (var child in o.ChildList)
        {
            if (!child.ActiveSelf || child.Transform.LocalScale is { X: 0, Y: 0 })
                continue;   // lists hide rows by setting their scale to 0
            Anchor.CatchUp(child);
            var childToTarget = child.Transform.LocalMatrix * toTarget;
            if (child.GetComponent<Panel>() is { clipping: not Clipping.None, isMeasuredWhole: false } view)
                result.Enclose(new Bounds { Min = new(view.ClipMin, 0), Max = new(view.ClipMax, 0) }.Transformed(childToTarget));
            else
                Add(child, childToTarget, relativeTo, ref result);
        }
    }
}

static class RelativeMatrices
{
    /// <summary>Returns the matrix from one object's space to another's. If `to` is an ancestor, the matrix is built
    /// from local matrices only. It is then exact, and it also works inside an object whose scale is 0.</summary>
    public static Matrix4x4 MatrixTo(this Transform from, Transform to)
    {
        var matrix = Matrix4x4.Identity;
        for (var at = from.Object; !ReferenceEquals(at, null); at = at.Parent)
        {
            if (ReferenceEquals(at.Transform, to))
                return matrix;
            matrix *= at.Transform.LocalMatrix;
        }
        return from.LocalToWorld * to.WorldToLocal;
    }
}
