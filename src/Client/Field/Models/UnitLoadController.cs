namespace Larkfield;

/// <summary>Shows a hero as a child of its object, for screens and cut scenes. Works without a battle scene.</summary>
public sealed class UnitLoadController : Component
{
    /// <summary>Whether to show the player's main hero with its current equipment, in high quality. If there is no main
    /// hero, `UNIT_IDX` and `EQUIP_IDX` are used.</summary>
    public bool CURRENT_UNIT;
    public bool HIDE_WEAPON;

    /// <summary>Readable names for people who edit the layout. Only the `_IDX` fields below select the
    /// models.</summary>
    public string HERO_ID = "", EQUIP_MODEL_ID = "", RIDE_ID = "";
    public string[] EQUIPS = [];

    /// <summary>The index of the hero's model. If it is 0, nothing is shown, whatever the other fields
    /// contain.</summary>
    public int UNIT_IDX;

    /// <summary>Equipment looks different on each hero model. This is the model whose version is shown; 0 means the
    /// hero's own.</summary>
    public int EQUIP_MODEL_IDX;
    public int RIDE_IDX;
    public int[] EQUIP_IDX = [];
    public string unitAnimType = UnitAnimLoader.CUTSCENE;

    /// <summary>Set this after changing the fields above. The hero is then created again in the next frame.</summary>
    public bool test;

    public ZManagedUnitGameObject? zu { get; private set; }

    protected override void OnEnabled()
    {
        MotiveConst.Initialize();
        GetComponentAbove<CutSceneManager>().OrNull()?.AddLoadingHero();
        SetUnit();
    }

    protected override void OnUpdate()
    {
        if (test)
        {
            test = false;
            SetUnit();
        }
        zu?.manager?.ProcessUpdateFrames();
    }

    protected override void OnDisabled() => DestroyUnit();

    void DestroyUnit()
    {
        zu?.Destroy();
        zu = null;
    }

    public void SetUnit()
    {
        DestroyUnit();
        if (UNIT_IDX == 0)
            return;
        var (hero, equips) = (CURRENT_UNIT ? MainHero() : null) ?? (UNIT_IDX, EQUIP_IDX);
        var unit = zu = ZManagedUnitGameObject.CreateUnitDisplayWithRide(CURRENT_UNIT, "HeroUnit", hero, EQUIP_MODEL_IDX,
            equips, RIDE_IDX, Transform, new VLObjectManagerDummy(unitAnimType));
        unit.SetAlwayHideWeapon(HIDE_WEAPON);
        unit.SetAlwaysShow(true);
        unit.KeepsFinestLevel = true;
        unit.AddOnRealizedChanged(() => Present(unit));
    }

    static (int, int[])? MainHero()
    {
        if (MainDataManager.getUnitDataManager()?.MAIN_UNIT is not { } hero
            || MainDataManager.getItemDataManager() is not { } items)
            return null;
        var drawn = items.getDrawEquipList(items.getItemListOnUnit(hero, 0), items.getCollectionListOnUnit(hero, "SKIN"), hero);
        return (hero.HERO_IDX, [.. drawn.Where(item => item.ITEM != null).Select(item => item.ITEM_IDX)]);
    }

    void Present(ZManagedUnitGameObject unit)
    {
        if (!unit.gameObject.Alive())
            return;
        unit.gameObject.SetLayerBelow(Object.Layer);
        if (unit.animator.Alive())
            unit.animator.MovesUnseen = true;
        GetComponentAbove<CutSceneManager>().OrNull()?.CallLater(nameof(CutSceneManager.StartAnimation), 0.1f);
        if (unit.gameObject.GetComponentBelow<LODGroup>() is not { } levels)
            return;
        // Always show the highest level of detail. A disabled group draws all levels at once, so hide the coarser ones.
        levels.Enabled = false;
        foreach (var coarser in levels.Levels.Skip(1).SelectMany(level => level.renderers))
            if (coarser.Alive())
                coarser.Enabled = false;
    }
}
