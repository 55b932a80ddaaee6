namespace Larkfield;

/// <summary>Three buttons, named "1" to "3", that choose the hero's active equipment set.</summary>
public class HeroEquipSetController : Component
{
    public Label? setLabel;
    public DataMapper? UnitStatMapper;
    public VLCheckBox[] SetBtns = [];

    static rk.UnitInfo? Hero => MainDataManager.unitMgr?.MAIN_UNIT;

    protected override void OnEnabled()
    {
        if (Hero is { } hero)
            SetLabel(hero.EQUIP_SETTING_IDX);
        ReloadStat();
    }

    /// <summary>Requests another equipment set from the server. The buttons change only when the server
    /// agrees.</summary>
    public void SetEquipSet(SceneObject go)
    {
        if (GetComponentAbove<HeroEquipController>() is not { } screen || !int.TryParse(go.Name, out var set)
            || Hero is not { } hero)
            return;
        MainDataManager.unitMgr!.updateUnitEquipSet(hero.UNIT_SEQ, set, () =>
        {
            if (!this.Alive())
                return;
            SetLabel(set);
            screen.ChangePopupActivation(HeroEquipController.ItemLayer, false);
            screen.CloseOnlyEquipLayer();
            // This panel compares two items for the previous equipment set, so close it.
            screen.closeItemChangeLayer();
            screen.setEquipSlots(set);
            screen.setStat(set);
        });
    }

    public void SetLabel(int idx)
    {
        setLabel.OrNull()?.text = rk.Texts.Fill("장비 세트  {0}", idx);
        if (SetBtns.Length == 3)
            for (var i = 0; i < SetBtns.Length; i++)
                SetBtns[i].setChecked(i + 1 == idx);
    }

    public void SetStat(int idx)
    {
        if (UnitStatMapper.Alive() && MainDataManager.unitMgr?.GetEquipSetStat(idx) is { } stats)
            UnitStatMapper.setData(stats);
    }

    public void ReloadStat()
    {
        if (Hero is { } hero)
            SetStat(hero.EQUIP_SETTING_IDX);
    }
}
