namespace Larkfield;

/// <summary>Makes a marking that is projected on the ground grow when it appears.</summary>
[UnusedHere]
public class ProjectionSize : Component
{
    /// <summary>The time in seconds in which the marking grows from `startSize` to `toSize`.</summary>
    public float time = 0.15f;
    public float startSize = 1, toSize = 3.72f;

    /// <summary>Whether the marking on the ground moves forwards while it grows, so that its rear edge stays in place.
    /// Otherwise, it grows in all directions.</summary>
    public bool PosAdj = true;
    public float PosiRevi;

    double startTime;

    protected override void OnEnabled() => startTime = Clock.RealTime;

    protected override void OnUpdate()
    {
        var elapsed = (float)(Clock.RealTime - startTime);
        var size = elapsed < time ? float.Lerp(startSize, toSize, elapsed / time) : toSize;
        GetComponent<GroundProjector>().OrNull()?.orthographicSize = size;
        if (PosAdj)
            Transform.LocalPosition = Transform.LocalPosition with { Z = size + PosiRevi };
    }
}

/// <summary>Exposes the alpha of the ground projector on its object, so that clips can animate it.</summary>
[UnusedHere]
public class ProjectorControllerSt : Component
{
    public float m_fAlpha = 1;

    Material? m_Material;

    protected override void OnCreated()
    {
        if (GetComponent<GroundProjector>() is { Material: { } shared } projector)
            projector.Material = m_Material = new(shared);
    }

    protected override void OnUpdate() => m_Material.OrNull()?.SetFloat(MotiveConst._Alpha, m_fAlpha);
}
