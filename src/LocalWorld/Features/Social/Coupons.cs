using RC;

namespace Larkfield.LocalWorld;

/// <summary>Remembers whether the player has got the gift for a coupon. Each player gets only one, because the server
/// can't verify a coupon's number: only the publisher does that.</summary>
[Saved("coupons")]
public sealed class Coupons : PlayerState
{
    public bool HasGift { get; set; }

    // Sends the gift for a coupon by mail. Does nothing if `atLogin` is "Y": a client may also ask after each login, without
    // a coupon.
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
