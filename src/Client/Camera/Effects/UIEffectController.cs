namespace Larkfield;

/// <summary>Shows one of several effects at its pivot when a layout or clip calls `MakeEffect`.</summary>
public class UIEffectController : Component
{
    public SceneObject?[] m_Effect = [];

    /// <summary>Whether each effect in `m_Effect` loops.</summary>
    public bool[] m_bLoop = [];
    public Transform?[] m_Pivot = [];

    SceneObject? m_currentEffect;

    // The index of the effect that was created last. It isn't created again until after another one.
    int? made;

    public void MakeEffect(int inum)
    {
        if (made == inum)
            return;
        made = null;
        var loops = m_bLoop.ElementAtOrDefault(inum);
        if (loops)
            Destroy();
        if (m_Effect.ElementAtOrDefault(inum).OrNull() is not { } template)
            return;
        var copy = template.InstantiateAt((m_Pivot.ElementAtOrDefault(inum).OrNull() ?? Transform).Position);
        if (loops)
            m_currentEffect = copy;
        made = inum;
    }

    /// <summary>Removes the current looping effect.</summary>
    public void Destroy() => m_currentEffect.Destroy();

    protected override void OnDisabled()
    {
        Destroy();
        made = null;
    }
}
