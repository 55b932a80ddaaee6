/*
 * Holds the look of the SDK's pages, with one sealed subclass for each module, which differs only
 * in the `Kind` that it passes to the base class. The constructor first sets defaults from `Kind`,
 * then asks the module's native class for its own values as JSON and lets `Take` overwrite the
 * defaults. The game can then change the properties, and `ToDictionary` or `ToJsonString` turns
 * them back into the same member names. A setting that is null in `Kind` is neither read nor
 * written.
 */
using HalvernS.Internal;
using Larkfield;

namespace HalvernS;

/// <summary>How the pages of one SDK module look, for example those with news or customer support.</summary>
public abstract class ViewConfiguration
{
    /// <summary>
    /// Read and written as a number, so the order must stay: 0 is `None`, 1 is `Use` and 2 is
    /// `NotUse`.
    /// </summary>
    public enum ImmersiveMode { None, Use, NotUse }

    /// <summary>Which buttons the control bar shows on the SDK's pages, such as those with news.</summary>
    public sealed class ControllerBarConfiguration(bool useBack, bool useForward, bool useRefresh, bool useBrowser, bool useShare)
    {
        public bool UseBack { get; set; } = useBack;
        public bool UseForward { get; set; } = useForward;
        public bool UseRefresh { get; set; } = useRefresh;
        public bool UseBrowser { get; set; } = useBrowser;
        public bool UseShare { get; set; } = useShare;

        /// <summary>
        /// The keys must stay equal to those that `Take` reads from "controllerBarConfiguration".
        /// </summary>
        internal Dictionary<string, object> ToDictionary() => new()
        {
            ["useBack"] = UseBack, ["useForward"] = UseForward, ["useRefresh"] = UseRefresh, ["useBrowser"] = UseBrowser,
            ["useShare"] = UseShare,
        };

        public override string ToString()
            => $"[ControllerBarConfiguration] UseBack({UseBack}), UseForward({UseForward}), UseRefresh({UseRefresh}), UseBrowser({UseBrowser}), UseShare({UseShare})";
    }

    /// <summary>Describes the page settings of one module of the publisher's SDK: the method that returns them, texts
    /// for the log, and default values. Null marks a setting that the module doesn't have.</summary>
    internal sealed record Kind(string Class, string Method, string Asks, string Got, string Title, bool TitleBar,
        bool? DetailTitleBar, bool Dim, bool? FloatingBackButton, bool Rotation);

    /// <summary>
    /// Also consulted after construction: it decides which keys `ToDictionary` writes and which
    /// title `ToString` prints.
    /// </summary>
    readonly Kind kind;

    public bool UseTitleBar { get; set; }
    public bool UseDetailTitleBar { get; set; }
    /// <summary>
    /// This colour lasts only if the SDK gives no settings; otherwise `Take` replaces it with the
    /// SDK's "strokeColor", even if that is null.
    /// </summary>
    public string? StrokeColor { get; set; } = "#FFCC00";
    public bool UseDim { get; set; }
    public bool UseFloatingBackButton { get; set; }
    public bool UseControllerBar { get; set; }
    public ControllerBarConfiguration ControllerBarConfig { get; set; } = new(true, true, true, true, true);
    public bool UseRotation { get; set; }
    public bool UseProgressBar { get; set; } = true;
    public bool UseNotShowToday { get; set; }
    public bool UseLocalData { get; set; }
    public ImmersiveMode UseImmersiveSticky { get; set; }

    /// <summary>
    /// Calls the native method, so creating a configuration isn't just a memory operation. `kind`
    /// must be stored before `Take` runs, because `Take` reads it.
    /// </summary>
    private protected ViewConfiguration(Kind kind)
    {
        this.kind = kind;
        (UseTitleBar, UseDetailTitleBar, UseDim) = (kind.TitleBar, kind.DetailTitleBar == true, kind.Dim);
        (UseFloatingBackButton, UseRotation) = (kind.FloatingBackButton == true, kind.Rotation);
        Log.Debug(kind.Asks);
        var name = "com.halvern.motive." + kind.Class;
        // Without the native class, `given` is null and the defaults from `Kind` remain. The same
        // happens if the method returns an empty text.
        var given = NativeClass.Exists(name) ? NativeClass.Find(name).Call<string>(kind.Method) : null;
        Log.Debug(kind.Got + given);
        if (!string.IsNullOrEmpty(given))
            Take(new(given));
    }

    /// <summary>
    /// Overwrites the defaults with the SDK's answer. The null checks on `kind` keep a setting that
    /// the module lacks at false, whatever the message contains.
    /// </summary>
    void Take(CallbackMessage given)
    {
        UseTitleBar = given.GetBool("useTitleBar");
        if (kind.DetailTitleBar != null)
            UseDetailTitleBar = given.GetBool("useDetailTitleBar");
        StrokeColor = given.GetString("strokeColor");
        UseDim = given.GetBool("useDim");
        if (kind.FloatingBackButton != null)
            UseFloatingBackButton = given.GetBool("useFloatingBackButton");
        UseControllerBar = given.GetBool("useControllerBar");
        // If the message has no such object, the bar from the initializer stays, with all five
        // buttons on.
        if (given.GetDictionary("controllerBarConfiguration") is { } bar)
            ControllerBarConfig = new(bar.GetBool("useBack"), bar.GetBool("useForward"), bar.GetBool("useRefresh"),
                bar.GetBool("useBrowser"), bar.GetBool("useShare"));
        UseRotation = given.GetBool("useRotation");
        UseProgressBar = given.GetBool("useProgressBar");
        UseNotShowToday = given.GetBool("useNotShowToday");
        UseLocalData = given.GetBool("useLocalData");
        UseImmersiveSticky = (ImmersiveMode)given.GetInt("useImmersiveSticky");
    }

    /// <summary>
    /// Builds a new map on each call from the current property values, so later changes to the
    /// properties don't reach a map that was already returned. For coupons, "useDetailTitleBar" is
    /// left out because its `Kind` has null there, even if the game has set the property.
    /// </summary>
    public Dictionary<string, object?> ToDictionary()
    {
        var map = new Dictionary<string, object?> { ["useTitleBar"] = UseTitleBar };
        if (kind.DetailTitleBar != null)
            map["useDetailTitleBar"] = UseDetailTitleBar;
        (map["strokeColor"], map["useDim"]) = (StrokeColor, UseDim);
        if (kind.FloatingBackButton != null)
            map["useFloatingBackButton"] = UseFloatingBackButton;
        (map["useControllerBar"], map["controllerBarConfiguration"]) = (UseControllerBar, ControllerBarConfig.ToDictionary());
        (map["useRotation"], map["useProgressBar"], map["useNotShowToday"]) = (UseRotation, UseProgressBar, UseNotShowToday);
        (map["useLocalData"], map["useImmersiveSticky"]) = (UseLocalData, (int)UseImmersiveSticky);
        return map;
    }

    public string ToJsonString() => Utils.ToJson(ToDictionary())!;

    /// <summary>
    /// Derives the labels from the map's keys by raising the first letter, so "useDim" with true
    /// prints as UseDim(True). The control bar is swapped for its object, since the nested
    /// dictionary would print only its type name. The immersive mode is left out.
    /// </summary>
    public override string ToString()
        => $"[{kind.Title}] " + string.Join(", ", ToDictionary().Where(m => m.Key != "useImmersiveSticky")
            .Select(
                m => $"{char.ToUpperInvariant(m.Key[0])}{m.Key[1..]}({(m.Key == "controllerBarConfiguration" ? ControllerBarConfig : m.Value)})"));
}

/// <summary>
/// The last five arguments are title bar, detail title bar, dimming, floating back button and
/// rotation. Here the title bar is off, the other settings are on, and null means that notices have
/// no floating back button.
/// </summary>
public sealed class NoticeViewConfiguration() : ViewConfiguration(new("HVGNoticeMotive", "hvg_notice_getDefaultValue",
    "[Notice] GetDefaultValue", "[Notice] DefaultValuie : ", "NoticeConfiguration", false, true, true, null, true));

public sealed class PromotionViewConfiguration() : ViewConfiguration(new("HVGPromotionMotive", "hvg_promotion_getDefaultValue",
    "[Promotion] GetDefaultValue", "[Promotion] GetDefaultValue : ", nameof(PromotionViewConfiguration), false, false,
    true, null, true));

/// <summary>
/// Null for the detail title bar keeps that key out of the map, while the floating back button
/// exists and starts on.
/// </summary>
public sealed class CouponViewConfiguration() : ViewConfiguration(new("HVGCouponMotive", "hvg_coupon_getDefaultValue",
    "[CouponViewConfiguration] GetDefaultValue", "[CouponViewConfiguration] DefaultValuie : ",
    nameof(CouponViewConfiguration), true, null, false, true, true));

public sealed class CustomerSupportViewConfiguration()
    : ViewConfiguration(new("HVGCustomerSupportMotive", "hvg_cs_getDefaultValue",
    "[CustomerSupportViewConfiguration] GetDefaultValue", "[CustomerSupportViewConfiguration] DefaultValuie : ",
    nameof(CustomerSupportViewConfiguration), true, true, false, true, true));

/// <summary>
/// The only module here whose pages don't rotate by default.
/// </summary>
public sealed class GameGuideViewConfiguration() : ViewConfiguration(new("HVGGameGuideMotive", "hvg_gameGuide_getDefaultValue",
    "[GameGuideViewConfiguration] GetDefaultValue", "[GameGuideViewConfiguration] DefaultValuie : ",
    nameof(GameGuideViewConfiguration), false, false, false, null, false));

public sealed class ReviewViewConfiguration() : ViewConfiguration(new("HVGReviewMotive", "hvg_review_getDefaultValue",
    "[ReviewViewConfiguration] GetDefaultValue", "[ReviewViewConfiguration] DefaultValuie : ",
    nameof(ReviewViewConfiguration), true, true, false, null, true));

/// <summary>
/// False for the floating back button isn't the same as null: the setting starts off, but is still
/// read from the SDK and written to the map.
/// </summary>
public sealed class CommonWebViewConfiguration()
    : ViewConfiguration(new("HVGCommonWebViewMotive", "hvg_commonWebView_getDefaultValue",
    "[CommonWebView] GetDefaultValue", "[CommonWebView] GetDefaultValue : ", nameof(CommonWebViewConfiguration), true, true,
    false, false, true));
