namespace Larkfield.LocalWorld;

public sealed partial class Bag
{
    /// <summary>Raises an item to the next grade, given by `row`, and resets it to level 1. Its maximum tier is drawn
    /// again, but never decreases.</summary>
    public void Promote(Item item, rk.Item row)
    {
        (item.Level, item.Exp) = (1, 0);
        item.MaxTier = Math.Max(item.MaxTier, RollMaxTier(row));
        Transform(item, row);
    }
}
