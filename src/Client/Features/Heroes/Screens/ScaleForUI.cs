using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Changes the size and position of a model or an effect while the hero screen shows it.</summary>
[UnusedHere]
public class ScaleForUI : Component
{
    public float Scale_for_UI, Pos_X, Pos_Y, Pos_Z;

    /// <summary>The object whose size changes. By default, the component's own.</summary>
    public Transform? root;

    protected override void OnEnabled() => ChangeLocalScale();

    public void ChangeLocalScale() => StartRoutine(Change());

    IEnumerator Change()
    {
        root = root.OrNull() ?? Transform;
        while (!root.Object.Parent.Alive())
            yield return null;   // Models are attached to the screen some frames after their creation.
        if (!GetComponentAbove<ChangeHeroConfigUI>().Alive())
            yield break;
        var isEffect = Object.GetComponent<ParticleSystem>().Alive();
        var target = isEffect ? Transform : Object.Parent!.Transform;
        target.LocalScale = new Vector3(Scale_for_UI) * (isEffect ? target.LocalScale : Vector3.One);
        target.LocalPosition = new(Pos_X, Pos_Y, Pos_Z);
    }
}
