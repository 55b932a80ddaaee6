namespace Larkfield;

// The objects that items attach to pivots, and the visibility of the weapons among them.
public sealed partial class UnitMakerInstance
{
    readonly record struct SlotX(bool isWeapon, SceneObject go);

    readonly List<SlotX> slotX = [];
    bool realAlwaysHideWeapon, alwaysHide, alwaysShow, showWeapons;

    // Whether weapons are visible. Some worn items hide them except during a fight.
    bool WeaponsShow
        => !realAlwaysHideWeapon && (unitMaker is not { hideWeapon: true } || (showWeapons || alwaysShow) && !alwaysHide);

    void AddWeapon(SceneObject? template, List<ModelRenderer> level, UnitMaker.SlotInfo si, bool receiveShadow)
    {
        if (!template.Alive() || FindPivot(si.at) is not { } pivot)
            return;
        var copy = template.Instantiate(pivot.Object, active: !si.isWeapon || WeaponsShow);
        copy.Layer = animator!.Object.Layer;
        copy.Transform.LocalScale *= si.scale;
        foreach (var renderer in copy.ActiveParts<ModelRenderer>())
        {
            renderer.Object.Layer = copy.Layer;
            renderer.ReceivesShadows = receiveShadow;
            renderer.CastsShadows &= unitMaker!.modelConfig.shadowCastingMode;
            level.Add(renderer);
        }
        slotX.Add(new(si.isWeapon, copy));
    }

    void RemoveSlots()
    {
        foreach (var slot in slotX)
            slot.go.Destroy();
        slotX.Clear();
    }

    public void ShowWeapons(bool show)
    {
        showWeapons = show;
        foreach (var slot in slotX)
            if (slot.isWeapon && slot.go.Alive())
                slot.go.SetActive(WeaponsShow);
    }

    /// <summary>Called when the unit's animation enters (`f` is true) or leaves the state for standing and walking. In
    /// this state, some worn items hide the weapons.</summary>
    public void OnLocomotion(bool f) => ShowWeapons(!f);

    public void SetRealAlwaysHide(bool flag)
    {
        realAlwaysHideWeapon = flag;
        ShowWeapons(showWeapons);
    }

    public void SetAlwaysHide(bool hide)
    {
        alwaysHide = hide;
        ShowWeapons(showWeapons);
    }

    public void SetAlwaysShow(bool show)
    {
        alwaysShow = show;
        ShowWeapons(showWeapons);
    }
}
