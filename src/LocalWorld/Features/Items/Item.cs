namespace Larkfield.LocalWorld;

/// <summary>An item that a player owns. A stackable item has one `Item` with a `Count`. Call `Bag.Changed` after
/// changing it.</summary>
public sealed class Item
{
    /// <summary>The value of `Item.Place` for equipped runes, and for crystals and random options inside another
    /// item.</summary>
    public const string InUse = "USE";

    public long Seq { get; init; }

    /// <summary>The id of the item's row in the table ITEM. Changed by `Bag.Transform`.</summary>
    public int ItemIdx { get; set; }

    /// <summary>The number of pieces. If they exceed the stack size, they take up several slots of the bag.</summary>
    public int Count { get; set; } = 1;

    /// <summary>The HERO_IDX of the item's owner. A client only receives the items of its main hero.</summary>
    public int HeroIdx { get; set; }

    /// <summary>The name of the bag that contains the item, for example "INV_101" for the hero 101. It is `InUse` for
    /// equipped runes, and for crystals and random options inside another item.</summary>
    public string Place { get; set; } = "";

    /// <summary>The key of the hero who has equipped this rune. 0 if there is none.</summary>
    public long HeroSeq { get; set; }

    /// <summary>The `Seq` of the item that contains this crystal or random option. 0 if there is none.</summary>
    public long ParentSeq { get; set; }

    public int Level { get; set; } = 1;

    /// <summary>The experience gained since the item reached its current level.</summary>
    public int Exp { get; set; }
    public int Tier { get; set; }

    /// <summary>The highest tier that the item can reach.</summary>
    public int MaxTier { get; set; }
    public int Fusion { get; set; }
    public bool IsLocked { get; set; }

    /// <summary>The item's sockets and random options.</summary>
    public List<ItemSlot> Slots { get; } = [];

    /// <summary>When the item was put into its current `Place`, in Unix seconds.</summary>
    public long PlacedAt { get; set; }

    /// <summary>A number that increases with each change in the bag. The client requests all items whose number is
    /// higher than the last one it knows.</summary>
    public long ChangedAt { get; set; }
}

/// <summary>A socket of an item (`Index` 0 and up), or one of its random options (`Index` -1 and down).</summary>
public sealed class ItemSlot
{
    public long Seq { get; init; }
    public long ItemSeq { get; init; }
    public int Index { get; init; }

    /// <summary>Which crystals fit into the socket: "ALL", or only those with a certain grade. `ItemGrades.SocketOf`
    /// returns the value for a grade.</summary>
    public string Condition { get; init; } = "";

    /// <summary>The id of the item in this slot: a crystal, or a random option, which is stored as an item too. 0 if
    /// the slot is empty.</summary>
    public long HeldSeq { get; set; }
    public long ChangedAt { get; set; }
}
