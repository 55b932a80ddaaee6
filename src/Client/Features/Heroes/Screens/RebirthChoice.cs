namespace Larkfield;

/// <summary>A button of the revival confirm. It shows the child that is named for the stage's on-death action, such as
/// "REBIRTH_FREE".</summary>
public class RebirthChoice : Component
{
    /// <summary>Stands for the stage's second action. Without one it hides; the first button shows its child "CLOSE"
    /// then.</summary>
    public bool isOption;

    /// <summary>Shows the price of the paid revival.</summary>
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

    // Shows the price on a label, which knows currencies only. An item is the price only while the player has one.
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
