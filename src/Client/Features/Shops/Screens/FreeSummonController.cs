namespace Larkfield;

/// <summary>Shows a marker while a free summon for armour or weapons is available.</summary>
public class FreeSummonController : Component
{
    /// <summary>The object shown while a free summon is available.</summary>
    public SceneObject? Popup;

    protected override void OnEnabled() => Check();

    public void Check() => Popup.OrNull()?.SetActive(CheckArmor() || CheckWeapon());
    public bool CheckArmor() => IsFree("SUMMON_ARMOR");
    public bool CheckWeapon() => IsFree("SUMMON_WEAPON");

    // Whether the player can make a free summon of this type, such as "SUMMON_ARMOR". False if the tables define none.
    static bool IsFree(string marketType)
    {
        if (MainDataProvider.getMarketProvider()?.getMarketInfo(marketType) is not { } market
            || MainDataProvider.getProductProvider()?.getFreeProductByMarketIdx(market.MARKET_IDX) is not { } product)
            return false;
        var isLeft = product.Counter is not { } used || product.TryRow is { CNT: >= 1 } allowed && used.CNT < allowed.CNT;
        return isLeft && MainDataProvider.getDisplayConditionProvider()?.getInfo("SUMMON_FREE",
            product.PRODUCT_IDX)?.IS_OPEN == true;
    }
}
