namespace Larkfield;

/// <summary>Fades in the particles of its object. Can then dissolve them, starting with the most transparent
/// pixels.</summary>
public class FadeEffectSt : Component
{
    /// <summary>Duration of the fade-in in seconds.</summary>
    public float m_EndTime;

    /// <summary>Whether the particles dissolve. This begins after `m_fCutOutStartTime` seconds and takes
    /// `m_fCutOutEndTime` seconds.</summary>
    public bool m_bCutOff;
    public float m_fCutOutStartTime, m_fCutOutEndTime;

    Material? m_Material;
    float m_CurrentTime, m_FadeAlpha_Pow, m_CutOff_Pow;

    public void TimeCalcul() => m_CurrentTime += Clock.GameDelta;

    protected override void OnStarted()
    {
        m_Material = GetComponent<ParticleSystem>().OrNull()?.OwnMaterial();
        if (m_EndTime <= 0)
            m_EndTime = 0.001f;
        TimeCalcul();
    }

    protected override void OnEnabled()
    {
        m_CurrentTime = m_FadeAlpha_Pow = m_CutOff_Pow = 0;
        if (!m_Material.Alive())
            return;
        m_Material.SetFloat(MotiveConst._FadeAlphaPow, 0);
        m_Material.SetFloat(MotiveConst._Cutoff, 0);
        m_Material.SetFloat(MotiveConst._Fade, 1);
    }

    protected override void OnUpdate()
    {
        if (!m_Material.Alive())
            return;
        m_FadeAlpha_Pow = m_FadeAlpha_Pow >= 1 ? 1 : m_CurrentTime / m_EndTime;
        m_Material.SetFloat(MotiveConst._FadeAlphaPow, m_FadeAlpha_Pow);
        if (m_bCutOff && m_CutOff_Pow < 1 && m_CurrentTime > m_fCutOutStartTime)
        {
            m_CutOff_Pow = (m_CurrentTime - m_fCutOutStartTime) / m_fCutOutEndTime;
            m_Material.SetFloat(MotiveConst._Cutoff, m_CutOff_Pow);
        }
        TimeCalcul();
    }
}
