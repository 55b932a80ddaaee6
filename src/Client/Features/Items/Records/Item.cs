using Larkfield;

namespace rk;

public partial class Item
{
    public bool IS_WEAPON => ItemProvider.IsWeapon(ITEM_TYPE);

    public bool IS_EQUIP_ITEM
        => ITEM_TYPE is "WEAPON" or "BODY" or "LEG" or "HAND" || ITEM_TYPE?.StartsWith("ACC_", StringComparison.Ordinal) == true;

    /// The affinity that one of these brings as a gift to the selected NPC.
    public int NPC_PT_WITHFAVER
        => MainDataProvider.getNpcProvider()?.SELECTED_NPC is { } npc && MainDataProvider.getCommunityProvider() is { } likes
            ? NPC_PT + likes.getFavorItemPt(npc.NPC_IDX, ITEM_IDX) + likes.getFavorItemTypePt(npc.NPC_IDX, ITEM_TYPE_IDX)
            : NPC_PT;

    /// The tab of the bag that shows the item.
    public string TAB_TYPE
    {
        get
        {
            if (string.IsNullOrEmpty(tabtype))
                tabtype = TabOf(ITEM_TYPE ?? "");
            return tabtype;
        }
    }

    static string TabOf(string type) => type switch
    {
        "BODY" or "LEG" or "HAND" => "ARMOR",
        _ when type.Contains("ACC_", StringComparison.Ordinal) => "ACCESSORY",
        _ when type.Contains("SKIN", StringComparison.Ordinal) => "SKIN",
        _ when type.Contains("RUNE", StringComparison.Ordinal) => "RUNE",
        _ when type.Contains("CRYSTAL", StringComparison.Ordinal) => "CRYSTAL",
        "BOX" or "POTION" or "TELEPORT" or "MEGAPHONE" or "REBIRTH" => "MATERIAL",
        _ => type,
    };
}
