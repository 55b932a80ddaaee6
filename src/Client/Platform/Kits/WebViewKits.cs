/*
 * Gives each page group of the SDK a static class that wraps one `Kit`, the object through which
 * its calls and lookups go by name. Page numbers, called locations, are looked up through the kit
 * whenever a property is read. The `SetViewConfiguration` methods go through
 * `WebViewKit.Configure`, which sets the rotation of the given locations and then sends the
 * configuration as JSON. `Show` methods send their call together with a reply object that
 * `UIView.Reply` builds from the kit, the location and the callback.
 */
using HalvernS.Internal;

namespace HalvernS;

// The pages of the publisher's SDK. `GameGuide` and `CommonWebView` open theirs with their own `Show` method; the other
// pages open with `UIView.Show`.

public static class Notice
{
    static readonly Kit notice = new("Notice", VERSION);

    /// <summary>
    /// A constant, so the `Kit` initializer above can use it although it is declared later.
    /// </summary>
    public const string VERSION = "1.2.0.4100";
    public static int INTRO => notice.Location("get_intro");
    public static int INGAME => notice.Location("get_ingame");

    /// <summary>
    /// `INTRO` and `INGAME` are arguments, so both are looked up before `Configure` writes its log
    /// line or changes a rotation.
    /// </summary>
    public static void SetViewConfiguration(NoticeViewConfiguration configuration)
        => notice.Configure(configuration, INTRO, INGAME);
}

public static class Promotion
{
    static readonly Kit promotion = new("Promotion", VERSION);

    public const string VERSION = "1.2.0.4000";

    /// <summary>The publisher's advertising pages are numbered from `BASE` to `UPPER` - 1.</summary>
    public static int BASE => promotion.Location("get_base");
    public static int UPPER => promotion.Location("get_upper");
    public static int MAIN => promotion.Location("get_main");
    public static int EVENT => promotion.Location("get_event");
    public static int ETC => promotion.Location("get_etc");

    /// <summary>
    /// `Enumerable.Range` takes a start and a count, so `BASE` 10 and `UPPER` 13 give 10, 11 and
    /// 12. `Math.Max` turns a negative difference into 0, because `Range` throws on a negative
    /// count; then just the three named pages are configured. A named page whose number also lies
    /// in the range gets the same value twice, which changes nothing.
    /// </summary>
    public static void SetViewConfiguration(PromotionViewConfiguration configuration)
        => promotion.Configure(configuration, [MAIN, EVENT, ETC, .. Enumerable.Range(BASE, Math.Max(0, UPPER - BASE))]);
}

public static class Coupon
{
    /// <summary>
    /// The default rotation is passed as a lambda because `COUPON` reads the field `coupon`, which
    /// is still null until this constructor returns. `Kit` must therefore not run it inside the
    /// constructor.
    /// </summary>
    static readonly Kit coupon = new("Coupon", VERSION, () => WebViewKit.Rotate(new CouponViewConfiguration(), COUPON));

    public const string VERSION = "1.1.0.4000.1";
    public static int COUPON => coupon.Location("get_location");

    public static void SetViewConfiguration(CouponViewConfiguration configuration) => coupon.Configure(configuration, COUPON);
}

public static class CustomerSupport
{
    static readonly Kit customerSupport = new("CustomerSupport", VERSION,
        () => WebViewKit.Rotate(new CustomerSupportViewConfiguration(), Locations));

    public const string VERSION = "1.2.0.4000.1";
    public static int HOME => customerSupport.Location("get_home");
    public static int FAQ => customerSupport.Location("get_faq");
    public static int INQUIRY => customerSupport.Location("get_inquiry");
    public static int GUIDE => customerSupport.Location("get_guide");
    public static int INQUIRY_HISTORY => customerSupport.Location("get_inquiryHistory");

    /// <summary>
    /// Shared by the default rotation and `SetViewConfiguration`, so both cover the same pages; a
    /// new page has to be added here too. As a property it looks the numbers up on use, not while
    /// the class is being initialized.
    /// </summary>
    static int[] Locations => [HOME, FAQ, INQUIRY, GUIDE, INQUIRY_HISTORY];

    public static void SetViewConfiguration(CustomerSupportViewConfiguration configuration)
        => customerSupport.Configure(configuration, Locations);
}

public static class GameGuide
{
    static readonly Kit gameGuide = new("GameGuide", VERSION);

    public const string VERSION = "1.1.0.4000";
    public static int GAME_GUIDE => gameGuide.Location("get_location");

    /// <summary>Shows a page of the game guide. An empty `menuID` opens the first page.</summary>
    public static void Show(string? menuID, UIView.UIViewDelegate? callback)
        => gameGuide.Debug("Show").Call("show", menuID, UIView.Reply(gameGuide, GAME_GUIDE, callback));

    public static void SetViewConfiguration(GameGuideViewConfiguration configuration)
        => gameGuide.Configure(configuration, GAME_GUIDE);
}

public static class Review
{
    static readonly Kit review = new("Review", VERSION);

    public const string VERSION = "1.1.0.4000.1";
    public static int REVIEW => review.Location("getLocation");

    /// <summary>
    /// Passes no location, so the loop in `Rotate` runs zero times and only the JSON is sent.
    /// </summary>
    public static void SetViewConfiguration(ReviewViewConfiguration configuration) => review.Configure(configuration);
}

/// <summary>Shows the web page with a given address inside the game.</summary>
public static class CommonWebView
{
    static readonly Kit commonWebView = new("CommonWebView", VERSION,
        () => WebViewKit.Rotate(new CommonWebViewConfiguration(), COMMON_WEBVIEW));

    public const string VERSION = "1.3.0.4000.2";
    public static int COMMON_WEBVIEW => commonWebView.Location("getLocation");

    /// <summary>
    /// Sends no configuration and leaves the rotation of `COMMON_WEBVIEW` as it was last set, be it
    /// by the kit's default or by the overload below.
    /// </summary>
    public static void Show(string? url, UIView.UIViewDelegate? callback)
        => commonWebView.Debug("Show").Call("show", url, UIView.Reply(commonWebView, COMMON_WEBVIEW, callback));

    public static void Show(string? url, CommonWebViewConfiguration configuration, UIView.UIViewDelegate? callback)
    {
        commonWebView.Debug("Show");
        // Set before the page is requested, so that the rotation is in place when it opens.
        // Nothing here restores the earlier value afterwards, so it also holds for a later `Show`
        // without a configuration.
        WebViewKit.Rotate(configuration, COMMON_WEBVIEW);
        commonWebView.Call("show", url, configuration.ToJsonString(), UIView.Reply(commonWebView, COMMON_WEBVIEW, callback));
    }
}

public static class Notification
{
    static readonly Kit notification = new("Notification", VERSION);

    public const string VERSION = "1.0.0.4100";

    public static int GetNewNotificationCount(string serviceCode)
        => notification.Debug("GetNewNotificationCount").Ask<int>("getNewNotificationCount", serviceCode);
}

/// <summary>The SDK's page that asks whether to quit the game.</summary>
public static class Exit
{
    static readonly Kit exit = new("Exit", VERSION);

    public const string VERSION = "1.0.0.4000";
    /// <summary>
    /// Read with `Field`, by the name of a constant, where most other classes here name a getter
    /// for `Location`.
    /// </summary>
    public static int EXIT => exit.Field("EXIT");
}

public static class TermsOfService
{
    static readonly Kit termsOfService = new("TermsOfService", VERSION);

    public const string VERSION = "1.1.0.4000";
    public static int TERMS_OF_SERVICE => termsOfService.Field("TERMS_OF_SERVICE");
    public static int LOCATION_INFO => termsOfService.Field("LOCATION_INFO");
}

static class WebViewKit
{
    /// <summary>
    /// The rotation is handled on the C# side, per location, while the kit receives the whole
    /// configuration. The caller must list each location concerned, since the kit's pages aren't
    /// worked out here.
    /// </summary>
    public static void Configure(this Kit kit, ViewConfiguration configuration, params ReadOnlySpan<int> locations)
    {
        kit.Debug("SetViewConfiguration");
        Rotate(configuration, locations);
        kit.Call("setViewConfiguration", configuration.ToJsonString());
    }

    /// <summary>
    /// Applies the one `UseRotation` value to each location: with false and the two pages of
    /// `Notice`, both are set to false. An empty list changes nothing.
    /// </summary>
    public static void Rotate(ViewConfiguration configuration, params ReadOnlySpan<int> locations)
    {
        foreach (var location in locations)
            UIViewRotation.Instance.SetRotation(location, configuration.UseRotation);
    }
}
