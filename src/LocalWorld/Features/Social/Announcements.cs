using static Larkfield.RkMessages;

namespace Larkfield.LocalWorld;

/// <summary>Announces in the chat to all players when somebody gets a rare item. A click on the item's name shows the
/// item.</summary>
static class Announcements
{
    /// <summary>Announces to all players what somebody has done with an item. `code` selects the client's message. Its
    /// placeholders are filled with the player's name, the item's name and `last`.</summary>
    public static void Tell(Player player, int code, rk.Item item, string last) => player.Tx.PushToAll(new("ST")
    {
        IntValue = code, StringValue = $"{player.Name},[url=ITEM_{item.ITEM_IDX}]{NameOf(item)}[/url],{last}",
    });

    /// <summary>Returns an item's name without its prefix in brackets, as in "[명품] 첫 아침의 검" ("[masterpiece] sword of
    /// the first morning"), because the messages add their own brackets.</summary>
    public static string NameOf(rk.Item item) => item.ITEM_NAME is ['[', ..] name
        ? name[(name.IndexOf(']', StringComparison.Ordinal) + 1)..].TrimStart() : item.ITEM_NAME ?? "";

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
