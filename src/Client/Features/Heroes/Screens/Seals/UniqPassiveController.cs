namespace Larkfield;

/// <summary>Lists the main hero's seals and shows the equipped one. A seal gives a permanent buff while it is
/// equipped.</summary>
public class UniqPassiveController : Component
{
    public GridMapper? Grid;

    /// <summary>Show the equipped seal, and the selected seal with its recipe.</summary>
    public DataMapper? EquippedDataMapper, RecipeDM;

    /// <summary>The popup that describes a material needed to make a seal.</summary>
    public SceneObject? PopupLayer;
    [State] public List<rk.UniquePassive>? pass_list;

    protected override void OnEnabled()
    {
        pass_list = MainDataProvider.getUniqPassiveProvider()!.getUnitPassiveList();
        Grid.OrNull()?.setData(pass_list, false);
        setEquipped(pass_list.Find(seal => seal.UNIT_PASSIVE.EQUIPED == "Y"));
        if (Grid.OrNull() is { SelectedSlot: null } grid && grid.getDrawedDataMapperList() is [var first, ..])
            first.GetComponent<UniqPassiveSlotController>().OrNull()?.selectUniqPassive();
    }

    public void setEquipped(rk.UniquePassive? uq)
    {
        if (!EquippedDataMapper.Alive())
            return;
        EquippedDataMapper.setData(uq ?? UniqPassiveProvider.EMPTY);
        ShowChanged();
    }

    /// <summary>Updates the seals and their materials.</summary>
    public void ShowChanged()
    {
        Grid.OrNull()?.reloadDrawedData();
        RecipeDM.OrNull()?.reloadData();
        EquippedDataMapper.OrNull()?.reloadData();
    }
}

/// <summary>A slot in the hero's list of seals. Each seal gives the hero a passive skill.</summary>
public class UniqPassiveSlotController : Component, ISelectableSlot
{
    /// <summary>Shown while this is the selected seal.</summary>
    public SceneObject? selectedLayer;
    public SceneObject? popupLayer;
    [State] public DataMapper? dm;
    [State] public GridMapper? grid;
    [State] public UniqPassiveController? ctrl;

    static UnitDataManager Heroes => MainDataManager.unitMgr!;
    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnCreated()
    {
        dm = GetComponent<DataMapper>();
        grid = GetComponentAbove<GridMapper>();
        ctrl = GetComponentAbove<UniqPassiveController>();
    }

    protected override void OnEnabled()
    {
        if (Seal?.UNIT_PASSIVE.EQUIPED == "Y")
            selectUniqPassive();
    }

    rk.UniquePassive? Seal => dm.OrNull()?.getData<rk.UniquePassive>();

    public void selectUniqPassive()
    {
        if (grid.Alive())
            grid.SelectedSlot = this;
    }

    public void OnSelected(bool flag)
    {
        selectedLayer.OrNull()?.SetActive(flag);
        if (flag && Seal is { } seal)
            ctrl.OrNull()?.RecipeDM.OrNull()?.setData(seal);
    }

    public void SetEnd() { }

    /// <summary>Crafts the selected seal, or raises its level.</summary>
    public void doRecipe()
    {
        if (Seal is not { IS_MAKABLE: true } seal)
            return;
        Heroes.makeUniqPassive(seal.UNIQ_PASSIVE_IDX, isMade =>
        {
            if (!isMade || seal.LEVEL_UNIQ_PASSIVE is not { } made)
                return;
            ctrl.OrNull()?.ShowChanged();
            PopupManager.showPopup("UniquePassiveResultPopup").Bind(made);
        });
    }

    public void setUniqPassive()
    {
        if (Seal is not { UNIT_PASSIVE.LEVEL: > 0 } seal)
            return;
        Heroes.setUniqPassive(seal.UNIQ_PASSIVE_IDX, isWorn =>
        {
            if (!isWorn || seal.LEVEL_UNIQ_PASSIVE is not { } worn)
                return;
            ctrl.OrNull()?.setEquipped(worn);
            PopupManager.ToastAlert(rk.Texts.Fill("{0}을 장착하였습니다.", worn.PASSIVE_NAME));
        });
    }

    public void OpenMaterialPopup(DataMapper? dm)
    {
        if (ctrl.OrNull()?.PopupLayer.OrNull() is not { } layer)
            return;
        if (dm.OrNull()?.getData<rk.UniquePassiveMaterial>() is { } material)
        {
            var held = Items.getUserItemInfoByItemIdx(material.MATERIAL_IDX) ?? new() { ITEM_IDX = material.MATERIAL_IDX };
            held.ITEM_CNT = Items.getUserItemCountByInvenType(material.MATERIAL_IDX, "");
            layer.Bind(held);
        }
        layer.SetActive(true);
    }
}

/// <summary>Points at the button that puts on a seal while the hero wears none, because one that was only made doesn't help
/// him.</summary>
public class FirstSealHand : RewardHand
{
    protected override bool IsWanted => base.IsWanted && MainDataManager.unitMgr?.getEquippedUniqPassive() == null;
}
