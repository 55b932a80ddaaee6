using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>The items of all of a player's heroes, and what each hero wears. Use `player.Grant` and `player.Pay` to add
/// and remove items of the main hero. Get a single item with `Own`, or with `Spare` if it will be sold or used
/// up.</summary>
[Saved("bags")]
public sealed partial class Bag : PlayerState
{
    // The number of slots in a bag that has no row in the table USER_RESOURCE_TYPE.
    const int DefaultSlots = 100;

    // The number of removed items, and of removed slots, that are kept for the client. It is more than a full bag holds,
    // so only a client that never asks for changes misses one.
    const int MostRemoved = 2000;

    [JsonInclude] List<Item> Owned { get; set; } = [];
    [JsonInclude] List<Item> Gone { get; set; } = [];

    public IReadOnlyList<Item> Items => Owned;

    /// <summary>Items that are no longer in the bag, but whose removal hasn't been reported to the client
    /// yet.</summary>
    public IReadOnlyList<Item> Removed => Gone;

    /// <summary>The number of the last change in the bag. `Item.ChangedAt` refers to these numbers.</summary>
    public long LastChange { get; private set; }

    int MainHeroIdx => Player.MainHero?.HeroIdx ?? 0;

    public Item? Find(long seq) => Owned.Find(item => item.Seq == seq);
    public rk.Item RowOf(Item item) => Tx.Tables.Find<rk.Item>(item.ItemIdx) ?? new();

    /// <summary>Returns the item with this id. Throws a `CallError` unless it is in one of the main hero's
    /// bags.</summary>
    public Item Own(long seq) => Find(seq) is { Place: not Item.InUse } item && item.HeroIdx == MainHeroIdx
        ? item : throw new CallError(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT);

    /// <summary>Returns an item that can be sold or used up. Like `Own`, but also throws for locked and worn
    /// items.</summary>
    public Item Spare(long seq) => Own(seq) switch
    {
        { IsLocked: true } => throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO, "잠금된 장비는 사용할 수 없습니다."),
        var item when IsWorn(item) => throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO, "장착된 장비는 사용할 수 없습니다."),
        var item => item,
    };

    /// <summary>Returns the items that the client has selected to use up, except the one with the id `except`. Refuses
    /// the call if one of them must be kept, for example because it is locked. `counts` contains the count of each
    /// item: by its id under the key "", and by its ITEM_IDX under all other keys.</summary>
    public List<(Item Item, int Count)> Picked(Dictionary<string, Dictionary<long, int>> counts, long except = 0)
    {
        List<(Item Item, int Count)> picked =
        [
            .. from kind in counts
               from entry in kind.Value ?? []
               let seq = kind.Key == "" ? entry.Key : Loose(int.CreateSaturating(entry.Key)).FirstOrDefault()?.Seq ?? 0
               where except == 0 || seq != except
               select (Spare(seq), entry.Value),
        ];
        if (picked.Exists(entry => entry.Count < 1 || entry.Count > entry.Item.Count))
            throw new CallError(ERR_CODE_ITEM_NOT_ENOUGH);
        if (picked.DistinctBy(entry => entry.Item).Count() < picked.Count)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        return picked;
    }

    /// <summary>Returns how many items of this kind the main hero owns, not counting locked and worn ones.</summary>
    public long CountOf(int itemIdx) => Loose(itemIdx).Sum(item => (long)item.Count);

    /// <summary>Returns the number of free slots in a bag. Negative if the bag is overfull.</summary>
    public int FreeSlots(string place)
    {
        var slots = Tx.Tables.Find<rk.UserResourceType>(place) == null ? DefaultSlots : Player.Balance(place);
        // Items that new content has removed are shown nowhere, so they take no slot.
        return (int)(slots - Owned.Where(item => item.Place == place)
            .Sum(item => Tx.Tables.Find<rk.Item>(item.ItemIdx) is { } row ? SlotsFor(item.Count, StackSize(row)) : 0));
    }

    /// <summary>Whether the main hero's bag has room for these items. Also false if the tables don't contain the
    /// item.</summary>
    public bool HasRoomFor(Goods items) => Tx.Tables.Find<rk.Item>(items.Idx) is { } row && RoomFor(row) >= items.Amount;

    /// <summary>Returns the error for an item that doesn't fit. Pets, mounts and costumes have a bag of their own: the error
    /// names it, so that nobody enlarges the other one in vain.</summary>
    public CallError NoRoomFor(int itemIdx) => new(ERR_CODE_ITEM_NO_INVEN_SPACE,
        Tx.Tables.Find<rk.Item>(itemIdx)?.INVEN_TYPE == "COL" ? "컬렉션 인벤토리가 부족합니다." : null);

    /// <summary>Marks an item as changed. Must be called after changing its values, to update the client and, if the
    /// item is worn, the hero in battle.</summary>
    public void Changed(Item item)
    {
        item.ChangedAt = Stamp();
        if (IsWorn(item))
            Player.RefreshSheet();
    }

    /// <summary>Creates an item for the main hero, with its sockets and random options. Works even if the bag is full,
    /// and raises no event.</summary>
    public Item Create(rk.Item row) => Create(row, MainHeroIdx);

    /// <summary>Turns an item into the kind that `row` describes. It keeps its id, level, tier, fusion and crystals,
    /// and stays equipped. If the new kind has more sockets or random options, they are added.</summary>
    public void Transform(Item item, rk.Item row)
    {
        item.ItemIdx = row.ITEM_IDX;
        AddSockets(item, row);
        AddOptions(item, row);
        Changed(item);
    }

    /// <summary>Reduces an item's count. At 0 the item is removed, and its crystals return to the bag even if that is
    /// full.</summary>
    public void Remove(Item item, int count)
    {
        if (count < 1 || count > item.Count)
            throw new CallError(ERR_CODE_ITEM_NOT_ENOUGH);
        item.Count -= count;
        item.ChangedAt = Stamp();
        if (item.Count > 0)
            return;
        RemoveSlots(item, _ => true);
        Owned.Remove(item);
        Gone.Add(item);
        Gone.RemoveRange(0, Math.Max(0, Gone.Count - MostRemoved));
        if (Worn.RemoveAll(worn => worn.ItemSeq == item.Seq) > 0)
            Player.RefreshSheet();
    }

    /// <summary>Forgets the removed items whose removal the client already knows about: those changed no later than
    /// `seen`.</summary>
    internal void ForgetRemoved(long seen) => Gone.RemoveAll(item => item.ChangedAt <= seen);

    /// <summary>Removes items of a kind, starting with the lowest fusion, tier and level. Locked and worn items are
    /// skipped. If there aren't enough, removes fewer.</summary>
    internal void Take(int itemIdx, long count)
    {
        foreach (var item in Loose(itemIdx).OrderBy(item => (item.Fusion, item.Tier, item.Level)).ToArray()
            .TakeWhile(_ => count > 0))
        {
            var taken = (int)Math.Min(count, item.Count);
            Remove(item, taken);
            count -= taken;
        }
    }

    [Grants(Goods.ItemType)]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        var row = player.Tx.Tables.Find<rk.Item>(goods.Idx) ?? throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO);
        return player.Get<Bag>().Stow(row, goods.Amount, isLimited: whenFull != WhenFull.Exceed);
    }

    // Adds items to the main hero's bag and returns how many were added. With `isLimited`, stops when the bag is full.
    long Stow(rk.Item row, long count, bool isLimited)
    {
        var stack = StackOf(row);
        var held = stack?.Count ?? 0;
        var given = (int)Math.Min(isLimited ? Math.Min(count, RoomFor(row)) : count, int.MaxValue - held);
        if (!row.IsStack)
            for (var i = 0; i < given; i++)
                Create(row);
        else if (given > 0)
        {
            stack ??= Create(row);
            stack.Count = held + given;
            stack.ChangedAt = Stamp();
        }
        return given;
    }

    Item? StackOf(rk.Item row) => row.IsStack ? Loose(row.ITEM_IDX).FirstOrDefault() : null;

    // Returns how many more items of a kind fit into the bag, including the space left in their stack.
    long RoomFor(rk.Item row)
    {
        var (size, held) = (StackSize(row), StackOf(row)?.Count ?? 0);
        return (SlotsFor(held, size) + Math.Max(0, FreeSlots(PlaceOf(row, MainHeroIdx)))) * size - held;
    }

    Item Create(rk.Item row, int heroIdx)
    {
        var item = new Item
        {
            Seq = Tx.NextSeq(), ItemIdx = row.ITEM_IDX, HeroIdx = heroIdx, Place = PlaceOf(row, heroIdx), PlacedAt = Tx.Now,
            MaxTier = RollMaxTier(row), ChangedAt = Stamp(),
        };
        Owned.Add(item);
        AddSockets(item, row);
        AddOptions(item, row);
        return item;
    }

    // Draws the maximum tier that a new item can reach, using the weights in TIER_RATE.
    int RollMaxTier(rk.Item row)
    {
        if (Tx.Tables.Find<rk.TierRate>(row.TIER_RATE_SEQ) is not { } rate)
            return 0;
        int[] weights =
        [
            rate.VALUE_0, rate.VALUE_1, rate.VALUE_2, rate.VALUE_3, rate.VALUE_4, rate.VALUE_5, rate.VALUE_6, rate.VALUE_7,
            rate.VALUE_8, rate.VALUE_9, rate.VALUE_10, rate.VALUE_11, rate.VALUE_12, rate.VALUE_13, rate.VALUE_14, rate.VALUE_15,
        ];
        return Tx.Chance.Pick([.. Enumerable.Range(0, weights.Length)], limit => weights[limit]);
    }

    // Returns the items of a kind in the hero's bag that are neither locked nor worn.
    IEnumerable<Item> Loose(int itemIdx) => Loose(itemIdx, MainHeroIdx);

    IEnumerable<Item> Loose(int itemIdx, int heroIdx)
        => Owned.Where(item => item.ItemIdx == itemIdx && item.HeroIdx == heroIdx && item.Place != Item.InUse
            && !item.IsLocked && !IsWorn(item));

    static string PlaceOf(rk.Item row, int heroIdx) => $"{row.INVEN_TYPE}_{heroIdx}";
    static int StackSize(rk.Item row) => row.IsStack ? Math.Max(1, row.STACK_CNT) : 1;
    static long SlotsFor(long count, int stackSize) => (count + stackSize - 1) / stackSize;

    // Moves a crystal, random option or rune from the bag to an item or hero, or back.
    void Move(Item item, bool isInUse, long parentSeq = 0, long heroSeq = 0)
    {
        item.Place = isInUse ? Item.InUse : PlaceOf(RowOf(item), item.HeroIdx);
        (item.ParentSeq, item.HeroSeq, item.PlacedAt, item.ChangedAt) = (parentSeq, heroSeq, Tx.Now, Stamp());
    }

    // Returns a unique time stamp for a change in the bag, and makes the client load the bag again.
    long Stamp()
    {
        if (Tx is not Call call || call.UserSeq != Key || !call.Method.StartsWith("item.", StringComparison.Ordinal))
            Player.Push(new("INVEN_UPDATE"), topic: "INVEN_UPDATE");
        return LastChange = Math.Max(Tx.Now, LastChange + 1);
    }
}
