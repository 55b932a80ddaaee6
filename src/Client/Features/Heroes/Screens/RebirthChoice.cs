namespace Larkfield;

/// <summary>A button in the revival popup. It shows the child object named after the stage's on-death action, such as
/// "REBIRTH_FREE".</summary>
public class RebirthChoice : Component
{
    /// <summary>Whether this button offers the stage's second choice after a death (ON_DEAD_OPT) instead of the first
    /// (ON_DEAD).</summary>
    public bool isOption;

    /// <summary>The price label of the paid revival.</summary>
    public CostController? cost;

    protected override void OnCreated()
    {
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        var action = isOption ? stage?.ON_DEAD_OPT : stage?.ON_DEAD;
        var look = Object.Find(action == "RETRY_ONLY" ? "RETRY" : action ?? "");
        if (isOption && (!look.Alive() || action == stage?.ON_DEAD))
        {
            Object.SetActive(false);
            return;
        }
        (look.OrNull() ?? Object.Find("CLOSE")).OrNull()?.SetActive(true);
        if (cost.Alive() && MainDataManager.itemMgr?.GetRebirthCost() is { } price)
            ShowPrice(cost, price);
    }

    // Shows the price. Sets icon and number directly for an item, because `CostController` supports only currencies.
    static void ShowPrice(CostController label, rk.CostTypeValue price)
    {
        if (!price.IS_ITEM)
        {
            label.SetCost(price.COST_TYPE ?? "", price.COST_VALUE);
            return;
        }
        if (label.CostType.Alive())
            SpriteUtil.SetSprite(label.CostType, price.COST_SPRITE, "");
        label.CostValue.OrNull()?.text = rk.Texts.Number(price.COST_VALUE);
    }
}
