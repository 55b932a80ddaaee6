namespace Larkfield;

/// <summary>Keeps a HUD plate on screen above a point of the unit's model. Text drawn in the 3D field would blur when
/// the field is rendered at a lower resolution.</summary>
public class XUIScreenPlate : XUIHeroElement
{
    /// <summary>The template of the plate: an object with an `OverWorld` component and elements to bind to the
    /// unit.</summary>
    public SceneObject? template;

    ZUnitObject? unit;

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        unit = x;
        if (!IsActiveAndEnabled || !template.Alive())
            return;
        MGOBaseX.CreateHUDRoot(template.Layer);
        var plate = template.Instantiate(ZManagedGameObjectBase.hudRoot);
        plate.GetComponent<OverWorld>().OrNull()?.target = Transform;
        SetBelow(plate, x);
        del += () =>
        {
            if (plate.Alive())
                ClearBelow(plate);
            plate.Destroy();
        };
    }

    protected override void OnEnabled()
    {
        if (unit != null)
            OnSetHero(unit);
    }

    protected override void OnDisabled() => Clear();
}
