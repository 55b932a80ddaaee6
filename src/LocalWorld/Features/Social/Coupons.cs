using RC;

namespace Larkfield.LocalWorld;

/// <summary>The publisher's coupon. The world can't ask the publisher whether a number was right, so nobody gets the
/// gift twice.</summary>
[Saved("coupons")]
public sealed class Coupons : PlayerState
{
    public bool HasGift { get; set; }

    // Gives the gift of a coupon. The client also asks after each sign-in (`atLogin`), when there is none.
    [Handler]
    static reward.verify_reward_res SendGift(Call call, string zone, string pid, string store, string kind, string atLogin)
    {
        var coupons = call.Player.Get<Coupons>();
        if (atLogin == "Y" || coupons.HasGift)
            return default;
        coupons.HasGift = true;
        call.Player.Mailbox().Send(new()
        {
            From = "등불 우체국", Text = "쿠폰 번호가 맞았어요. 맞은 사람도 조금 놀랐답니다.", Goods = new("GEM", 100),
        });
        return new() { _0 = true };
    }
}
