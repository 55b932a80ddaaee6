namespace Larkfield.LocalWorld;

/// <summary>An item that has been taken out of a bag to be sold on the market or sent by mail. Gear keeps its level,
/// tier, fusion and random options.</summary>
public sealed class Parcel
{
    public Item Item { get; init; } = new();

    /// <summary>The random stat bonuses of `Item`. Each bonus is stored as an item of its own.</summary>
    public List<Item> Options { get; init; } = [];
}

public sealed partial class Bag
{
    /// <summary>Takes `count` pieces of an item out of the bag, as a `Parcel` that can be sold on the market or sent by
    /// mail. Crystals in the item's sockets go back into the bag.</summary>
    public Parcel Pack(Item item, int count)
    {
        var options = item.Slots.Where(slot => slot.Index < 0).Select(slot => Find(slot.HeldSeq)).OfType<Item>();
        var parcel = new Parcel { Item = Copy(item, item.Seq, count), Options = [.. options.Select(held => Copy(held, held.Seq, 1))] };
        parcel.Item.Slots.AddRange(item.Slots.Select(slot => Copy(slot, slot.Seq, item.Seq, slot.Index < 0 ? slot.HeldSeq : 0)));
        Remove(item, count);
        return parcel;
    }

    public bool HasRoomFor(Parcel parcel, int heroIdx)
    {
        var row = RowOf(parcel.Item);
        var (size, held) = (StackSize(row), row.IsStack ? Loose(row.ITEM_IDX, heroIdx).FirstOrDefault()?.Count ?? 0 : 0);
        return SlotsFor((long)held + parcel.Item.Count, size) - SlotsFor(held, size)
            // In an overfull bag, the number of free slots is negative. Items that need no new slot still fit.
            <= Math.Max(0, FreeSlots(PlaceOf(row, heroIdx)));
    }

    /// <summary>Puts a parcel's item into a hero's bag. The caller must check for room. The item gets a new `Seq`,
    /// because it may return to a client that has recorded the old one as deleted.</summary>
    public void Unpack(Parcel parcel, int heroIdx)
    {
        var row = RowOf(parcel.Item);
        if (row.IsStack && Loose(row.ITEM_IDX, heroIdx).FirstOrDefault() is { } stack)
        {
            stack.Count = checked(stack.Count + parcel.Item.Count);
            stack.ChangedAt = Stamp();
            return;
        }
        var item = Add(parcel.Item, parcel.Item.Count);
        var keys = parcel.Options.ToDictionary(option => option.Seq, option =>
        {
            var held = Add(option, 1);
            Move(held, isInUse: true, parentSeq: item.Seq);
            return held.Seq;
        });
        foreach (var slot in parcel.Item.Slots)
        {
            var copy = Copy(slot, Tx.NextSeq(), item.Seq, keys.GetValueOrDefault(slot.HeldSeq));
            copy.ChangedAt = Stamp();
            item.Slots.Add(copy);
        }

        Item Add(Item packed, int count)
        {
            var added = Copy(packed, Tx.NextSeq(), count);
            (added.HeroIdx, added.Place) = (heroIdx, PlaceOf(RowOf(packed), heroIdx));
            (added.PlacedAt, added.ChangedAt) = (Tx.Now, Stamp());
            Owned.Add(added);
            return added;
        }
    }

    // Copies an item without its sockets and options.
    static Item Copy(Item item, long seq, int count) => new()
    {
        Seq = seq, ItemIdx = item.ItemIdx, Count = count, HeroIdx = item.HeroIdx, Place = item.Place, Level = item.Level,
        Exp = item.Exp, Tier = item.Tier, MaxTier = item.MaxTier, Fusion = item.Fusion,
    };

    static ItemSlot Copy(ItemSlot slot, long seq, long itemSeq, long heldSeq)
        => new() { Seq = seq, ItemSeq = itemSeq, Index = slot.Index, Condition = slot.Condition, HeldSeq = heldSeq };
}
