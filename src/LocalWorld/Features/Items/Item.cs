namespace Larkfield.LocalWorld;

/// <summary>One thing that a player owns: a piece of gear, or all that a bag holds of a stackable kind.
/// After changing one, tell `Bag.Changed`.</summary>
public sealed class Item
{
    /// <summary>The `Place` of crystals in sockets, of random options and of worn runes.</summary>
    public const string InUse = "USE";

    public long Seq { get; init; }

    /// <summary>The item's row in ITEM. `Bag.Transform` changes it.</summary>
    public int ItemIdx { get; set; }

    /// <summary>How many there are. A stack with more than a slot holds fills several slots.</summary>
    public int Count { get; set; } = 1;

    /// <summary>The HERO_IDX of the hero to whom the item belongs. A client is told only of its main hero's
    /// items.</summary>
    public int HeroIdx { get; set; }

    /// <summary>"INV_101"; "COL_101" for skins, pets and rides; or `InUse`. Worn gear stays in its bag.</summary>
    public string Place { get; set; } = "";

    /// <summary>The hero that wears this rune; 0 for none.</summary>
    public long HeroSeq { get; set; }

    /// <summary>The item in whose socket or option slot it sits; 0 for none.</summary>
    public long ParentSeq { get; set; }

    public int Level { get; set; } = 1;

    /// <summary>The experience gained since the present level began.</summary>
    public int Exp { get; set; }
    public int Tier { get; set; }
    public int MaxTier { get; set; }
    public int Fusion { get; set; }
    public bool IsLocked { get; set; }

    /// <summary>The item's sockets and random options.</summary>
    public List<ItemSlot> Slots { get; } = [];

    /// <summary>When the item last came to its place, in Unix seconds.</summary>
    public long PlacedAt { get; set; }

    /// <summary>A stamp in Unix seconds that grows with each change of the bag: the client asks for all that changed
    /// after the last stamp it saw.</summary>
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

    /// <summary>The crystal, or the item that stands for the option; 0 for none.</summary>
    public long HeldSeq { get; set; }
    public long ChangedAt { get; set; }
}
