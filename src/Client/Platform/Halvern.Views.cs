using HalvernS;

namespace Larkfield;

// Web pages of the publisher.
public partial class Halvern
{
    const int FAKEAD_PROMOTION = 100;

    // Returns a callback for one of the publisher's web pages. It logs when the page opens, closes or fails, and calls
    // `cb` once, at the first of the states in `answering`.
    static UIView.UIViewDelegate Report(string view, Action? cb, params UIViewState[] answering) => state =>
    {
        EngineLog.Info($"[Halvern] {view} {state}");
        if (!answering.Contains(state))
            return;
        var answer = cb;
        cb = null;
        answer?.Invoke();
    };

    static readonly UIView.UIViewDelegate onCustomerSupport = Report("CustomerSupport", null),
        onWebView = Report("WebView", null);

    /// <summary>Shows the terms of service. The first-run log is only sent if the page really appeared, because players
    /// who have already agreed don't see it.</summary>
    public void ShowTermsOfService(Action? success, Action? failed)
    {
        KeyValueStore.Set("LogFirst", 1);
        UIView.Show(TermsOfService.TERMS_OF_SERVICE, state =>
        {
            EngineLog.Info($"[Halvern] TermsOfService {state}");
            if (state == UIViewState.OPENED)
                KeyValueStore.Set("LogFirst", 0);
            if (state is not (UIViewState.CLOSED or UIViewState.FAILED))
                return;
            if (state == UIViewState.CLOSED)
                LogFirst();
            var answer = state == UIViewState.CLOSED ? success : failed;
            success = failed = null;
            answer?.Invoke();
        });
    }

    /// <summary>Shows the notice that the publisher displays at the start of the game. `location` has no
    /// effect.</summary>
    public void ShowNotice(int location, Action? cb)
        => UIView.Show(Notice.INTRO, Report("Notice", cb, UIViewState.CLOSED, UIViewState.FAILED));

    public void ShowPromotion(int location, Action? cb)
    {
        if (location == Promotion.MAIN && KeyValueStore.GetText("FAKEAD_YN") == "Y")
            location = FAKEAD_PROMOTION;
        UIView.Show(location, Report("Promotion", cb, UIViewState.CLOSED));
    }

    public void ShowCustomerSupport() => UIView.Show(CustomerSupport.HOME, onCustomerSupport);
    public void ShowReview(Action? cb)
        => UIView.Show(Review.REVIEW, Report("Review", cb, UIViewState.CLOSED, UIViewState.FAILED, UIViewState.REWARDED));
    public void ShowGameGuide(string? id, Action? cb) => GameGuide.Show(id, Report("GameGuide", cb, UIViewState.CLOSED));
    public void ShowWebView(string url) => CommonWebView.Show(url, onWebView);

    /// <summary>Asks whether to quit. The dialog itself ends the program, so `cb` isn't used.</summary>
    public void ShowExit(Action? cb) => UIView.Show(Exit.EXIT, null);

    public void ShowCoupon() => UIView.Show(Coupon.COUPON, state =>
    {
        EngineLog.Info($"[Halvern] Coupon {state}");
        if (state == UIViewState.REWARDED)
            VerifyReward();
    });

    // Asks the game server to check for rewards granted by the publisher.
    void VerifyReward()
    {
        if (Larkfield.Session.vsession is { } server && SDKManager.instance.OrNull()?.halvernIapMgr.Alive() == true)
            RC.reward.verify_reward(server, HalvernIAP.GetZone(), nPlayerId, HalvernIAP.GetMarketType(), "RM", "N",
                MainDataManager.OnReply<RC.reward.verify_reward_res>(reply =>
                {
                    EngineLog.Info($"[Halvern] verify_reward {reply.result}");
                    PopupManager.ToastAlert(L.T(reply.result ? "선물을 우편함으로 보냈습니다." : "이미 받은 선물입니다."), 3f);
                }));
    }
}
