using System.Globalization;

namespace Larkfield.LocalWorld;

/// <summary>The player has used the forge, with or without success. `Mode` is that of the screen, such as "LEVELUP",
/// "TIER" or "RUNE". `ItemIdx` is what the item is now.</summary>
public sealed record Forged(string Mode, int ItemIdx, bool Succeeded) : Deed;

/// <summary>What the forge's calls share: the item to be forged, its recipes, and the settings for prices and
/// limits.</summary>
sealed class Smithy(Call call, Item target)
{
    public Smithy(Call call, long seq) : this(call, call.Player.Get<Bag>().Own(seq)) { }

    public Item Target => target;
    public Bag Bag => call.Player.Get<Bag>();
    public rk.Item Row => Bag.RowOf(target);

    public int TopLevel => call.Tables.Number("ITEM_LEVELUP_MAX");
    public int TopGrade => call.Tables.Number("SMELT_ITEM_MAX_GRADE");

    /// <summary>Whether the target's own limit lets its tier rise. A `MaxTier` up to BASE_MAX_TIER_VALUE stands for no
    /// limit.</summary>
    public bool HasTierRoom => target.Tier < target.MaxTier || target.MaxTier <= call.Tables.Number("BASE_MAX_TIER_VALUE");

    public static void Require(bool isSo, int errorCode)
    {
        if (!isSo)
            throw new CallError(errorCode);
    }

    /// <summary>Returns an entry of a setting that is a list of numbers, or 0 past its end.</summary>
    public float Listed(string setting, int index) => float.TryParse(
        call.Tables.Setting(setting)?.Split(',').ElementAtOrDefault(index), CultureInfo.InvariantCulture,
        out var value) ? value : 0;

    /// <summary>Returns the recipe of a type for an item or tier group, and its present tier or fusion. Null without
    /// one.</summary>
    public rk.Recipe? Recipe(string type, int key, int step) => call.Tables.Where((rk.Recipe recipe) => recipe.ITEM_IDX, key)
        .FirstOrDefault(recipe => recipe.RECIPE_TYPE == type && recipe.TIER == step);

    /// <summary>Returns the recipe that turns the target into another item: the target is its first material. Null
    /// without one.</summary>
    public rk.Recipe? RecipeFromTarget(string type) => call.Tables
        .Where((rk.Recipe recipe) => recipe.MATERIAL1_IDX, target.ItemIdx).FirstOrDefault(recipe => recipe.RECIPE_TYPE == type);

    /// <summary>Returns the target's row in the next grade, or refuses the call with this error when there is
    /// none.</summary>
    public rk.Item NextGrade(int errorCode) => RecipeFromTarget("GRADE") is { } recipe && Row.GRADE < TopGrade
        ? call.Tables.Get<rk.Item>(recipe.ITEM_IDX) : throw new CallError(errorCode);

    /// <summary>Returns the materials with these keys. Refuses the call unless each is a `Spare` item, and none is the
    /// target or named twice.</summary>
    public List<Item> Spares(params long[] seqs)
    {
        Require(seqs.Append(target.Seq).Distinct().Count() == seqs.Length + 1, ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        return [.. seqs.Select(Bag.Spare)];
    }

    /// <summary>Refuses the call if the story still needs one of these pieces of gear. What is made to be used up in the
    /// forge may always be.</summary>
    public void MustSpare(List<(Item Item, int Count)> materials)
    {
        foreach (var same in materials.Where(entry => !Bag.RowOf(entry.Item).IsStack).GroupBy(entry => entry.Item.ItemIdx))
            call.Player.Get<QuestLog>().MustSpare(same.First().Item, same.Count());
    }

    /// <summary>Takes a price in the currency that a setting names.</summary>
    public void Pay(string currencySetting, long price) => call.Player.Pay(call.Tables.Setting(currencySetting) ?? "", price);

    /// <summary>Takes materials out of the bag, or refuses the call when one is missing.</summary>
    public void Take(IEnumerable<(int ItemIdx, int Count)> materials)
    {
        foreach (var (itemIdx, count) in materials.Where(material => material.Count > 0))
            call.Player.Pay(Goods.Item(itemIdx, count));
    }

    /// <summary>Reports that the target has changed, and returns the main hero's new battle power. Rare successes are
    /// announced.</summary>
    public int Finish(string mode, bool succeeded = true)
    {
        Bag.Changed(target);
        call.Player.Did(new Forged(mode, target.ItemIdx, succeeded));
        if (succeeded)
            ForgeNews.Tell(call.Player, mode, target, Row);
        return HeroCalls.Power(call.Player, call.Player.MainHero);
    }
}
