namespace Larkfield;

/// <summary>Shows the model of any hero, wearing its equipment.</summary>
public partial class HeroChangeController : HeroCameraScreen
{
    /// <summary>The list of heroes, and the details of one hero. Only one of the two is visible.</summary>
    public SceneObject? ListLayer, InfoLayer;

    /// <summary>The parent object of the hero's model.</summary>
    public SceneObject? heroUnitRoot;
    public HeroSkillController? heroSkillController;
    public string motiveAnimType = "battle";

    [State] public DataMapper? dm;
    [State] public ZManagedUnitGameObject? managedUnitGO;
    [State] public rk.UnitInfo? unitInfo;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnCreated()
    {
        base.OnCreated();
        dm = (InfoLayer.OrNull() ?? Object).GetComponent<DataMapper>();
    }

    protected override void OnEnabled() => checkCamera();
    protected override void OnDestroyed() => managedUnitGO?.Destroy();

    /// <summary>Moves the camera back to its original position, if it has moved.</summary>
    public void checkCamera()
    {
        if (cameraMoveStart)
            RecoveryUnitCamera();
    }

    public void showList() => Show(isList: true);
    public void showInfo() => Show(isList: false);

    void Show(bool isList)
    {
        ListLayer.OrNull()?.SetActive(isList);
        InfoLayer.OrNull()?.SetActive(!isList);
    }

    public ZManagedUnitGameObject? GetZManagedUnitGameObject() => managedUnitGO;

    public void SetUnit(rk.UnitInfo unit)
        => SetUnitWithItems(unit, Items.getItemListOnUnit(unit, 0), Items.getCollectionListOnUnit(unit, "SKIN"));

    public void SetUnitWithItems(rk.UnitInfo unit, List<rk.UserItem> items, List<rk.UserItem> skins)
    {
        if (unitInfo?.HERO_IDX != unit.HERO_IDX)
        {
            managedUnitGO?.Destroy();
            managedUnitGO = null;
            heroUnitRoot.OrNull()?.DestroyChildren();
        }
        unitInfo = unit;
        dm.OrNull()?.setData(unit);
        showInfo();
        drawUnit(items, skins);
    }

    public void drawUnit(List<rk.UserItem> items, List<rk.UserItem> skins)
    {
        if (unitInfo is not { } hero || heroUnitRoot.OrNull() is not { ActiveInHierarchy: true } root)
            return;
        var numbers = Items.getItemArrayOnUnit(hero, Items.getDrawEquipList(items, skins, hero),
            Items.GetWeaponEff(hero.HERO_IDX, items));
        if (managedUnitGO != null)
        {
            managedUnitGO.SetEquip(numbers);
            return;
        }
        managedUnitGO = ZManagedUnitGameObject.CreateUnitDisplay22(MainDataManager.unitMgr!.IsMainUnit(hero), "HeroUnit", hero.HERO_IDX,
            numbers, root.Transform, motiveAnimType, VLObjectManagerDummy.instance_battle, default, true);
        HeroManagedUnitController.PutOnScreenLayer(managedUnitGO);
    }
}

/// <summary>Shows the model and the equipment of the main hero.</summary>
public class HeroShowFieldController : HeroChangeController
{
    protected override void OnEnabled()
    {
        base.OnEnabled();
        SetUnitData();
    }

    public void SetUnitData() => SetUnit(MainDataManager.unitMgr!.getMainUnit());
}
