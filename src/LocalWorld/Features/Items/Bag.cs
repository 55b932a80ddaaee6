using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// One stack, or one piece of gear, that a player owns. After changing one, tell `Bag.Changed`.
public sealed class Item
{
    public long Seq { get; init; }
    public int ItemIdx { get; init; }
    public int Count { get; set; } = 1;

    /// The hero's bag that it lies in: "INV_101", or "COL_101" for skins, pets and rides.
    public string Place { get; set; } = "";

    /// The hero that wears it; 0 for none.
    public long HeroSeq { get; set; }

    /// Unix seconds, but later for each change of the bag: the client asks for all that changed after the last it saw.
    public long ChangedAt { get; set; }
}

/// The items of all a player's heroes. They come and go by `player.Grant` and `player.Pay`, for the main hero.
[Saved("bags")]
public sealed class Bag : PlayerState
{
    /// Where no resource of the bag's name says how many slots it has.
    const int DefaultSlots = 100;

    [JsonInclude] List<Item> Owned { get; set; } = [];
    [JsonInclude] List<Item> Gone { get; set; } = [];

    public IReadOnlyList<Item> Items => Owned;

    /// What has gone since the login, for the client to learn of it.
    public IReadOnlyList<Item> Removed => Gone;
    public long LastChange { get; private set; }

    public Item? Find(long seq) => Owned.Find(item => item.Seq == seq);

    /// How many the main hero has and doesn't wear.
    public long CountOf(int itemIdx) => Loose(itemIdx).Sum(item => (long)item.Count);

    public int FreeSlots(string place)
    {
        var slots = Tx.Tables.Find<rk.UserResourceType>(place) == null ? DefaultSlots : Player.Balance(place);
        return (int)Math.Max(0, slots - Owned.Count(item => item.Place == place));
    }

    public void Changed(Item item) => item.ChangedAt = LastChange = Math.Max(Tx.Now, LastChange + 1);

    /// Takes from this very stack; the last one takes the stack away.
    public void Remove(Item item, int count)
    {
        if (count < 1 || count > item.Count)
            throw new CallError(ERR_CODE_ITEM_NOT_ENOUGH);
        item.Count -= count;
        Changed(item);
        if (item.Count == 0 && Owned.Remove(item))
            Gone.Add(item);
    }

    /// The smallest stacks go first.
    internal void Take(int itemIdx, long count)
    {
        foreach (var item in Loose(itemIdx).OrderBy(item => item.Count).ToArray().TakeWhile(_ => count > 0))
        {
            var taken = (int)Math.Min(count, item.Count);
            Remove(item, taken);
            count -= taken;
        }
        TellClient();
    }

    [Grants(Goods.ItemType)]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        var row = player.Tx.Tables.Find<rk.Item>(goods.Idx) ?? throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO);
        return player.Get<Bag>().Stow(row, goods.Amount, isLimited: whenFull != WhenFull.Exceed);
    }

    /// The client is about to load the whole list.
    [OnDeed]
    static void ForgetRemoved(Player player, SignedIn deed) => player.Get<Bag>().Gone.Clear();

    /// Fills up the stacks that are there, then free slots. Returns how many went in.
    long Stow(rk.Item row, long count, bool isLimited)
    {
        var (place, left) = (PlaceOf(row), count);
        var stackSize = row.STACK_TYPE == "STACK_NORMAL" ? Math.Max(1, row.STACK_CNT) : 1;
        foreach (var stack in Loose(row.ITEM_IDX).Where(item => item.Count < stackSize).TakeWhile(_ => left > 0))
            Fill(stack);
        for (var free = isLimited ? FreeSlots(place) : int.MaxValue; left > 0 && free > 0; free--)
        {
            Owned.Add(new() { Seq = Tx.NextSeq(), ItemIdx = row.ITEM_IDX, Count = 0, Place = place });
            Fill(Owned[^1]);
        }
        if (left < count)
            TellClient();
        return count - left;

        void Fill(Item stack)
        {
            var added = (int)Math.Min(left, stackSize - stack.Count);
            stack.Count += added;
            left -= added;
            Changed(stack);
        }
    }

    IEnumerable<Item> Loose(int itemIdx)
    {
        var place = Tx.Tables.Find<rk.Item>(itemIdx) is { } row ? PlaceOf(row) : null;
        return Owned.Where(item => item.ItemIdx == itemIdx && item.Place == place && item.HeroSeq == 0);
    }

    string PlaceOf(rk.Item row) => $"{row.INVEN_TYPE}_{Player.MainHero?.HeroIdx ?? 0}";

    void TellClient() => Player.Push(new("INVEN_UPDATE"), topic: "INVEN_UPDATE");
}
