using Larkfield;

namespace rk;

public partial class DropReward
{
    public string REWARD_DP
    {
        get
        {
            if (MainDataProvider.getUserResourceTypeProvider() is { } resources && resources.isUserResource(REWARD_TYPE))
                return $"{resources.getResourceTypeName(REWARD_TYPE)} {REWARD_VALUE}";
            return REWARD_TYPE switch
            {
                "ITEM" when MainDataProvider.getItemProvider()?.getInfo(REWARD_VALUE) is { } item
                    => $"{item.ITEM_NAME} {REWARD_CNT}",
                "HERO_EXP" => Texts.Fill("영웅 경험치 {0}", REWARD_VALUE),
                "HERO" when MainDataProvider.getHeroProvider()?.getInfo(REWARD_VALUE) is { } hero
                    => Texts.Fill("영웅 {0}", hero.HERO_NAME_S),
                _ => "",
            };
        }
    }
}

public partial class DropRoute
{
    public string ROUTE_TYPE => DROP_ROUTE.ToString();

    /// <summary>The stage in which the item drops. If the item comes from another source, an empty row.</summary>
    public Stage STAGE
        => StageProvider.GetEmptyIfNull(DROP_ROUTE == RouteType.STAGE
            ? MainDataProvider.getStageProvider()?.getInfo(ROUTE_KEY) : null);
}
