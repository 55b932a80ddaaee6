using System.Numerics;

namespace Larkfield;

/// A ring on the ground where the player clicked: it closes in, stays while he is on his way, and fades.
public sealed class ClickMarker : Component
{
    public Walker? walker;
    public GroundProjector? ring;

    /// From and to this radius, in metres.
    public float startSize = 0.75f, toSize = 0.34f;

    static readonly int alphaId = ShaderProperty.Id("_Alpha"), borderId = ShaderProperty.Id("_BorderScale"), progressId = ShaderProperty.Id("_Progress");

    const float Closing = 0.28f, Fading = 0.35f;
    Material? own;
    float shown, left;

    protected override void OnCreated()
    {
        if (!ring.Alive() || !ring.Material.Alive())
            return;
        ring.Material = own = new(ring.Material);
        ring.Enabled = false;
    }

    public void Show(Vector3 place)
    {
        Transform.Position = place;
        (shown, left) = (0, Fading);
        Update(0);
    }

    /// Fades from now on.
    public void Hide() => shown = Math.Max(shown, Closing);

    protected override void OnLateUpdate()
    {
        if (left > 0)
            Update(Clock.GameDelta);
    }

    void Update(float seconds)
    {
        if (!ring.Alive() || !own.Alive())
            return;
        shown += seconds;
        if (shown > Closing && !(walker.Alive() && walker.Goal is { } goal && Vector3.DistanceSquared(goal, Transform.Position) < 0.1f))
            left -= seconds;
        ring.Enabled = left > 0;
        var t = Math.Min(1, shown / Closing);
        ring.orthographicSize = float.Lerp(startSize, toSize, 1 - (1 - t) * (1 - t) * (1 - t)) + 0.02f * MathF.Sin(Math.Max(0, shown - Closing) * 5);
        own.SetFloat(borderId, 1 / ring.orthographicSize);
        own.SetFloat(progressId, 0);
        own.SetFloat(alphaId, Math.Clamp(left / Fading, 0, 1) * t);
    }
}
