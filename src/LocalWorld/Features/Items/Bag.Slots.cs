using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

// The sockets and random options of items. A random option is an item of its own, from the group that the gear's
// RAND_OPT_IDX names.
public sealed partial class Bag
{
    [JsonInclude] List<ItemSlot> GoneSlots { get; set; } = [];

    /// <summary>The removed slots that the client hasn't learnt of yet.</summary>
    public IReadOnlyList<ItemSlot> RemovedSlots => GoneSlots;

    /// <summary>Forgets removed slots: the client has seen all changes up to this stamp.</summary>
    internal void ForgetRemovedSlots(long seen) => GoneSlots.RemoveAll(slot => slot.ChangedAt <= seen);

    /// <summary>Returns the item's crystals and random options.</summary>
    public IEnumerable<Item> HeldBy(Item item) => item.Slots.Select(slot => Find(slot.HeldSeq)).OfType<Item>();

    /// <summary>Returns a socket by its key. Refuses the call unless it belongs to an item in one of the main hero's
    /// bags.</summary>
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

    /// <summary>Puts a socket's crystal back into the bag. The caller checks for room.</summary>
    public void TakeCrystal(ItemSlot socket)
    {
        if (Find(socket.HeldSeq) is { } crystal)
            Move(crystal, isInUse: false);
        (socket.HeldSeq, socket.ChangedAt) = (0, Stamp());
        Changed(Own(socket.ItemSeq));
    }

    /// <summary>Replaces the item's random options by new ones.</summary>
    public void RollOptions(Item item)
    {
        RemoveSlots(item, slot => slot.Index < 0);
        AddOptions(item, RowOf(item));
        Changed(item);
    }

    // Adds sockets until the item has as many as are drawn for its row.
    void AddSockets(Item item, rk.Item row)
    {
        if (row.C_SCK_CNT_MAX == 0)
            return;
        var count = Tx.Chance.Between(row.C_SCK_CNT_MIN, row.C_SCK_CNT_MAX);
        for (var index = item.Slots.Count(slot => slot.Index >= 0); index < count; index++)
            item.Slots.Add(new()
            {
                Seq = Tx.NextSeq(), ItemSeq = item.Seq, Index = index, ChangedAt = Stamp(),
                Condition = index == 0 ? "ALL" : row.C_SCK_GRADE ?? "ALL",   // the first takes any crystal
            });
    }

    // Adds random options until the item has as many as its row says. Each raises another stat, and is of the item's
    // grade or one of the two below it.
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
    }
}
