namespace Larkfield.LocalWorld;

public sealed partial class Bag
{
    /// <summary>Changes an item into the row of its next grade, and sets it back to the first level. Its highest tier
    /// is drawn anew, but never falls.</summary>
    public void Promote(Item item, rk.Item row)
    {
        (item.Level, item.Exp) = (1, 0);
        item.MaxTier = Math.Max(item.MaxTier, RollMaxTier(row));
        Transform(item, row);
    }
}
