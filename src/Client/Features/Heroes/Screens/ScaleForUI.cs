using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Gives a model, or an effect, another size and place while it is on the hero screen.</summary>
public class ScaleForUI : Component
{
    public float Scale_for_UI, Pos_X, Pos_Y, Pos_Z;

    /// <summary>The object whose parent must be set before the scale is applied; by default this one.</summary>
    public Transform? root;

    protected override void OnEnabled() => ChangeLocalScale();

    public void ChangeLocalScale() => StartRoutine(Change());

    IEnumerator Change()
    {
        root = root.OrNull() ?? Transform;
        while (!root.Object.Parent.Alive())
            yield return null;   // models get their place in the screen after they were made
        if (!GetComponentAbove<ChangeHeroConfigUI>().Alive())
            yield break;
        var isEffect = Object.GetComponent<ParticleSystem>().Alive();
        var target = isEffect ? Transform : Object.Parent!.Transform;
        target.LocalScale = new Vector3(Scale_for_UI) * (isEffect ? target.LocalScale : Vector3.One);
        target.LocalPosition = new(Pos_X, Pos_Y, Pos_Z);
    }
}
