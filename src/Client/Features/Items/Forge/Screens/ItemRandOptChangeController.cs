namespace Larkfield;

/// <summary>Rerolls an item's random options. The item stays selected for another try.</summary>
public class ItemRandOptChangeController : MakeComposeParent
{
    public RAND_OPT_TYPE opt_type;

    /// <summary>Shows the item's current random options.</summary>
    public DataMapper? optionsDm;

    protected override string Mode => "CHANGE";

    string? cost_type => opt_type == RAND_OPT_TYPE.COL ? Settings.COL_OPT_CHANGE_COST_TYPE : Settings.INV_OPT_CHANGE_COST_TYPE;
    static int cost_value => target.Row.COST_OPT_CHANGE;

    protected override bool Accepts(rk.UserItem ui) => opt_type == RAND_OPT_TYPE.INV || ui.Row.ITEM_CATEGORY2 == "COLLECTION";

    internal override bool Suggests(rk.UserItem ui) => !ui.IN_EQUIP_SET;
    internal override bool RisksItems => true;

    protected override void setData()
    {
        base.setData();
        optionsDm.OrNull()?.setData(target.clone());
        ShowCost(cost_type, cost_value);
    }

    public void changeRandomOpt()
    {
        if (RequireTarget() && CostUtil.checkCostAndGo(cost_type, cost_value))
            Items?.changeRandomOpt(target.ITEM_SEQ, opt_type, Reread);
    }
}
