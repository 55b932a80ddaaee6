using System.Globalization;
using Larkfield;

namespace rk;

// Display properties of a product sold for real money. Nothing is cached, because purchase counts change while a screen
// is open.
public partial class CashProduct
{
    /// <summary>The row of the table that limits how often this product can be bought; null without a limit.</summary>
    internal TryCnt? TryRow => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX);
    internal UserTryCnt? Counter => MainDataManager.getTryCountDataManager()?.GetInfo(TRY_CNT_IDX);

    // --- The price, as layouts show it

    public string? PAYMENT_TYPE_NAME
        => MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(PAYMENT_TYPE) ?? PAYMENT_TYPE;
    public string PAYMENT_TITLE
        => PAYMENT_VALUE.ToString(PAYMENT_VALUE % 1 == 0 ? "#,0" : "#,0.00", CultureInfo.InvariantCulture);
    public string PAYMENT_TITLE_TYPE => (PAYMENT_TYPE == "USD" ? "$ " : "₩ ") + PAYMENT_TITLE;
    public string SUB_TITLE_PAYMENT_TITLE_TYPE => (SUB_TITLE ?? "").Replace("[PAYMENT_TITLE_TYPE]", PAYMENT_TITLE_TYPE);
    public string? PAYMENT_RES_SPRITE => PAYMENT_TYPE_SPRITE;
    public string? REFUND_TEXT => MainDataProvider.getTypeInfoProvider()?.getTypeInfoName("REFUND_TEXT");

    // --- Whether the product can be bought

    public bool TRY_CNT_EXIST => TryRow is { } allowed && (Counter is not { } used || used.CNT < allowed.CNT);

    /// <summary>Whether the purchase limit is reached. A product whose limit is missing from the tables counts as sold
    /// out.</summary>
    internal bool IsSoldOut => TRY_CNT_IDX > 0 && !TRY_CNT_EXIST;

    /// <summary>Whether the player already owns this level package, a product that gives rewards at certain hero
    /// levels. False for other products.</summary>
    public bool IS_HELD_PACKAGE => PRODUCT_TYPE == "LV" && IsSoldOut;

    public string TRY_CNT_TEXT => TryRow is { DP_TEXT: { Length: > 0 } format } allowed
        ? Texts.Fill(format, Counter?.CNT ?? 0, allowed.CNT) : "";

    /// <summary>Whether to show the time until the product can be bought again. It isn't shown for daily, weekly and
    /// monthly limits.</summary>
    public bool TIME_COUNT_DP => TryRow is { } allowed && TRY_CNT_IDX > 0 && !TRY_CNT_EXIST
        && !new[] { "DAILY", "WEEKLY", "MONTHLY", "NONE" }.Any(period => allowed.RESET_TYPE?.Contains(period) == true);

    // --- End date of a pass. LAST_RECEIVABLE_DATE has the format "yyyyMMdd", "MMdd" or "dd"

    public string FLATRATE_UNTIL_DATE_YYYYMMDD => UntilDate("{0}년 {1}월 {2}일까지", 8);
    public string FLATRATE_UNTIL_DATE_MMDD => UntilDate("{0}월 {1}일까지", 4);
    public string FLATRATE_UNTIL_DATE_DD => UntilDate("{0}일까지", 2);

    // Formats the end date. With 4 `digits`, only shows the month and day, with 2 only the day.
    string UntilDate(string format, int digits)
    {
        if (LAST_RECEIVABLE_DATE is not { Length: 2 or 4 or 8 } date || date.Length < digits)
            return "";
        var part = date[^digits..];
        string[] parts = digits == 8 ? [part[..4], part[4..6], part[6..]] : digits == 4 ? [part[..2], part[2..]] : [part];
        var numbers = parts.Select(text => int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var n)
            ? (object?)n : null).ToArray();
        return numbers.Contains(null) ? "" : Texts.Fill(format, numbers);
    }
}
