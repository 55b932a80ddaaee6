using Larkfield;

namespace rk;

public partial class Item
{
    public bool IS_WEAPON => ItemProvider.IsWeapon(ITEM_TYPE);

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
