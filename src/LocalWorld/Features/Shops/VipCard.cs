using rk;

namespace Larkfield.LocalWorld;

/// <summary>The points that the player has earned by purchases since reaching the current VIP level.</summary>
[Saved("vip_cards")]
sealed class VipCard : PlayerState
{
    const int MoneyPerPoint = 10;

    public int Points { get; set; }

    /// <summary>Adds the VIP points for a purchase at this price. Raises the VIP level when there are enough
    /// points.</summary>
    public void Add(int money)
    {
        Points += money / MoneyPerPoint;
        Player.Push(new("USER_VIP_INFO_UPDATE"));
        while (PointsOf(Player.VipLevel) is { } needed && Points >= needed)
        {
            Points -= needed;
            Player.VipLevel++;
        }
    }

    // Returns the points that are needed for the next VIP level, or null at the highest.
    int? PointsOf(int level) => Tx.Tables.Where((LevelExp row) => (row.LVEXP_KEY, row.LEVEL), ("VIP", level)).FirstOrDefault()?.EXP;

    /// <summary>Sends the rewards of a VIP level by mail.</summary>
    public void SendRewards(int level)
    {
        foreach (var reward in Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("VIP", level)))
            Player.Mailbox().Send(new()
            {
                FromNpc = 3003, From = "두루", Text = $"멤버스 {level}등급이 되셨구려. 단골에게는 덤이 있소.",
                Goods = Goods.From(reward, Player.MainHero?.Level ?? 1),
            });
    }
}
