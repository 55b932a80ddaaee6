namespace Larkfield;

/// <summary>A forge screen on which the player picks only the target. The materials of its recipe are taken from the
/// bag automatically.</summary>
public abstract class RecipeScreen : MakeComposeParent
{
    public DataMapper? recipeDm;
    public Label? RateLabel;

    protected abstract rk.Recipe? RecipeOfTarget { get; }
    protected virtual int Price => rcp.COST_VALUE;
    protected rk.Recipe rcp => RecipeOfTarget ?? new();

    internal override bool Suggests(rk.UserItem ui) => ui.IS_AVAIL_NOW;

    protected override void setData()
    {
        base.setData();
        recipeDm.OrNull()?.setData(rcp);
        recipeDm.OrNull()?.Object.GetComponent<ShowRecipeMaterialsController>().OrNull()?.setData(rcp);
        if (RateLabel.Alive())
            RateLabel.text = rk.Texts.Fill("{0}%", rcp.RATE);
        if (RecipeOfTarget != null)
            ShowCost(rcp.COST_TYPE, Price);
    }

    protected bool RequireRecipe() => RequireTarget() && CostUtil.checkCostAndGo(rcp.COST_TYPE, Price)
        && rcp.MATERIAL_LIST.TrueForAll(material
            => RequireKnown(material) && Require(rcp.HasEnoughOf(material), "재료가 부족합니다", "재료 부족"));
}

/// <summary>Tries to raise an item's tier by one. The item stays selected for another try.</summary>
public class ItemTierChangeController : RecipeScreen
{
    protected override string Mode => "TIER";
    protected override rk.Recipe? RecipeOfTarget => target.TIER_UP_RECIPE;
    protected override int Price => rcp.APPLY_VIP_TIER_COST_VALUE_DP;

    protected override rk.UserItem Expected()
    {
        var result = target.clone();
        result.TIER++;
        return result;
    }

    public void UpgradeTier()
    {
        if (!RequireRecipe())
            return;
        var (seq, TOTAL_RATE) = (target.ITEM_SEQ, rcp.RATE);
        AskAboutRisk(TOTAL_RATE, rk.Texts.Fill("성공률 {0}%\n정말 강화를 시도하시겠습니까?", TOTAL_RATE),
            "강화 수치가 높아질수록 성공할 확률이 낮아집니다.", L.T("강화")!, () => Items?.TierUpgrade(seq, Reread));
    }
}

/// <summary>Upgrades a mythic item to its masterpiece version, once it has the required level and tier.</summary>
public class ItemMasterpieceController : RecipeScreen
{
    protected override string Mode => "MASTERPIECE";
    protected override rk.Recipe? RecipeOfTarget => target.MASTER_RECIPE;
    protected override rk.UserItem Expected() => target.As(rcp.RESULT_ITEM);

    public void DoMasterpiece()
    {
        if (RequireRecipe())
            Items?.Item_Masterpiece(target.ITEM_SEQ, reset);
    }
}
