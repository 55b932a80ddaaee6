using System.Globalization;

namespace Larkfield.LocalWorld;

/// <summary>Reported when the player has used the forge, whether or not it succeeded. `Mode` is the forge screen's
/// mode, such as "LEVELUP", "TIER" or "RUNE". `ItemIdx` is the item's id after the change.</summary>
public sealed record Forged(string Mode, int ItemIdx, bool Succeeded) : Deed;

/// <summary>Shared data and helpers for the forge's calls: the target item, its recipes, and the settings for prices
/// and limits.</summary>
sealed class Smithy(Call call, Item target)
{
    public Smithy(Call call, long seq) : this(call, call.Player.Get<Bag>().Own(seq)) { }

    public Item Target => target;
    public Bag Bag => call.Player.Get<Bag>();
    public rk.Item Row => Bag.RowOf(target);

    public int TopLevel => call.Tables.Number("ITEM_LEVELUP_MAX");
    public int TopGrade => call.Tables.Number("SMELT_ITEM_MAX_GRADE");

    /// <summary>Whether the item can be raised by another tier. A `MaxTier` up to BASE_MAX_TIER_VALUE, normally 0,
    /// means that there is no limit.</summary>
    public bool HasTierRoom => target.Tier < target.MaxTier || target.MaxTier <= call.Tables.Number("BASE_MAX_TIER_VALUE");

    public static void Require(bool isSo, int errorCode)
    {
        if (!isSo)
            throw new CallError(errorCode);
    }

    /// <summary>Returns the entry at `index` of a setting that contains a list of numbers, or 0 if there is
    /// none.</summary>
    public float Listed(string setting, int index) => float.TryParse(
        call.Tables.Setting(setting)?.Split(',').ElementAtOrDefault(index), CultureInfo.InvariantCulture,
        out var value) ? value : 0;

    /// <summary>Returns the recipe that raises an item's tier or fusion level from `step` to the next one. `key` is the
    /// item's index or, for tiers, its tier group. Null if there is no recipe.</summary>
    public rk.Recipe? Recipe(string type, int key, int step) => call.Tables.Where((rk.Recipe recipe) => recipe.ITEM_IDX, key)
        .FirstOrDefault(recipe => recipe.RECIPE_TYPE == type && recipe.TIER == step);

    /// <summary>Returns the recipe of this type that turns the item being forged into another one. Null if there is
    /// none.</summary>
    public rk.Recipe? RecipeFromTarget(string type) => call.Tables
        .Where((rk.Recipe recipe) => recipe.MATERIAL1_IDX, target.ItemIdx).FirstOrDefault(recipe => recipe.RECIPE_TYPE == type);

    /// <summary>Returns the data row of the target's next grade. If there is none, refuses the call with
    /// `errorCode`.</summary>
    public rk.Item NextGrade(int errorCode) => RecipeFromTarget("GRADE") is { } recipe && Row.GRADE < TopGrade
        ? call.Tables.Get<rk.Item>(recipe.ITEM_IDX) : throw new CallError(errorCode);

    /// <summary>Returns the player's items with these `Seq` numbers, to use them up as materials. Refuses the call if
    /// one isn't free to be used up (see `Bag.Spare`), is listed twice, or is the item to improve.</summary>
    public List<Item> Spares(params long[] seqs)
    {
        Require(seqs.Append(target.Seq).Distinct().Count() == seqs.Length + 1, ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        return [.. seqs.Select(Bag.Spare)];
    }

    /// <summary>Refuses the call if a quest still needs one of these pieces of gear. Stackable items aren't checked,
    /// because they are meant to be used up in the forge.</summary>
    public void MustSpare(List<(Item Item, int Count)> materials)
    {
        foreach (var same in materials.Where(entry => !Bag.RowOf(entry.Item).IsStack).GroupBy(entry => entry.Item.ItemIdx))
            call.Player.Get<QuestLog>().MustSpare(same.First().Item, same.Count());
    }

    /// <summary>Charges a price. `currencySetting` is the name of the setting that defines the currency.</summary>
    public void Pay(string currencySetting, long price) => call.Player.Pay(call.Tables.Setting(currencySetting) ?? "", price);

    /// <summary>Removes materials from the bag. Refuses the call if one is missing.</summary>
    public void Take(IEnumerable<(int ItemIdx, int Count)> materials)
    {
        foreach (var (itemIdx, count) in materials.Where(material => material.Count > 0))
            call.Player.Pay(Goods.Item(itemIdx, count));
    }

    /// <summary>Completes the forging of an item, and returns the main hero's new battle power.</summary>
    public int Finish(string mode, bool succeeded = true)
    {
        Bag.Changed(target);
        call.Player.Did(new Forged(mode, target.ItemIdx, succeeded));
        if (succeeded)
            ForgeNews.Tell(call.Player, mode, target, Row);
        return HeroCalls.Power(call.Player, call.Player.MainHero);
    }
}
