using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The sun or the moon: shines everywhere along its object's forward axis. Only the one that was enabled last
/// is used.</summary>
public sealed class DirectionalLight : Component
{
    static readonly List<DirectionalLight> all = [];

    internal static DirectionalLight? Current => all.Count > 0 ? all[^1] : null;

    /// <summary>The player's options: false turns off all shadows; a distance replaces that of all lights.</summary>
    public static bool ShadowsAreOn = true;
    public static float? ShadowDistanceOfAll;

    public Vector4 color = new(1, 0.86f, 0.66f, 1);
    public float intensity = 1;

    /// <summary>0 casts no shadows; at 1 none of its light reaches them.</summary>
    public float shadowStrength = 1;

    /// <summary>How far from the camera shadows are seen, in metres.</summary>
    public float shadowDistance = 32;

    /// <summary>The light that remains in a shadow.</summary>
    public Vector4 shadowColor = new(0, 0, 0, 1);

    internal float ShadowReach => ShadowsAreOn && shadowStrength > 0 ? ShadowDistanceOfAll ?? shadowDistance : 0;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}

/// <summary>A light at a point, such as a lantern. Each surface is lit by the few that reach it best.</summary>
public sealed class PointLight : Component
{
    static readonly List<PointLight> all = [];

    internal static IReadOnlyList<PointLight> All => all;

    public Vector4 color = new(1, 0.62f, 0.28f, 1);
    public float intensity = 1;

    /// <summary>Metres within which it lights anything.</summary>
    public float range = 7;

    /// <summary>How much it flickers, as a fraction of its intensity.</summary>
    public float flicker = 0.06f;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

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

/// <summary>The light from sky and ground, the fog and the sky. Only the one that was enabled last is used.</summary>
public sealed class Atmosphere : Component
{
    static readonly List<Atmosphere> all = [];
    static readonly Atmosphere fallback = new();

    /// <summary>The player's option: false turns off fog.</summary>
    public static bool FogIsOn = true;

    public static Atmosphere Current => all.Count > 0 ? all[^1] : fallback;

    /// <summary>Light on what faces up and down.</summary>
    public Vector4 skyLight = new(0.40f, 0.45f, 0.66f, 1), groundLight = new(0.34f, 0.28f, 0.34f, 1);

    /// <summary>The sky from the horizon to the top; what is far away takes the horizon's colour.</summary>
    public Vector4 horizon = new(0.95f, 0.66f, 0.50f, 1), middle = new(0.55f, 0.48f, 0.68f, 1), top = new(0.16f, 0.20f, 0.42f, 1);

    /// <summary>Lights only figures, from above and beside the camera, where the sun and the lanterns don't. So they
    /// stand out against the scenery, and faces are readable with the sun behind them.</summary>
    public Vector4 figureLight = new(0, 0, 0, 1);

    /// <summary>A factor for all point lights: small by day.</summary>
    public float lanterns = 1;

    /// <summary>Metres at which the fog begins and at which it hides everything.</summary>
    public float fogStart = 25, fogEnd = 140;

    /// <summary>Whether the fog stays on without `FogIsOn`, because it hides where the scenery ends.</summary>
    public bool isMist;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}
