namespace Larkfield;

/// <summary>Shows how much the player has of one currency, or how many skill points his hero may spend, each time it is
/// shown.</summary>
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

    /// <summary>Shows the main hero's free skill points: those that were given, and one for each level, less those
    /// used.</summary>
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

/// <summary>Tells the player of currencies that he can't hold more of, when a screen opens in certain stages.</summary>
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

/// <summary>A price: the currency's picture and the amount, in red when the player has less.</summary>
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
