using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A ribbon behind a moving object, such as an arrow. For a blade, the ribbon reaches from this object to
/// `edge`, the blade's other end.</summary>
public sealed class Trail : EffectRenderer
{
    struct Point
    {
        public Vector3 Position, EdgePosition;
        public double Time;
    }

    const int Most = 64;

    /// <summary>Seconds until a section of the trail has faded.</summary>
    public float life = 0.25f;

    /// <summary>The width of the trail at its beginning, in metres.</summary>
    public float width = 0.1f;

    /// <summary>If set, the trail is as wide as the distance between this object and `edge`, for example a sword's
    /// blade.</summary>
    public Transform? edge;
    public Vector4 color = new(1, 0.9f, 0.7f, 0.8f);

    /// <summary>Whether the trail grows. While false, the existing trail only fades.</summary>
    public bool grows = true;

    static readonly Material ribbon = new(Shader.Find("Ribbon")!);

    readonly Point[] points = new Point[Most];
    int count;

    private protected override Material? DefaultMaterial => ribbon;
    internal override bool StandsInWorld => true;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        MakeMesh();
        Mesh!.Clear();
        count = 0;
    }

    protected override void OnLateUpdate()
    {
        var gone = 0;
        while (gone < count && Clock.GameTime - points[gone].Time > life)
            gone++;
        if (gone > 0)
            Array.Copy(points, gone, points, 0, count -= gone);
        var here = Transform.Position;
        if (grows && (count == 0 || Vector3.DistanceSquared(points[count - 1].Position, here) > 1e-4f))
        {
            if (count == Most)
                Array.Copy(points, 1, points, 0, --count);
            points[count++] = new()
            {
                Position = here, EdgePosition = edge.Alive() ? edge.Position : here, Time = Clock.GameTime,
            };
        }
        Write();
    }

    void Write()
    {
        var quads = new QuadWriter(Mesh!, Most);
        Span<Vector3> positions = stackalloc Vector3[4];
        Span<Vector2> offsets = stackalloc Vector2[4];
        Span<Vector4> colors = stackalloc Vector4[4];
        for (var i = 1; i < count; i++)
        {
            ref readonly var a = ref points[i - 1];
            ref readonly var b = ref points[i];
            var (old, young) = (Left(a), Left(b));
            (positions[0], positions[1], positions[2], positions[3]) = (a.Position, b.Position, b.EdgePosition, a.EdgePosition);
            if (!edge.Alive())
                (offsets[0], offsets[1], offsets[2], offsets[3]) = (new(-width * old / 2, 0), new(-width * young / 2,
                    0), new(width * young / 2, 0), new(width * old / 2, 0));
            (colors[0], colors[1], colors[2], colors[3]) = (Faded(old), Faded(young), Faded(young), Faded(old));
            quads.Add(positions, offsets, colors, Vector3.Normalize(b.Position - a.Position));
        }
        quads.Finish();
    }

    float Left(in Point point) => Math.Clamp(1 - (float)(Clock.GameTime - point.Time) / life, 0, 1);
    Vector4 Faded(float left) => color with { W = color.W * left * strength };
}

/// <summary>The glow around a lantern: a soft disc that always faces the camera.</summary>
public sealed class Halo : MeshRenderer
{
    public float size = 1.5f;
    public Vector4 color = new(1, 0.66f, 0.3f, 0.5f);

    static readonly Material shine = new(Shader.Find("Particle")!);

    private protected override Material? DefaultMaterial => shine;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        MakeMesh();
        var half = size / 2;
        var quad = new QuadWriter(Mesh!, 1);
        quad.Add([Vector3.Zero], [new(-half, -half), new(-half, half), new(half, half), new(half, -half)], [color]);
        quad.Finish();
    }

    // Hides a lantern's halo in levels where the lanterns aren't lit.
    protected override void OnStarted()
    {
        if (Atmosphere.Current.lanterns <= 0 && GetComponent<PointLight>().Alive())
            Enabled = false;
    }
}
