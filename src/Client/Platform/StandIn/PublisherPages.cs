using System.Text.Json.Nodes;
using HalvernS;

namespace Larkfield;

/// <summary>Simulates the SDK's pages. The game opens a page by its number, which it gets from a class of the SDK. The
/// layouts of the pages are in content/sdk. A page without a layout immediately reports that it was closed.</summary>
static class PublisherPages
{
    const string Motive = "com.halvern.motive.";
    const int Terms = 901, LocationTerms = 902, Guide = 501, WebPage = 701;

    static readonly (string Class, string Version, (string Method, int Number)[] Locations)[] kits =
    [
        ("HVGNoticeMotive", "1.2.0.4100", [("hvg_notice_get_intro", 201), ("hvg_notice_get_ingame", 202)]),
        ("HVGPromotionMotive", "1.2.0.4000", [("hvg_promotion_get_base", 1), ("hvg_promotion_get_upper", 20),
            ("hvg_promotion_get_main", 50),
            ("hvg_promotion_get_event", 51), ("hvg_promotion_get_etc", 52)]),
        ("HVGCouponMotive", "1.1.0.4000", [("hvg_coupon_get_location", 301)]),
        ("HVGCustomerSupportMotive", "1.2.0.4000", [("hvg_cs_get_home", 401), ("hvg_cs_get_faq", 402),
            ("hvg_cs_get_inquiry", 403),
            ("hvg_cs_get_guide", 404), ("hvg_cs_get_inquiryHistory", 405)]),
        ("HVGGameGuideMotive", "1.1.0.4000", [("hvg_gameGuide_get_location", Guide)]),
        ("HVGReviewMotive", "1.1.0.4000", [("hvg_review_getLocation", 601)]),
        ("HVGCommonWebViewMotive", "1.3.0.4000", [("hvg_commonWebView_getLocation", WebPage)]),
        ("HVGUIViewMotive", "1.0.0.4000", []),
    ];

    static readonly Dictionary<int, string> layouts = new()
    {
        [201] = "NoticePage", [202] = "NoticePage", [6] = "PromotionPage", [50] = "PromotionPage", [51] = "PromotionPage",
        [100] = "PromotionPage",
        [301] = "CouponPage", [401] = "SupportPage", [402] = "SupportPage", [403] = "SupportPage", [404] = "SupportPage",
        [405] = "SupportPage",
        [Guide] = "GuidePage", [601] = "ReviewPage", [WebPage] = "WebPage", [801] = "ExitPage", [Terms] = "TermsPage",
        [LocationTerms] = "TermsPage",
    };

    public static void Register()
    {
        foreach (var (name, version, locations) in kits)
            NativeClass.Register(Motive + name, new PageKit(version, locations.ToDictionary(l => l.Method, l => l.Number)));
        NativeClass.Register("com.halvern.uiview.Exit", new ExitClass());
        NativeClass.Register("com.halvern.uiview.TermsOfService", new TermsClass());
    }

    sealed class ExitClass
    {
        public readonly int EXIT = 801;
    }

    sealed class TermsClass
    {
        public readonly int TERMS_OF_SERVICE = Terms, LOCATION_INFO = LocationTerms;
    }

    sealed class PageKit(string version, Dictionary<string, int> locations) : INativeCalls
    {
        public object? Read(string field) => field == "VERSION" ? version : null;

        public object? Call(string method, ReadOnlySpan<object?> arguments)
        {
            if (locations.TryGetValue(method, out var number))
                return number;
            switch (method)
            {
                case "hvg_uiview_show": Show((int)arguments[0]!, "", (int)arguments[1]!); break;
                case "hvg_gameGuide_show": Show(Guide, (string?)arguments[0], (int)arguments[1]!); break;
                case "hvg_commonWebView_show": Show(WebPage, (string?)arguments[0], (int)arguments[^1]!); break;
                // With an empty reply, the game uses its own default settings.
                case var _ when method.EndsWith("_getDefaultValue", StringComparison.Ordinal): return "";
                // Sets how the publisher's pages look. The simulated pages always look the same, so there is nothing to
                // do.
                case var _ when method.EndsWith("_setViewConfiguration", StringComparison.Ordinal): break;
                default: throw new MissingMethodException($"The SDK's pages have no {method}");
            }
            return null;
        }
    }

    static void Show(int location, string? subject, int handler)
    {
        if (Answers.Take("hvg_uiview_show")?["states"] is JsonArray states)
            foreach (var state in states)
                Tell((UIViewState)(int)state!);
        else if (IsWanted(location) && PublisherPage.Open(layouts[location], subject, Tell, location) != null)
            Tell(UIViewState.OPENED);
        else
            Tell(UIViewState.CLOSED);

        void Tell(UIViewState state) => PublisherSdk.Send(handler, Reply.With(("uiviewState", (int)state)));
    }

    static bool IsWanted(int location) => layouts.ContainsKey(location)
        && !(location == Terms && PublisherSdk.State.termsAccepted)
        && !(PublisherSdk.State.joined == Today && news.Contains(location))
        && PublisherSdk.State.hiddenPages.GetValueOrDefault(location) != Today;

    // The numbers of the publisher's pages that contain advertisements. They aren't shown on a player's first day.
    static readonly int[] news = [201, 50, 100];

    static string Today => Clock.Now.ToString("yyyy-MM-dd");

    public static void HideToday(int location)
    {
        PublisherSdk.State.hiddenPages[location] = Today;
        PublisherSdk.State.Save();
    }

    public static void AcceptTerms(bool nightNotice)
    {
        PublisherSdk.State.termsAccepted = true;
        PublisherSdk.State.joined = Today;
        PublisherSdk.State.allowPush["nightNotice"] = nightNotice ? 1 : 2;
        PublisherSdk.State.Save();
    }
}
