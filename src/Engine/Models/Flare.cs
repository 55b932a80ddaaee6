using System.Numerics;

namespace Larkfield.Engine;

/// <summary>
/// A shape that appears, grows, turns and fades: the arc of a blade, a shock wave, an aura. It animates its own object,
/// relative to the position in the layout, and starts over each time it is shown. In `size`, each pair is a moment of
/// its lifetime, from 0 to 1, and the size at that moment.
/// <code><![CDATA[
///     <Flare shape="Ring" life="0.5" color="1 0.8 0.4 1" size="0:0.2 0.4:1 1:1.1" />
/// ]]></code>
/// </summary>
public sealed class Flare : EffectRenderer
{
    static readonly Material lying = new(Shader.Find("Flare")!), facing = new(Shader.Find("FlareFacing")!);
    static readonly int tintId = ShaderProperty.Id("_TintColor"), rollId = ShaderProperty.Id("_Roll");
    static readonly Curve whole = Curve.Parse("0:1"), fadesOut = Curve.Parse("0:1 0.4:1 1:0");
    static readonly PropertyBlock block = new();

    public Mesh? shape;
    public Vector4 color = Vector4.One;

    /// <summary>The delay before the effect appears, and its duration, in seconds.</summary>
    public float after, life = 0.5f;
    public bool loop;

    /// <summary>How the effect's size, height and opacity change over its lifetime, from 0 to 1. Without `opacity`, it
    /// fades out, unless it loops.</summary>
    public Curve? size, height, opacity;

    /// <summary>During its lifetime, the effect moves by `moves` metres and rotates by `turns` degrees about its y
    /// axis.</summary>
    public Vector3 moves;
    public float turns;

    /// <summary>Whether the effect always faces the camera. `roll` is then its rotation on the screen.</summary>
    public bool facesCamera;
    public float roll;

    float age;
    (Vector3 Position, Quaternion Rotation, Vector3 Scale)? rest;

    private protected override Material? DefaultMaterial => facesCamera ? facing : lying;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        age = -after;
        Mesh = null;
    }

    protected override void OnLateUpdate()
    {
        var share = loop && age > 0 ? age / life % 1 : age / life;
        age += Clock.GameDelta;
        Mesh = share is >= 0 and < 1 ? shape : null;
        if (Mesh.Alive())
            Show(share);
    }

    void Show(float share)
    {
        var (position, rotation, scale) = rest ??= (Transform.LocalPosition, Transform.LocalRotation, Transform.LocalScale);
        scale *= (size ?? whole).Evaluate(share);
        scale.Y *= (height ?? whole).Evaluate(share);
        if (Material.OrNull()?.Shader.Blend == BlendMode.Solid)
            scale.Y *= strength;   // Solid shapes, such as ice, can't be fainter. They are lower, so that they hide less.
        Transform.LocalPosition = position + moves * share;
        Transform.LocalRotation = rotation * Angles.ToRotation(new(0, turns * share, 0));
        Transform.LocalScale = Vector3.Max(scale, new(0.001f));
        var visible = strength * (opacity ?? (loop ? whole : fadesOut)).Evaluate(share);
        block.SetColor(tintId, color with { W = color.W * visible });
        block.SetFloat(rollId, float.DegreesToRadians(roll + turns * share));
        SetProperties(block);
    }
}
