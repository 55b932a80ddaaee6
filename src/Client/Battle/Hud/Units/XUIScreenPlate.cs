namespace Larkfield;

/// <summary>Shows a plate, for example with the unit's name, above a point of the unit's model. The plate is part of
/// the HUD, because its text could look blurred as an object in the 3D field.</summary>
public class XUIScreenPlate : XUIHeroElement
{
    /// <summary>The template of the panel above the unit, which shows for example its name. It needs an `OverWorld`
    /// component, which moves the panel with the unit.</summary>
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
