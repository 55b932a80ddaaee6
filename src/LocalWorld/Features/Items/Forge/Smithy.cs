using System.Globalization;

namespace Larkfield.LocalWorld;

/// <summary>The player has paid for one use of the forge. `Mode` is the screen's: "LEVELUP", "TIER", "RUNE" … `ItemIdx`
/// is the result.</summary>
public sealed record Forged(string Mode, int ItemIdx, bool Succeeded) : Deed;

/// <summary>What all calls of the forge share: the target, its recipes, and the settings that the client's screens
/// show, too.</summary>
sealed class Smithy(Call call, Item target)
{
    public Smithy(Call call, long seq) : this(call, call.Player.Get<Bag>().Own(seq)) { }

    public Item Target => target;
    public Bag Bag => call.Player.Get<Bag>();
    public rk.Item Row => Bag.RowOf(target);

    public int TopLevel => call.Tables.Number("ITEM_LEVELUP_MAX");
    public int TopGrade => call.Tables.Number("SMELT_ITEM_MAX_GRADE");

    /// <summary>Whether the target's tier can rise. A limit no higher than BASE_MAX_TIER_VALUE means that the item has
    /// none of its own.</summary>
    public bool HasTierRoom => target.Tier < target.MaxTier || target.MaxTier <= call.Tables.Number("BASE_MAX_TIER_VALUE");

    public static void Require(bool isSo, int errorCode)
    {
        if (!isSo)
            throw new CallError(errorCode);
    }

    /// <summary>Returns an entry of a setting that is a list, or 0 past its end.</summary>
    public float Listed(string setting, int index) => float.TryParse(
        call.Tables.Setting(setting)?.Split(',').ElementAtOrDefault(index), CultureInfo.InvariantCulture,
        out var value) ? value : 0;

    public rk.Recipe? Recipe(string type, int key, int step) => call.Tables.Where((rk.Recipe recipe) => recipe.ITEM_IDX, key)
        .FirstOrDefault(recipe => recipe.RECIPE_TYPE == type && recipe.TIER == step);

    /// <summary>Returns the recipe whose first material is the target, and whose result is what the target
    /// becomes.</summary>
    public rk.Recipe? RecipeFromTarget(string type) => call.Tables
        .Where((rk.Recipe recipe) => recipe.MATERIAL1_IDX, target.ItemIdx).FirstOrDefault(recipe => recipe.RECIPE_TYPE == type);

    public rk.Item NextGrade(int errorCode) => RecipeFromTarget("GRADE") is { } recipe && Row.GRADE < TopGrade
        ? call.Tables.Get<rk.Item>(recipe.ITEM_IDX) : throw new CallError(errorCode);

    /// <summary>Returns materials that the client names one by one. Refuses the call unless each is spare, and none is
    /// the target or named twice.</summary>
    public List<Item> Spares(params long[] seqs)
    {
        Require(seqs.Append(target.Seq).Distinct().Count() == seqs.Length + 1, ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        return [.. seqs.Select(Bag.Spare)];
    }

    /// <summary>Takes a price in the currency that a setting names.</summary>
    public void Pay(string currencySetting, long price) => call.Player.Pay(call.Tables.Setting(currencySetting) ?? "", price);

    public void Take(IEnumerable<(int ItemIdx, int Count)> materials)
    {
        foreach (var (itemIdx, count) in materials.Where(material => material.Count > 0))
            call.Player.Pay(Goods.Item(itemIdx, count));
    }

    /// <summary>Reports the change and the deed, and returns the battle power after it.</summary>
    public int Finish(string mode, bool succeeded = true)
    {
        Bag.Changed(target);
        call.Player.Did(new Forged(mode, target.ItemIdx, succeeded));
        if (succeeded)
            ForgeNews.Tell(call.Player, mode, target, Row);
        return HeroCalls.Power(call.Player, call.Player.MainHero);
    }
}
