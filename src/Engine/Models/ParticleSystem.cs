using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Sparks, smoke, leaves: many small quads that are thrown out and fade. Starts over each time it is shown.</summary>
public sealed class ParticleSystem : MeshRenderer
{
    struct Particle
    {
        public Vector3 Place, Speed;
        public float Age, Life, Size;
    }

    /// <summary>How long it throws out new ones, in seconds; for ever when it loops.</summary>
    public float duration = 1;
    public bool loop = true;

    /// <summary>Thrown out each second, and at once when it begins.</summary>
    public float rate = 10;
    public int burst;

    /// <summary>The least and the most of each: seconds, metres a second, metres.</summary>
    public Vector2 life = new(0.6f, 1), speed = new(0.5f, 1), size = new(0.06f, 0.1f);

    /// <summary>They leave upwards, up to so many degrees aside, from a ball of this radius.</summary>
    public float spread = 25, radius = 0.05f;

    /// <summary>Metres a second more each second: smoke rises, sparks fall.</summary>
    public Vector3 pull;
    public Vector4 colorAtStart = Vector4.One, colorAtEnd = new(1, 1, 1, 0);
    public float sizeAtEnd = 1;

    /// <summary>The share of its life in which each appears, rather than being there at once.</summary>
    public float fadeIn;

    /// <summary>They drift about at up to so many metres a second: fireflies, leaves, dust in the light.</summary>
    public float sway;

    /// <summary>Seconds before it begins.</summary>
    public float after;

    /// <summary>Seconds that have passed when it is first seen: the air is full of them already.</summary>
    public float ahead;

    /// <summary>Stay behind when the object moves on.</summary>
    public bool staysInWorld = true;

    /// <summary>More than 0 draws each as a streak along its way, as long as it gets in so many seconds.</summary>
    public float stretch;

    /// <summary>Makes streaks longer or shorter without a change of their speed.</summary>
    [State] public float lengthScale = 1;

    static readonly Material dots = new(Shader.Find("Particle")!), streaks = new(Shader.Find("Ribbon")!);

    readonly Random random = new();
    Particle[] particles = [];
    int count;
    float time, due, waited;
    bool hasBegun;

    private protected override Material? UsualMaterial => stretch > 0 ? streaks : dots;
    internal override bool StandsInWorld => staysInWorld;

    public int Count => count;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        MakeMesh();
        Mesh!.Clear();
        (count, time, due, waited, hasBegun) = (0, 0, 0, 0, false);
    }

    // Not when it is shown, but after that frame's updates: whoever takes it from a pool shows it first and places it then.
    void Begin()
    {
        hasBegun = true;
        Reserve(burst + (int)MathF.Ceiling(rate * (loop ? life.Y : Math.Min(life.Y, duration))) + 1);
        Emit(burst);
        for (var passed = 0f; passed < ahead; passed += 0.1f)
            Advance(0.1f);
    }

    void Reserve(int most)
    {
        if (most > particles.Length)
            Array.Resize(ref particles, Math.Max(most, particles.Length * 2));
    }

    protected override void OnLateUpdate()
    {
        if (waited < after)
            waited += Clock.GameDelta;
        else
            Advance(Clock.GameDelta);
    }

    /// <summary>Lets time pass, however long: what smoke has been rising for a while looks like.</summary>
    public void Advance(float seconds)
    {
        if (!hasBegun)
            Begin();
        due += rate * (loop ? seconds : Math.Clamp(duration - time, 0, seconds));
        time += seconds;
        for (var i = 0; i < count; i++)
        {
            ref var p = ref particles[i];
            p.Age += seconds;
            if (p.Age >= p.Life)
            {
                p = particles[--count];
                i--;
                continue;
            }
            p.Speed += pull * seconds;
            p.Place += p.Speed * seconds;
            if (sway > 0)
                p.Place += Drift(p) * (sway * seconds);
        }
        Emit((int)due);   // after the old ones have made room
        due %= 1;
        Write();
    }

    // Each has a way of its own: by its length of life.
    static Vector3 Drift(in Particle p)
    {
        var own = p.Life * 37;
        return new(MathF.Sin(p.Age * 1.3f + own), MathF.Sin(p.Age * 0.9f + own * 1.7f) * 0.5f,
            MathF.Sin(p.Age * 1.1f + own * 2.3f));
    }

    public void Emit(int more)
    {
        Reserve(count + more);
        for (; more > 0; more--)
        {
            var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.PI * 2);
            var (aside, up) = MathF.SinCos(MathF.Sqrt(random.NextSingle()) * spread * MathF.PI / 180);
            var way = new Vector3(aside * cos, up, aside * sin);
            var place = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f,
                random.NextSingle() - 0.5f) * (2 * radius);
            if (staysInWorld)
                (place, way) = (Transform.ToWorld(place), Transform.DirectionToWorld(way));
            particles[count++] = new()
            {
                Place = place, Speed = way * Between(speed), Life = Between(life), Size = Between(size)
            };
        }
    }

    float Between(Vector2 range) => float.Lerp(range.X, range.Y, random.NextSingle());

    void Write()
    {
        MakeMesh();
        var quads = new QuadWriter(Mesh!, particles.Length);
        Span<Vector2> offsets = stackalloc Vector2[4];
        Span<Vector3> places = stackalloc Vector3[4];
        for (var i = 0; i < count; i++)
        {
            ref readonly var p = ref particles[i];
            var part = p.Age / p.Life;
            var half = p.Size * float.Lerp(1, sizeAtEnd, part) / 2;
            var color = Vector4.Lerp(colorAtStart, colorAtEnd, part);
            if (part < fadeIn)
                color.W *= part / fadeIn;
            if (stretch > 0)
            {
                var tail = p.Place - p.Speed * (stretch * lengthScale);
                (places[0], places[1], places[2], places[3]) = (tail, p.Place, p.Place, tail);
                (offsets[0], offsets[1], offsets[2], offsets[3]) = (new(-half, 0), new(-half, 0), new(half, 0), new(half, 0));
                quads.Add(places, offsets, [color], p.Speed == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(p.Speed));
                continue;
            }
            (offsets[0], offsets[1], offsets[2], offsets[3]) =
                (new(-half, -half), new(-half, half), new(half, half), new(half, -half));
            quads.Add([p.Place], offsets, [color]);
        }
        quads.Finish();
    }
}
