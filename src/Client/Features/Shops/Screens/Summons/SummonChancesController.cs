using System.Globalization;

namespace Larkfield;

/// <summary>Shows the probability of each item grade in a summon. The server uses the same weights.</summary>
public class SummonChancesController : Component
{
    public Label? Names, Chances;

    /// <summary>Shows the probability of each item grade for the product that is bound to a parent object.</summary>
    protected override void OnEnabled()
    {
        var mapper = GetComponentAbove<DataMapper>();
        if (mapper.OrNull()?.getData<rk.Product>() is { } product)
            Show(product);
    }

    /// <summary>Shows the chances of the summons in one tab of the store. Reads them from the tab's first summon,
    /// because they are the same for all.</summary>
    public void ShowMarket(string market_type)
    {
        if (MainDataManager.getProviderDataManager()?.getResourceProductList(market_type) is [var product, ..])
            Show(product);
    }

    public void Show(rk.Product product)
    {
        if (!Names.Alive() || !Chances.Alive() || product.SINGLE_PRODUCT_REWARD?.DP_ITEM is not { } star)
            return;
        var grades = (MainDataProvider.getGachaProvider()?.GetChances(star.USE_IDX) ?? []).OrderByDescending(row => row.Item.GRADE)
            .GroupBy(row => (row.Item.ITEM_GRADE, row.Item.ITEM_GRADE_NAME)).ToList();
        Names.text = string.Join('\n', grades.Select(grade => $"[c]{ColorOf(grade.Key.ITEM_GRADE)}{grade.Key.ITEM_GRADE_NAME}[-][/c]"));
        Chances.text = string.Join('\n', grades.Select(
            grade => grade.Sum(row => row.Share).ToString("0.##%", CultureInfo.InvariantCulture)));
    }

    static string ColorOf(string? grade) => grade switch
    {
        "UNCOMMON" => "[9AD68E]",
        "RARE" => "[8FBDF0]",
        "EPIC" => "[C6A5F0]",
        "LEGENDARY" => "[F5AE74]",
        "MYTHIC" => "[F08A78]",
        _ => "[C0C7D4]",
    };
}
