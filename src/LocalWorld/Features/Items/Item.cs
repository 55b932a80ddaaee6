namespace Larkfield.LocalWorld;

/// <summary>An item that a player owns, such as a piece of gear; a stackable kind has one `Item` for all of its pieces.
/// After changing it, call `Bag.Changed`.</summary>
public sealed class Item
{
    /// <summary>The value of `Place` for crystals in sockets, random options and worn runes.</summary>
    public const string InUse = "USE";

    public long Seq { get; init; }

    /// <summary>The item's row in ITEM. `Bag.Transform` changes it.</summary>
    public int ItemIdx { get; set; }

    /// <summary>How many pieces there are. They fill several slots of the bag if there are more than fit into
    /// one.</summary>
    public int Count { get; set; } = 1;

    /// <summary>The HERO_IDX of the hero to whom the item belongs. A client is told only of its main hero's
    /// items.</summary>
    public int HeroIdx { get; set; }

    /// <summary>The bag in which the item lies: "INV_101" for the hero 101, "COL_101" for skins, pets and rides, or
    /// `InUse`. Worn gear stays in its bag.</summary>
    public string Place { get; set; } = "";

    /// <summary>The key of the hero who wears this rune; 0 for none.</summary>
    public long HeroSeq { get; set; }

    /// <summary>The key of the item to which this crystal or random option belongs; 0 for none.</summary>
    public long ParentSeq { get; set; }

    public int Level { get; set; } = 1;

    /// <summary>The experience gained since the present level began.</summary>
    public int Exp { get; set; }
    public int Tier { get; set; }

    /// <summary>The highest tier that the item can reach.</summary>
    public int MaxTier { get; set; }
    public int Fusion { get; set; }
    public bool IsLocked { get; set; }

    /// <summary>The item's sockets and random options.</summary>
    public List<ItemSlot> Slots { get; } = [];

    /// <summary>When the item last came to its place, in Unix seconds.</summary>
    public long PlacedAt { get; set; }

    /// <summary>The stamp of the last change: Unix seconds, but higher for each change of the bag, even within one
    /// second. The client asks for all items with a stamp above the last one that it has seen.</summary>
    public long ChangedAt { get; set; }
}

/// <summary>A socket of an item (`Index` from 0), or one of its random options (from -1 down).</summary>
public sealed class ItemSlot
{
    public long Seq { get; init; }
    public long ItemSeq { get; init; }
    public int Index { get; init; }

    /// <summary>Which crystals the socket takes: "ALL", or what `ItemGrades.SocketOf` gives for their grade.</summary>
    public string Condition { get; init; } = "";

    /// <summary>The key of the crystal, or of the item that represents the random option; 0 for none.</summary>
    public long HeldSeq { get; set; }
    public long ChangedAt { get; set; }
}
