using static Larkfield.RkMessages;

namespace Larkfield.LocalWorld;

/// <summary>Announces rare successes at the forge: by a banner to everyone in the player's field, and in the chat to
/// all players.</summary>
static class ForgeNews
{
    // The lowest tier at which an upgraded item is announced to other players.
    const int LeastTier = 7;

    public static void Tell(Player player, string mode, Item made, rk.Item row)
    {
        var code = (mode, row.ITEM_GRADE) switch
        {
            ("GRADE", "LEGENDARY") => MSG_CODE_ITEM_UPGRADE_GRADE_LEGENDARY,
            ("GRADE", "MYTHIC") => MSG_CODE_ITEM_UPGRADE_GRADE_MYTHIC,
            ("TIER", "LEGENDARY") when made.Tier >= LeastTier => MSG_CODE_ITEM_UPGRADE_TIER_LEGENDARY,
            ("TIER", "MYTHIC") when made.Tier >= LeastTier => MSG_CODE_ITEM_UPGRADE_TIER_MYTHIC,
            ("MASTERPIECE", _) => MSG_CODE_ITEM_MASTERPIECE,
            _ => 0,
        };
        if (code == 0)
            return;
        var name = Announcements.NameOf(row);
        var news = new vq.VMsgBroadcastMessage
        {
            code = code, values = [player.Name, name, mode == "TIER" ? $"+{made.Tier}" : LangUtil.Get_lul(name)],
        };
        player.Order(hero => hero.Field.TellAll(news));
        Announcements.Tell(player, code, row, news.values[2]);
    }
}
