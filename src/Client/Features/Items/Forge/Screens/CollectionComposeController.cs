namespace Larkfield;

/// <summary>Upgrades a skin to the next grade by using up two others of the same grade. May fail.</summary>
public class CollectionComposeController : MakeComposeParent
{
    public Label? RateLabel;

    protected override string Mode => "COLLECTION";
    protected override int MaterialPlaces => 2;
    protected override bool IsReady => target.IS_AVAIL && subMaterials is [{ IS_AVAIL: true }, { IS_AVAIL: true }];

    static int TOTAL_COST => SettingOfTarget("CPS_{0}_COST_{1}");

    static int SettingOfTarget(string key) => MainDataProvider.getSettingProvider()
        ?.getIntValue(string.Format(key, target.Row.ITEM_TYPE_INVEN_DP, Items?.getNextGrade(target.Row.ITEM_GRADE)), 0) ?? 0;

    protected override bool Accepts(rk.UserItem ui) => ui.Row.ITEM_CATEGORY2 == "COLLECTION";
    protected override rk.UserItem Expected() => target.As(target.Row.NextGradeRow);

    protected override (string, string) MaterialQuery(ListController list)
        => ("getInvenSlotCollectionListByTabAndGrade", $"{target.TAB_TYPE},{target.Row.ITEM_GRADE}");

    protected override void setDataWithSelectedItem()
    {
        base.setDataWithSelectedItem();
        ShowCost(Settings.COST_TYPE_COMPOSE, target.IS_AVAIL ? TOTAL_COST : Settings.COMPOSE_COST);
        if (RateLabel.Alive() && target.IS_AVAIL)
            RateLabel.text = rk.Texts.Fill("{0}%", SettingOfTarget("CPS_{0}_RATE_{1}"));
    }

    public void ComposeCollection()
    {
        if (Require(subMaterials.Count == 2, InvalidPicks) && Require(IsReady, WrongState)
            && MainDataProvider.getUserResourceTypeProvider()?.getInfo(Settings.COST_TYPE_COMPOSE) is { } currency
            && CostUtil.checkCostAndGo(currency.RESOURCE_TYPE, TOTAL_COST))
            Items?.ComposeCollection(target.ITEM_SEQ, subMaterials[0].ITEM_SEQ, subMaterials[1].ITEM_SEQ, reset, DropMaterials);
    }
}
