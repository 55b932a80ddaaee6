using System.Numerics;

namespace Larkfield;

/// <summary>Scrolls the two texture layers of a material over the object's mesh between start and end time, with a
/// fade-in and a fade-out.</summary>
public class UvMaskAni : Component
{
    public Material? m_Material;
    public Vector4 m_Color = new(1, 1, 1, 0);
    public float m_fStartTime, m_fEndTime;
    public float m_fImage01_XSpeed, m_fImage01_YSpeed, m_fImage02_XSpeed, m_fImage02_YSpeed;

    /// <summary>The effect begins to fade out `m_fFadeOutTime` seconds before its end. `m_fFadeInTime` is
    /// unused.</summary>
    public float m_fFadeInTime, m_fFadeOutTime;

    /// <summary>How much the opacity changes per second during the fade-in and the fade-out.</summary>
    public float m_fFadeInSpeed = 1, m_fFadeOutSpeed = 1;
    [State] public float m_fAlpha;

    /// <summary>The opacity is multiplied by this. 1 again each time the effect is shown.</summary>
    [State] public float strength = 1;

    Material? own;
    float m_fCurrentTime;
    bool m_bFadeInEnd;

    public void TimeCalcul() => m_fCurrentTime += Clock.GameDelta;

    public void Initialize()
    {
        m_bFadeInEnd = false;
        m_fAlpha = m_fCurrentTime = 0;
        SetSpeeds(default);
    }

    protected override void OnEnabled()
    {
        strength = 1;
        Initialize();
    }

    protected override void OnStarted()
    {
        if (!m_Material.Alive())
        {
            Log.Error("Empty_Effect_Material");
            return;
        }
        Object.GetOrAddComponent<MeshRenderer>().Material = own = new(m_Material);
        own.SetColor(MotiveConst._TintColor, m_Color);
        if (m_fEndTime <= 0)
            m_fEndTime += 0.01f;
        if (m_fEndTime <= m_fStartTime)
            m_fEndTime = m_fStartTime + 0.1f;
        Initialize();
    }

    protected override void OnUpdate()
    {
        TimeCalcul();
        if (m_fCurrentTime > m_fStartTime && m_fCurrentTime < m_fEndTime)
        {
            SetSpeeds(new(m_fImage01_XSpeed, m_fImage01_YSpeed, m_fImage02_XSpeed, m_fImage02_YSpeed));
            Fade();
        }
        own.OrNull()?.SetFloat(MotiveConst._Alpha, m_fAlpha * strength);
    }

    void Fade()
    {
        if (!m_bFadeInEnd)
        {
            m_fAlpha = Math.Min(1, m_fAlpha + m_fFadeInSpeed * Clock.GameDelta);
            m_bFadeInEnd = m_fAlpha >= 1;
        }
        else if (m_fCurrentTime >= m_fEndTime - m_fFadeOutTime)
            m_fAlpha = Math.Max(0, m_fAlpha - m_fFadeOutSpeed * Clock.GameDelta);
    }

    void SetSpeeds(Vector4 speeds)
    {
        if (!own.Alive())
            return;
        own.SetFloat(MotiveConst._Image01_X_Speed, speeds.X);
        own.SetFloat(MotiveConst._Image01_Y_Speed, speeds.Y);
        own.SetFloat(MotiveConst._Image02_X_Speed, speeds.Z);
        own.SetFloat(MotiveConst._Image02_Y_Speed, speeds.W);
    }
}
