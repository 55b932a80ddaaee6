namespace Larkfield.LocalWorld;

/// One thing that a player owns: a piece of gear, or all that a bag holds of a stackable kind.
/// After changing one, tell `Bag.Changed`.
public sealed class Item
{
    /// The place of a crystal in a socket, of a random option, and of a worn rune.
    public const string InUse = "USE";

    public long Seq { get; init; }

    /// `Bag.Transform` changes it.
    public int ItemIdx { get; set; }

    /// It may be more than a slot holds; the stack then fills several.
    public int Count { get; set; } = 1;

    /// The class of the hero whose it is. A client is told only of its main hero's items.
    public int HeroIdx { get; set; }

    /// "INV_101"; "COL_101" for skins, pets and rides; or `InUse`. Worn gear stays in its bag.
    public string Place { get; set; } = "";

    /// The hero that wears this rune; 0 for none.
    public long HeroSeq { get; set; }

    /// The item in whose socket or option slot it sits; 0 for none.
    public long ParentSeq { get; set; }

    public int Level { get; set; } = 1;

    /// From the beginning of the level.
    public int Exp { get; set; }
    public int Tier { get; set; }
    public int MaxTier { get; set; }
    public int Fusion { get; set; }
    public bool IsLocked { get; set; }

    /// Sockets and random options.
    public List<ItemSlot> Slots { get; } = [];

    /// Unix seconds: when it last came to its place.
    public long PlacedAt { get; set; }

    /// Unix seconds, but later for each change of the bag: the client asks for all that changed after the last it saw.
    public long ChangedAt { get; set; }
}

/// A socket of an item (`Index` from 0), or one of its random options (from -1 down).
public sealed class ItemSlot
{
    public long Seq { get; init; }
    public long ItemSeq { get; init; }
    public int Index { get; init; }

    /// Which crystals the socket takes: "ALL", or what `ItemGrades.SocketOf` gives for their grade.
    public string Condition { get; init; } = "";

    /// The crystal, or the item that stands for the option; 0 for none.
    public long HeldSeq { get; set; }
    public long ChangedAt { get; set; }
}
