namespace Larkfield;

/// <summary>Upgrades an item of the maximum level to the next grade, using up a fixed number of items of the same
/// grade.</summary>
public class ItemGradeChangeController : MakeComposeParent
{
    public Label? ConditionLabel;
    public UIGrid? materialGrid;

    /// <summary>Tells how many more materials the player must pick.</summary>
    public Label? missingLabel;

    protected override string Mode => "GRADE";
    protected override int MaterialPlaces => 1;
    protected override bool IsReady => target.IS_AVAIL && subMaterials.Count == MAX_MATERIAL_CNT;

    protected override (string, string) MaterialQuery(ListController list)
        => ("getUpgradeAvailInvenSlotByTabTypeGrade", $"{target.TAB_TYPE},{target.Row.ITEM_GRADE}");

    protected override rk.UserItem Expected()
    {
        var result = target.As(target.Row.NextGradeRow);
        if (result.ITEM_SEQ != 0)
            (result.LEVEL, result.LEVEL_EXP) = (Settings.BASE_LEVEL_VALUE, 0);
        return result;
    }

    protected override void setData()
    {
        base.setData();
        MAX_MATERIAL_CNT = target.GradeUpMaterialCount;
        if (ConditionLabel.Alive())
            ConditionLabel.text = rk.Texts.Fill("필요재료 : [00FEE8FF]{0} {1}개[-]", target.Row.GRADE_TYPE_LT, MAX_MATERIAL_CNT);
        ShowCost(Settings.ITEM_GRADEUP_COST_TYPE, target.GradeUpCost);
    }

    protected override void check()
    {
        base.check();
        if (missingLabel.Alive())
            missingLabel.text = rk.Texts.Fill("재료 {0}개 더 필요", MAX_MATERIAL_CNT - subMaterials.Count);
    }

    protected override void ArrangeMaterials() => materialGrid.OrNull()?.Reposition();

    public void UpgradeGrade()
    {
        if (Require(IsReady, InvalidPicks) && CostUtil.checkCostAndGo(Settings.ITEM_GRADEUP_COST_TYPE, target.GradeUpCost))
            Items?.GradeUpgrade(target.ITEM_SEQ, PickedCounts(), reset, DropMaterials);
    }
}
