using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

// The sockets and random options of gear. A random option is itself an `Item`, which a slot of the gear refers to, like
// the crystal in a socket.
public sealed partial class Bag
{
    [JsonInclude] List<ItemSlot> GoneSlots { get; set; } = [];

    /// <summary>Sockets and random options that were removed from items, kept here until the client knows about
    /// it.</summary>
    public IReadOnlyList<ItemSlot> RemovedSlots => GoneSlots;

    /// <summary>Forgets the removed sockets and random options that the client already knows about. `seen` is the
    /// number of the last change that the client knows.</summary>
    internal void ForgetRemovedSlots(long seen) => GoneSlots.RemoveAll(slot => slot.ChangedAt <= seen);

    /// <summary>Returns the item's crystals and random options.</summary>
    public IEnumerable<Item> HeldBy(Item item) => item.Slots.Select(slot => Find(slot.HeldSeq)).OfType<Item>();

    /// <summary>Returns the socket with this `Seq`. Throws a `CallError` unless it belongs to an item in one of the
    /// main hero's bags.</summary>
    public ItemSlot Socket(long seq)
    {
        var socket = Owned.SelectMany(item => item.Slots).FirstOrDefault(slot => slot.Seq == seq && slot.Index >= 0)
            ?? throw new CallError(ERR_CODE_CRYSTAL_INFO_ERR);
        Own(socket.ItemSeq);
        return socket;
    }

    public void PutCrystal(ItemSlot socket, Item crystal)
    {
        Move(crystal, isInUse: true, parentSeq: socket.ItemSeq);
        (socket.HeldSeq, socket.ChangedAt) = (crystal.Seq, Stamp());
        Changed(Own(socket.ItemSeq));
    }

    /// <summary>Moves a socket's crystal back to the bag. The caller must check that there is room.</summary>
    public void TakeCrystal(ItemSlot socket)
    {
        if (Find(socket.HeldSeq) is { } crystal)
            Move(crystal, isInUse: false);
        (socket.HeldSeq, socket.ChangedAt) = (0, Stamp());
        Changed(Own(socket.ItemSeq));
    }

    /// <summary>Replaces the item's random options with newly drawn ones. Draws again if that has changed nothing, because
    /// the player pays for a change; but some items can only have what they have.</summary>
    public void RollOptions(Item item)
    {
        const int Draws = 20;
        var (old, row) = (Options(), RowOf(item));
        for (var draw = 0; draw < Draws && Options().SequenceEqual(old); draw++)
        {
            RemoveSlots(item, slot => slot.Index < 0);
            AddOptions(item, row);
        }
        Changed(item);

        List<int> Options() => [.. item.Slots.Where(slot => slot.Index < 0).Select(slot => Find(slot.HeldSeq)?.ItemIdx ?? 0).Order()];
    }

    // Adds sockets up to a random number within the limits of the item's row.
    void AddSockets(Item item, rk.Item row)
    {
        if (row.C_SCK_CNT_MAX == 0)
            return;
        var count = Tx.Chance.Between(row.C_SCK_CNT_MIN, row.C_SCK_CNT_MAX);
        for (var index = item.Slots.Count(slot => slot.Index >= 0); index < count; index++)
            item.Slots.Add(new()
            {
                Seq = Tx.NextSeq(), ItemSeq = item.Seq, Index = index, ChangedAt = Stamp(),
                Condition = index == 0 ? "ALL" : row.C_SCK_GRADE ?? "ALL",   // The first socket accepts any crystal.
            });
    }

    // Adds random stat bonuses until the item has `RAND_OPT_CNT` of them. Each raises a different stat.
    void AddOptions(Item item, rk.Item row)
    {
        for (var count = item.Slots.Count(slot => slot.Index < 0); count < row.RAND_OPT_CNT; count++)
        {
            var taken = HeldBy(item).Select(RowOf).Where(held => held.ITEM_GROUP_IDX == row.RAND_OPT_IDX).Select(StatOf).ToList();
            var choices = Tx.Tables.Where((rk.Item choice) => choice.ITEM_GROUP_IDX, row.RAND_OPT_IDX)
                .Where(choice => choice.GRADE <= row.GRADE && choice.GRADE >= row.GRADE - 2
                    && !taken.Contains(StatOf(choice))).ToList();
            if (choices.Count == 0)
                return;
            var option = Create(Tx.Chance.Pick(choices), item.HeroIdx);
            Move(option, isInUse: true, parentSeq: item.Seq);
            item.Slots.Add(new()
            {
                Seq = Tx.NextSeq(), ItemSeq = item.Seq, Index = -1 - count, HeldSeq = option.Seq, ChangedAt = Stamp()
            });
        }

        static int StatOf(rk.Item option) => option.ITEM_OPTION_LIST?.FirstOrDefault()?.ITEM_OPT_TYPE_IDX ?? 0;
    }

    // Removes slots of an item. Crystals go back to the bag; random options are deleted.
    void RemoveSlots(Item item, Predicate<ItemSlot> which)
    {
        foreach (var slot in item.Slots.FindAll(which))
        {
            if (Find(slot.HeldSeq) is { } held)
            {
                if (slot.Index < 0)
                    Remove(held, 1);
                else
                    Move(held, isInUse: false);
            }
            slot.ChangedAt = Stamp();
            item.Slots.Remove(slot);
            GoneSlots.Add(slot);
        }
        GoneSlots.RemoveRange(0, Math.Max(0, GoneSlots.Count - MostRemoved));
    }
}
