namespace Larkfield;

/// <summary>Stands on a unit's model and keeps a plate of the interface over that point. Text in the field itself would
/// blur when that is drawn at a lower resolution.</summary>
public class XUIScreenPlate : XUIHeroElement
{
    /// <summary>The template of the plate: an OverWorld with elements that are bound to the unit.</summary>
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
