namespace Larkfield;

/// <summary>Shows the player's amount of one currency, or the hero's unspent skill points. Updated each time the object
/// is shown.</summary>
public class UserResourceController : Component
{
    public string RESOURCE_TYPE = "";

    protected override void OnEnabled() => loadResourceValue();

    public void loadResourceValue()
    {
        if (RESOURCE_TYPE.Contains("SKP", StringComparison.Ordinal))
            setSkillPoint();
        else
            Show(MainDataManager.getUserInfoDataManager()?.getUserResource(RESOURCE_TYPE));
    }

    /// <summary>Shows how many skill points the main hero can spend: one for each level, minus those already used, plus
    /// extra points, such as bought ones.</summary>
    public void setSkillPoint()
    {
        if (MainDataManager.getUnitDataManager() is not { MAIN_UNIT: { } hero } heroes)
            return;
        RESOURCE_TYPE = $"SKP_{hero.HERO_IDX}";
        if (MainDataManager.getUserInfoDataManager()?.getUserResource(RESOURCE_TYPE) is not { } stored)
            return;
        var free = stored.FREE_AMT + Math.Max(0, hero.LEVEL - heroes.GetUseSkillPoint());
        Show(new()
        {
            USER_SEQ = stored.USER_SEQ, RESOURCE_TYPE = stored.RESOURCE_TYPE, LAST_U_AT = stored.LAST_U_AT, FREE_AMT = free,
            ALL_AMT = free
        });
    }

    void Show(rk.UserResource? resource)
    {
        if (resource != null && Object.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(resource);
    }
}

/// <summary>Warns the player about currencies that have reached their maximum, when this component's object is shown in
/// a stage of one of the types in `SHOW_STAGE_TYPE`.</summary>
public class UserResourceMaxController : Component
{
    public string[]? SHOW_STAGE_TYPE;

    protected override void OnEnabled() => ShowMaxPopup();

    public void ShowMaxPopup()
    {
        var player = MainDataManager.getUserInfoDataManager();
        if (player?.getUserInfo()?.CURRENT_STAGE is { } stage && SHOW_STAGE_TYPE?.Contains(stage.STAGE_TYPE) == true)
            player.checkUserResourceMax();
    }
}

/// <summary>Displays a price as the currency's icon and the amount. The amount is red if the player can't afford
/// it.</summary>
public class CostController : Component
{
    public Sprite? CostType;
    public Label? CostValue;
    string costType = "";

    public void SetCost(string costType, int cost)
    {
        this.costType = costType;
        if (CostType.Alive())
            SpriteUtil.SetSprite(CostType, CostUtil.getCostSprite(costType), "");
        SetCostValueOnly(cost);
    }

    public void SetCostValueOnly(int cost)
    {
        if (!CostValue.Alive())
            return;
        var amount = rk.Texts.Number(cost);
        CostValue.text = CostUtil.checkCost(costType, cost) ? amount : $"[FF4747FF]{amount}[-]";
    }
}
