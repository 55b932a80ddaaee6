namespace Larkfield.LocalWorld;

public sealed partial class Bag
{
    /// <summary>Into the row of the next grade, at the first level. The tier limit is rolled as for a new item, but
    /// never falls.</summary>
    public void Promote(Item item, rk.Item row)
    {
        (item.Level, item.Exp) = (1, 0);
        item.MaxTier = Math.Max(item.MaxTier, RollMaxTier(row));
        Transform(item, row);
    }
}
