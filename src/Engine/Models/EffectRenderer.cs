namespace Larkfield.Engine;

/// <summary>The base class of what visual effects are made of.</summary>
public abstract class EffectRenderer : MeshRenderer
{
    /// <summary>The opacity is multiplied by this. 1 again each time the effect is shown.</summary>
    [State] public float strength = 1;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        strength = 1;
    }
}
