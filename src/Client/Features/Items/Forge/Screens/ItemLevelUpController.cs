namespace Larkfield;

/// <summary>Raises an item's level by using up other items. Each pick updates the level, the progress bar and the
/// price.</summary>
public class ItemLevelUpController : MakeComposeParent
{
    public Label? itemCount, perc;

    /// <summary>Displays a preview of the item with the level that the selected materials will give it.</summary>
    public DataMapper? changedDm;
    public CheckToggleController? Button_Auto;
    public Slider? slider;

    int MATERIALS_EXP, TOTAL_COST;

    protected override string Mode => "LEVELUP";
    protected override int MaterialPlaces => 10;
    protected override bool IsReady => target.IS_AVAIL && subMaterials.Count > 0;
    protected override string MaterialTitle => L.T("재료")!;

    static int ITEM_LEVEUP_MAX => Settings.ITEM_LEVELUP_MAX;
    static LevelExpProvider? Levels => MainDataProvider.getLevelExpProvider();
    rk.UserItem changed => ItemOn(changedDm);

    protected override rk.UserItem Expected() => changed;

    internal override bool Suggests(rk.UserItem ui) => ui.SETTING_TYPE == "NOW_EQUIPED";

    protected override (string, string) MaterialQuery(ListController list)
        => ("getLevelUpAvailInvenSlotByTabType", target.TAB_TYPE);

    protected override void OnCreated() => slider.OrNull()?.onChange.Add(UpdateLabel);

    protected override void setDataWithSelectedItem()
    {
        base.setDataWithSelectedItem();
        MATERIALS_EXP = subMaterials.Sum(material => material.ACCUMULATED_EXP);
        if (itemCount.Alive())
            itemCount.text = rk.Texts.Fill("재료 선택 : {0}개", subMaterials.Count);
        UpdateItem();
        TOTAL_COST = Items?.getVipReduceItemValue("V_ITEM_LEVEL_UP_COST_REDUCE", getLevelUpCost()) ?? 0;
        ShowCost(Settings.ITEM_LEVELUP_COST_TYPE, TOTAL_COST);
    }

    protected override void check()
    {
        base.check();
        Button_Auto.OrNull()?.setToggleStatus(subMaterials.Count < Settings.ITEM_LEVELUP_MATERIAL_CNT);
    }

    void UpdateItem()
    {
        var result = target.clone();
        if (target.IS_AVAIL && Levels is { } levels)
            levels.getLevelAndExpByAmount(target.LevelKey, target.LEVEL, target.LEVEL_EXP + MATERIALS_EXP,
                out result.LEVEL, out result.LEVEL_EXP);
        var isSameItem = changed.ITEM_SEQ == target.ITEM_SEQ && changed.LAST_AT == target.LAST_AT;
        result.LEVEL_BEFORE = isSameItem ? changed.LEVEL : result.LEVEL;
        var from = (isSameItem ? changed : result).LEVEL_SLIDER_VALUE_DEFAULT % 1;
        changedDm.OrNull()?.setData(result);
        RunBar(from, result);
    }

    // Moves the level bar from its previous value to the level that the selected materials would give.
    void RunBar(float from, rk.UserItem result)
    {
        if (!slider.Alive() || slider.Object.GetComponent<VLSliderAnimation>() is not { } anim)
            return;
        slider.value = from;
        anim.SetFF($"[7DCEF8FF]Lv. {{0}}[-]/{ITEM_LEVEUP_MAX}");
        anim.SetDpBase(result.LEVEL_BEFORE);
        anim.onEndOfAnimation(() =>
        {
            anim.SetDpBase(result.LEVEL);
            slider.value = result.LEVEL_SLIDER_VALUE_DEFAULT;
            UpdateLabel();
            if (result.LEVEL >= ITEM_LEVEUP_MAX && perc.Alive())
                perc.text = L.T("MAX")!;
        });
        anim.Set(from, result.LEVEL_SLIDER_VALUE);
    }

    void UpdateLabel()
    {
        if (perc.Alive() && slider.Alive())
            perc.text = SoftStringIntern.PercentText(slider.value);
    }

    /// <summary>Returns the price of raising the item's level with the selected materials, before the VIP
    /// discount.</summary>
    public int getLevelUpCost()
        => target.ITEM_SEQ == 0 ? 0 : Formulas.Value(Settings.ITEM_LEVELUP_COST_EQ, ("ITEM_LEVELUP_EXP_EQ", MATERIALS_EXP));

    /// <summary>Calculates how much experience the item still needs for its maximum level after using up the selected
    /// materials. Returns false if no item is selected that can gain experience.</summary>
    public bool getLeftExp(out int exp)
    {
        var x = changed;
        exp = x.IS_AVAIL ? ExpBefore(ITEM_LEVEUP_MAX) - ExpBefore(x.LEVEL) - x.LEVEL_EXP : 0;
        return x.IS_AVAIL || x.ITEM_SEQ != 0 && x.LEVEL != target.LEVEL && x.LEVEL >= ITEM_LEVEUP_MAX;

        int ExpBefore(int level) => Levels?.getAccInfoByUserItem(x.LevelKey, level) ?? 0;
    }

    public void OpenAutoPopup()
    {
        if (Require(changed.LEVEL < ITEM_LEVEUP_MAX, "예상 결과가 최대 레벨이므로 더 이상 추가할 수 없습니다.", "최대 레벨"))
            PopupManager.showPopup("AutoSelectPopup").OrNull()?.GetComponent<SelectItemPopupController>().OrNull()
                ?.setLevelUpController(this);
    }

    public void GoLevelUp()
    {
        if (Require(subMaterials.Count > 0, InvalidItem) && RequireTarget()
            && CostUtil.checkCostAndGo(Settings.ITEM_LEVELUP_COST_TYPE, TOTAL_COST))
            Items?.itemLevelUp(target.ITEM_SEQ, PickedCounts(), ContinueWith, DropMaterials);
    }
}
