using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Emits many small quads that fade, for example sparks, smoke or leaves. Restarts each time it is
/// enabled.</summary>
public sealed class ParticleSystem : EffectRenderer
{
    struct Particle
    {
        public Vector3 Position, Speed;
        public float Age, Life, Size;
    }

    /// <summary>How many seconds particles are emitted for. Ignored with `loop`.</summary>
    public float duration = 1;
    public bool loop = true;

    /// <summary>The number of particles emitted per second. `burst` is the number emitted at once at the
    /// start.</summary>
    public float rate = 10;
    public int burst;

    /// <summary>Ranges from which each particle gets its lifetime in seconds, speed in metres per second and size in
    /// metres.</summary>
    public Vector2 life = new(0.6f, 1), speed = new(0.5f, 1), size = new(0.06f, 0.1f);

    /// <summary>Particles start upwards, with a deviation of up to `spread` degrees, from within a sphere of `radius`
    /// metres.</summary>
    public float spread = 25, radius = 0.05f;

    /// <summary>The particles' acceleration, for example upwards for smoke and downwards for sparks.</summary>
    public Vector3 pull;
    public Vector4 colorAtStart = Vector4.One, colorAtEnd = new(1, 1, 1, 0);
    public float sizeAtEnd = 1;

    /// <summary>The fraction of its lifetime during which a particle fades in.</summary>
    public float fadeIn;

    /// <summary>The speed in metres per second at which particles drift about, for example fireflies and
    /// leaves.</summary>
    public float sway;

    /// <summary>The delay in seconds before the first particles appear.</summary>
    public float after;

    /// <summary>How many seconds are simulated in advance at the start, so that the air is already full of
    /// particles.</summary>
    public float ahead;

    /// <summary>Whether emitted particles stay where they are when the object moves.</summary>
    public bool staysInWorld = true;

    /// <summary>If above 0, draws each particle as a streak. The streak is as long as the distance that the particle
    /// flies in this many seconds.</summary>
    public float stretch;

    /// <summary>The length of the particles' streaks is multiplied by this.</summary>
    [State] public float lengthScale = 1;

    static readonly Material dots = new(Shader.Find("Particle")!), streaks = new(Shader.Find("Ribbon")!);

    readonly Random random = new();
    Particle[] particles = [];
    int count;
    float time, due, waited;
    bool hasBegun;

    private protected override Material? DefaultMaterial => stretch > 0 ? streaks : dots;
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

    // Emits the first particles. Not done in `OnEnabled`, because code that reuses an object enables it before moving
    // it to its new position.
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

    /// <summary>Moves and ages the particles by this many seconds in a single step.</summary>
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
            p.Position += p.Speed * seconds;
            if (sway > 0)
                p.Position += Drift(p) * (sway * seconds);
        }
        Emit((int)due);   // Emit last, because the removal of old particles makes room for new ones.
        due %= 1;
        Write();
    }

    // Returns the direction in which a particle currently drifts. Each particle has its own.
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
            var direction = new Vector3(aside * cos, up, aside * sin);
            var position = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f,
                random.NextSingle() - 0.5f) * (2 * radius);
            if (staysInWorld)
                (position, direction) = (Transform.ToWorld(position), Transform.DirectionToWorld(direction));
            particles[count++] = new()
            {
                Position = position, Speed = direction * Between(speed), Life = Between(life), Size = Between(size)
            };
        }
    }

    float Between(Vector2 range) => float.Lerp(range.X, range.Y, random.NextSingle());

    void Write()
    {
        MakeMesh();
        var quads = new QuadWriter(Mesh!, particles.Length);
        Span<Vector2> offsets = stackalloc Vector2[4];
        Span<Vector3> positions = stackalloc Vector3[4];
        for (var i = 0; i < count; i++)
        {
            ref readonly var p = ref particles[i];
            var part = p.Age / p.Life;
            var half = p.Size * float.Lerp(1, sizeAtEnd, part) / 2;
            var color = Vector4.Lerp(colorAtStart, colorAtEnd, part);
            if (part < fadeIn)
                color.W *= part / fadeIn;
            color.W *= strength;
            if (stretch > 0)
            {
                var tail = p.Position - p.Speed * (stretch * lengthScale);
                (positions[0], positions[1], positions[2], positions[3]) = (tail, p.Position, p.Position, tail);
                (offsets[0], offsets[1], offsets[2], offsets[3]) = (new(-half, 0), new(-half, 0), new(half, 0), new(half, 0));
                quads.Add(positions, offsets, [color], p.Speed == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(p.Speed));
                continue;
            }
            (offsets[0], offsets[1], offsets[2], offsets[3]) =
                (new(-half, -half), new(-half, half), new(half, half), new(half, -half));
            quads.Add([p.Position], offsets, [color]);
        }
        quads.Finish();
    }
}
