namespace Larkfield.LocalWorld;

/// <summary>Computes how a hero's items affect stats, battle power and appearance.</summary>
public static class Gear
{
    /// <summary>Returns an item's contribution to battle power. It grows with level, tier and fusion.</summary>
    public static int ScoreOf(Tables tables, Item item)
    {
        if (tables.Find<rk.Item>(item.ItemIdx) is not { EQUIP_SCORE: not 0 and var score } row)
            return 0;
        if (item is { Level: 1, Tier: 0, Fusion: 0 })
            return score;
        var bonuses = new ItemBonuses(tables.Setting);
        return score + bonuses.OfLevel(row.TAB_TYPE, item.Level, score) + bonuses.OfTier(row.ITEM_TYPE, item.Tier, score)
            + bonuses.OfFusion(row.TAB_TYPE, item.Fusion, score);
    }

    /// <summary>Returns the part of a hero's battle power that comes from items.</summary>
    public static int Score(Player player, Hero hero) => Groups(player, hero)
        .Sum(group => group.Sum(item => ScoreOf(player.Tx.Tables, item)) + SetSteps(player, group).Sum(step => step.EQUIP_SCORE));

    /// <summary>Returns all items that affect the hero's stats, in two groups: first the equipment with its crystals
    /// and random options, and the runes; then skins, pet and ride. The bonus for wearing several pieces of an item set
    /// only counts pieces of the same group.</summary>
    public static List<Item>[] Groups(Player player, Hero hero)
    {
        var bag = player.Read<Bag>();
        return [[.. WithHeld(bag.ActiveSet(hero)), .. bag.RunesOf(hero)], [.. WithHeld(Bag.CollectionSet)]];

        IEnumerable<Item> WithHeld(int set) => bag.WornIn(hero, set).SelectMany(worn => bag.HeldBy(worn).Prepend(worn));
    }

    /// <summary>Returns the set bonuses that these items give. If they reach several bonuses of the same set, returns
    /// only the one for the most pieces, and those with ACCUMULATE_YN = "Y".</summary>
    public static IEnumerable<rk.ItemSetEffect> SetSteps(Player player, List<Item> items)
        => from set in items.CountBy(item => player.Read<Bag>().RowOf(item).ITEM_SET_EFFECT_IDX)
           let reached = player.Tx.Tables.Where((rk.ItemSetEffect step) => step.ITEM_SET_EFFECT_IDX, set.Key)
               .Where(step => step.CNT <= set.Value).OrderBy(step => step.CNT).ToList()
           from step in reached
           where step.ACCUMULATE_YN == "Y" || step == reached[^1]
           select step;

    /// <summary>If the goods are gear for another hero's class, returns the equivalent for the main hero's class.
    /// Returns all other goods unchanged.</summary>
    public static Goods Fitted(Player player, Goods goods)
    {
        var (tables, heroIdx) = (player.Tx.Tables, player.MainHero?.HeroIdx ?? 0);
        if (goods.Type != Goods.ItemType || tables.Find<rk.Item>(goods.Idx) is not { } row || row.Fits(heroIdx))
            return goods;
        var own = tables.Where((rk.Item other) => other.ITEM_GROUP_IDX, row.ITEM_GROUP_IDX)
            .FirstOrDefault(other => other.ITEM_TYPE == row.ITEM_TYPE && other.OWN_HERO_IDX == heroIdx);
        return own == null ? goods : goods with { Idx = own.ITEM_IDX };
    }

    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        var (bag, hero) = (player.Read<Bag>(), wanted.Hero);
        var bonuses = new ItemBonuses(player.Tx.Tables.Setting);
        foreach (var group in Groups(player, hero))
        {
            foreach (var item in group)
                wanted.Sums.AddItem(bag.RowOf(item), bag.RowOf(item).TAB_TYPE, item.Level, item.Tier, item.Fusion, bonuses);
            foreach (var step in SetSteps(player, group))
                wanted.Sums.Add(step.STAT_IDX, step.VALUE);
        }
        var shown = bag.Wearings.Where(worn => worn.HeroSeq == hero.Seq && worn is { Set: Bag.CollectionSet, IsHidden: false })
            .Select(worn => bag.RowOf(bag.Find(worn.ItemSeq)!)).ToList();
        var looks = Looks(player, hero, shown.FindAll(row => row.IS_SKIN));
        wanted.Changes.Add(sheet => sheet with { Gear = [.. looks, .. wanted.ExtraLooks], Pet = ModelOf("PET"), Ride = ModelOf("RIDE") });
        Prologue.AddBorrowed(player, wanted);   // covers his own

        int ModelOf(string type) => shown.Find(row => row.ITEM_TYPE == type)?.USE_IDX ?? 0;
    }

    // Returns the ITEM_IDX of each part of the hero's visible outfit: the skin, otherwise the gear, otherwise the
    // class's default. A weapon of a high tier adds an effect.
    static int[] Looks(Player player, Hero hero, List<rk.Item> skins)
    {
        var bag = player.Read<Bag>();
        var row = player.Tx.Tables.Find<rk.Hero>(hero.HeroIdx) ?? new();
        var gear = bag.WornIn(hero, bag.ActiveSet(hero)).ToList();
        var worn = gear.ConvertAll(bag.RowOf);
        var tier = gear.Find(item => bag.RowOf(item).ITEM_TYPE == "WEAPON")?.Tier;   // null if the hero wears no weapon
        var tierEffect = player.Tx.Tables.Where((rk.WeaponEff effect) => effect.HERO_IDX, hero.HeroIdx)
            .Where(effect => effect.TYPE == "TIER" && effect.VALUE <= tier).MaxBy(effect => effect.PRIORITY);
        (string Type, string CoveredBy, int Default)[] parts =
        [
            ("WEAPON", "SKIN_WEAPON", row.DEFAULT_WEAPON_IDX), ("BODY", "SKIN_BODY", row.DEFAULT_BODY_IDX),
            ("HAND", "SKIN_BODY", row.DEFAULT_HAND_IDX), ("LEG", "SKIN_BODY", row.DEFAULT_LEG_IDX),
        ];
        return
        [
            .. from part in parts
               where !skins.Exists(skin => skin.ITEM_TYPE == part.CoveredBy)
               select worn.Find(gear => gear.ITEM_TYPE == part.Type)?.ITEM_IDX ?? part.Default,
            .. skins.Select(skin => skin.ITEM_IDX),
            .. tierEffect == null ? Array.Empty<int>() : [tierEffect.NAME_IDX],
        ];
    }
}
