using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>An item that a hero wears in an equipment set. `Part` is the body part, starting at 1; for gear, in the
/// order of `ItemDataManager.PartTypes`. Skins, the pet and the ride belong to set -1.</summary>
public sealed record Wearing(long HeroSeq, int Set, int Part, long ItemSeq)
{
    public bool IsHidden { get; set; }
}

/// <summary>Raised when the player has switched a hero to another equipment set.</summary>
public sealed record ChangedSet(int SetIdx) : Deed;

// The items that the heroes wear. An item can be in several equipment sets of the same hero.
public sealed partial class Bag
{
    public const int CollectionSet = ItemDataManager.CollectionSetting, FirstSet = 1;

    [JsonInclude] List<Wearing> Worn { get; set; } = [];

    // The active equipment set of each hero, by hero key. Heroes without an entry use the first set.
    [JsonInclude] Dictionary<long, int> ActiveSets { get; set; } = [];

    public IReadOnlyList<Wearing> Wearings => Worn;

    public int ActiveSet(Hero hero) => ActiveSets.GetValueOrDefault(hero.Seq, FirstSet);

    /// <summary>Whether a hero wears the item in any set.</summary>
    public bool IsWorn(Item item) => Worn.Exists(worn => worn.ItemSeq == item.Seq);

    public IEnumerable<Item> WornIn(Hero hero, int set)
        => Worn.Where(worn => worn.HeroSeq == hero.Seq && worn.Set == set).Select(worn => Find(worn.ItemSeq)!);

    public IEnumerable<Item> RunesOf(Hero hero) => Owned.Where(item => item.HeroSeq == hero.Seq);

    public void Activate(Hero hero, int set)
    {
        if (ExistingSet(set) == ActiveSet(hero))
            return;
        ActiveSets[hero.Seq] = ExistingSet(set);
        Player.Did(new ChangedSet(set));
        Player.RefreshSheet();
    }

    /// <summary>Equips an item. It replaces the item that the hero wears at the same body part in this set. `set` is
    /// ignored for skins, pets and rides.</summary>
    public void Wear(Hero hero, int set, Item item)
    {
        var row = RowOf(item);
        var part = row.IsCollection ? rk.UserItem.CollectionPartOf(row.ITEM_TYPE)
            : Array.IndexOf(ItemDataManager.PartTypes, row.ITEM_TYPE) + 1;
        if (part == 0 || row.AVAIL_EQUIP != "Y" || !row.Fits(hero.HeroIdx) || item.HeroIdx != hero.HeroIdx)
            throw new CallError(ERR_CODE_ITEM_CANT_EQUIP);
        set = row.IsCollection ? CollectionSet : ExistingSet(set);
        Worn.RemoveAll(worn => worn.HeroSeq == hero.Seq && worn.Set == set && worn.Part == part);
        Worn.Add(new(hero.Seq, set, part, item.Seq));
        Changed(item);
    }

    /// <summary>Unequips an item from one of the hero's equipment sets, or from all of them if `set` is null.</summary>
    public void TakeOff(Hero hero, int? set, Item item)
    {
        if (Worn.RemoveAll(worn => worn.HeroSeq == hero.Seq && worn.ItemSeq == item.Seq && (set == null || worn.Set == set)) == 0)
            throw new CallError(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT);
        Changed(item);
        Player.RefreshSheet();
    }

    /// <summary>Equips a rune, or returns it to the bag if `wearer` is null. The caller must check that there is
    /// room.</summary>
    public void MoveRune(Item rune, Hero? wearer)
    {
        Move(rune, isInUse: wearer != null, heroSeq: wearer?.Seq ?? 0);
        Player.RefreshSheet();
    }

    /// <summary>Creates the starting equipment for a hero's class and equips it.</summary>
    public void Dress(Hero hero)
    {
        var row = Tx.Tables.Find<rk.Hero>(hero.HeroIdx) ?? new();
        foreach (var itemIdx in (int[])[row.EQUIP_WEAPON_IDX, row.EQUIP_BODY_IDX, row.EQUIP_HAND_IDX, row.EQUIP_LEG_IDX])
            if (Tx.Tables.Find<rk.Item>(itemIdx) is { } gear)
                Wear(hero, FirstSet, Create(gear, hero.HeroIdx));
    }

    [OnDeed]
    static void DressNewHeroes(Player player, PlayerCreated deed) => player.Heroes.ForEach(player.Get<Bag>().Dress);

    int ExistingSet(int set) => set >= FirstSet && set <= Tx.Tables.Number("MAX_EQUIP_SET_CNT", FirstSet)
        ? set : throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
}
