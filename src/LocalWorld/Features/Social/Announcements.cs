using static Larkfield.RkMessages;

namespace Larkfield.LocalWorld;

/// <summary>Announces rare events to everybody in the chat. A tap on an item's name shows the item.</summary>
static class Announcements
{
    /// <summary>Announces that a player has got an item. `code` names one of the client's messages, with places for the
    /// player, the item and `last`.</summary>
    public static void Tell(Player player, int code, rk.Item item, string last) => player.Tx.PushToAll(new("ST")
    {
        IntValue = code, StringValue = $"{player.Name},[url=ITEM_{item.ITEM_IDX}]{item.ITEM_NAME}[/url],{last}",
    });

    [OnDeed]
    static void Tell(Player player, Gained deed)
    {
        if (deed is not { Goods: { Type: Goods.ItemType, Idx: var idx }, Origin.Kind: "SUMMON" }
            || player.Tx.Tables.Find<rk.Item>(idx) is not { ITEM_GRADE: "LEGENDARY" or "MYTHIC" } item)
            return;
        Tell(player, item.ITEM_GRADE == "MYTHIC" ? MSG_CODE_ITEM_SUMMON_GET_MYTHIC : MSG_CODE_ITEM_SUMMON_GET_LEGENDARY, item,
            LangUtil.Get_lul(item.ITEM_NAME));
    }
}
