namespace Larkfield;

/// <summary>Contains several effects. Layouts and animation clips call `MakeEffect` with an index to show one of them
/// at its pivot.</summary>
[UnusedHere]
public class UIEffectController : Component
{
    public SceneObject?[] m_Effect = [];

    /// <summary>Whether each effect in `m_Effect` loops.</summary>
    public bool[] m_bLoop = [];
    public Transform?[] m_Pivot = [];

    SceneObject? m_currentEffect;

    // The index of the effect that was created last. `MakeEffect` does nothing if it is called with the same index
    // again.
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
