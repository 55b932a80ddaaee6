namespace Larkfield.LocalWorld;

public sealed partial class Bag
{
    /// <summary>Raises an item to the row of the next grade, at the first level. The limit of its tier is drawn as for
    /// a new item, but never falls.</summary>
    public void Promote(Item item, rk.Item row)
    {
        (item.Level, item.Exp) = (1, 0);
        item.MaxTier = Math.Max(item.MaxTier, RollMaxTier(row));
        Transform(item, row);
    }
}
