namespace Larkfield;

/// <summary>Makes lightning flash again and again, by brightening the camera's image.</summary>
public class ThunderLightningAni : ImageEffect
{
    static readonly int powerId = ShaderProperty.Id("_ThunLightPow");

    public Material? m_ThunLightningMaterial;

    /// <summary>How one flash changes the picture, by the time in seconds: the curve's value 0 makes it brightest, and
    /// 1 leaves it unchanged.</summary>
    public Curve m_ThunLight = new(new(0, 0), new(1, 1));

    /// <summary>A flash of lightning starts every so many seconds.</summary>
    public float m_LoopTime = 3;
    public bool ThunderLightOn;

    Material? ownMaterial;
    double m_time;

    public float Power => ThunderLightOn ? m_ThunLight.Evaluate((float)(Clock.RealTime - m_time)) : 1;

    public override void Render(RenderTexture source, RenderTexture target)
    {
        ownMaterial.OrNull()?.SetFloat(powerId, Power);
        ImagePass.Copy(source, target, ownMaterial);
    }

    protected override void OnCreated()
        => ownMaterial = m_ThunLightningMaterial.Alive() ? new(m_ThunLightningMaterial) : null;

    protected override void OnStarted() => m_time = Clock.RealTime;

    protected override void OnUpdate()
    {
        var elapsed = Clock.RealTime - m_time;
        if (elapsed > m_LoopTime)
        {
            m_time = Clock.RealTime;
            ThunderLightOn = true;
        }
        else if (elapsed > m_ThunLight.keys.Length)
            ThunderLightOn = false;
    }
}
