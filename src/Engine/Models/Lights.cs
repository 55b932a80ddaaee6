using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The sun or the moon, which shines on everything along the object's forward axis. If several are enabled,
/// the newest is used.</summary>
public sealed class DirectionalLight : Component
{
    static readonly List<DirectionalLight> all = [];

    internal static DirectionalLight? Current => all.Count > 0 ? all[^1] : null;

    /// <summary>The player's options for shadows, which apply to every light.</summary>
    public static bool ShadowsAreOn = true;
    public static float? ShadowDistanceOfAll;

    public Vector4 color = new(1, 0.86f, 0.66f, 1);
    public float intensity = 1;

    /// <summary>How dark the shadows are: 0 means no shadows, 1 means that none of this light reaches them.</summary>
    public float shadowStrength = 1;

    /// <summary>The distance from the camera up to which shadows are drawn, in metres.</summary>
    public float shadowDistance = 32;

    /// <summary>The light that still falls on shadowed places, as a fraction for each colour.</summary>
    public Vector4 shadowColor = new(0, 0, 0, 1);

    internal float ShadowReach => ShadowsAreOn && shadowStrength > 0 ? ShadowDistanceOfAll ?? shadowDistance : 0;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}

/// <summary>A light that shines from one point, such as a lantern. Each surface is lit only by the few lights with the
/// strongest effect on it.</summary>
public sealed class PointLight : Component
{
    static readonly List<PointLight> all = [];

    internal static IReadOnlyList<PointLight> All => all;

    public Vector4 color = new(1, 0.62f, 0.28f, 1);
    public float intensity = 1;

    /// <summary>The distance in metres up to which the light has an effect.</summary>
    public float range = 7;

    /// <summary>How much the light flickers, as a fraction of its intensity.</summary>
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

/// <summary>The ambient light from sky and ground, the fog and the sky's colours. If several are enabled, the newest is
/// used.</summary>
public sealed class Atmosphere : Component
{
    static readonly List<Atmosphere> all = [];
    static readonly Atmosphere fallback = new();

    /// <summary>Player option: false turns off the fog.</summary>
    public static bool FogIsOn = true;

    public static Atmosphere Current => all.Count > 0 ? all[^1] : fallback;

    /// <summary>Ambient light on surfaces that face up, and on those that face down.</summary>
    public Vector4 skyLight = new(0.40f, 0.45f, 0.66f, 1), groundLight = new(0.34f, 0.28f, 0.34f, 1);

    /// <summary>The sky's colours from the horizon to the top. Distant objects fade to the colour of the
    /// horizon.</summary>
    public Vector4 horizon = new(0.95f, 0.66f, 0.50f, 1), middle = new(0.55f, 0.48f, 0.68f, 1), top = new(0.16f, 0.20f, 0.42f, 1);

    /// <summary>An extra light for characters only, from above and beside the camera. It makes them stand out against
    /// the scenery, and keeps faces visible when the sun is behind them.</summary>
    public Vector4 figureLight = new(0, 0, 0, 1);

    /// <summary>A factor for the intensity of all point lights, which is small by day.</summary>
    public float lanterns = 1;

    /// <summary>The distances in metres at which the fog begins, and at which it hides everything.</summary>
    public float fogStart = 25, fogEnd = 140;

    /// <summary>Whether the fog stays on even if the player has turned off `FogIsOn`, because it hides the edge of the
    /// scenery.</summary>
    public bool isMist;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);
}
