namespace Larkfield;

/// <summary>Shows a unit's plate in the HUD, above a point of the unit's model. In the 3D field, its text could look
/// blurred.</summary>
public class XUIScreenPlate : XUIHeroElement
{
    /// <summary>The template of the plate, for example with the unit's name. It needs an `OverWorld`
    /// component.</summary>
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
