using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The sun or the moon: shines everywhere along its object's forward axis. The one that was shown last counts.</summary>
public sealed class DirectionalLight : Component
{
    static readonly List<DirectionalLight> all = [];

    internal static DirectionalLight? Current => all.Count > 0 ? all[^1] : null;

    /// <summary>For a player's options: switched off, no light throws shadows; with a distance, that holds for all
    /// lights.</summary>
    public static bool ShadowsAreOn = true;
    public static float? ShadowDistanceOfAll;

    public Vector4 color = new(1, 0.86f, 0.66f, 1);
    public float intensity = 1;

    /// <summary>0 casts no shadows, 1 leaves nothing of the light in them.</summary>
    public float shadowStrength = 1;

    /// <summary>How far from the camera shadows are seen, in metres.</summary>
    public float shadowDistance = 32;

    /// <summary>What is left of the light in a shadow.</summary>
    public Vector4 shadowColor = new(0, 0, 0, 1);

    internal float ShadowReach => ShadowsAreOn && shadowStrength > 0 ? ShadowDistanceOfAll ?? shadowDistance : 0;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}

/// <summary>A lantern, a fire, a lit window. Surfaces take the light of the few that reach them best.</summary>
public sealed class PointLight : Component
{
    static readonly List<PointLight> all = [];

    internal static IReadOnlyList<PointLight> All => all;

    /// <summary>Rises when a light comes, goes or is changed by `Refresh`; moved ones are noticed by themselves.</summary>
    internal static int Version { get; private set; }

    public Vector4 color = new(1, 0.62f, 0.28f, 1);
    public float intensity = 1;

    /// <summary>Nothing is left of it at this distance, in metres.</summary>
    public float range = 7;

    /// <summary>How much it wavers, as a share of its intensity.</summary>
    public float flicker = 0.06f;

    protected override void OnEnabled()
    {
        all.Add(this);
        Version++;
    }

    protected override void OnDisabled()
    {
        all.Remove(this);
        Version++;
    }

    internal Vector3 ColorNow
    {
        get
        {
            var time = Clock.GameTime % 1000 + Id * 1.7;
            var waver = Math.Sin(time * 7.3) * 0.5 + Math.Sin(time * 12.1 + 1) * 0.3 + Math.Sin(time * 23.7) * 0.2;
            return color.AsVector3() * (intensity * (1 + flicker * (float)waver));
        }
    }
}

/// <summary>What is between and behind all things: light from the sky and the ground, haze, the sky itself. The one
/// that was shown last counts.</summary>
public sealed class Atmosphere : Component
{
    static readonly List<Atmosphere> all = [];
    static readonly Atmosphere usual = new();

    /// <summary>Switched off, no camera sees any haze.</summary>
    public static bool FogIsOn = true;

    public static Atmosphere Current => all.Count > 0 ? all[^1] : usual;

    /// <summary>Light on what faces up and down.</summary>
    public Vector4 skyLight = new(0.40f, 0.45f, 0.66f, 1), groundLight = new(0.34f, 0.28f, 0.34f, 1);

    /// <summary>The sky from the horizon to the top; what is far away takes the horizon's colour.</summary>
    public Vector4 horizon = new(0.95f, 0.66f, 0.50f, 1), middle = new(0.55f, 0.48f, 0.68f, 1), top = new(0.16f, 0.20f, 0.42f, 1);

    /// <summary>Lights figures alone, from beside and above whoever looks, where the sun and the lanterns don't: as on
    /// a stage, they stand out against the place, and a face with the sun behind it can be read.</summary>
    public Vector4 figureLight = new(0, 0, 0, 1);

    /// <summary>How much lanterns do: little by day.</summary>
    public float lanterns = 1;

    /// <summary>Where the haze begins and where nothing else is seen, in metres.</summary>
    public float fogStart = 25, fogEnd = 140;

    /// <summary>The haze is the weather of this place and hides where its scenery ends, so `FogIsOn` leaves it alone.</summary>
    public bool isMist;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}
