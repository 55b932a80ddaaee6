namespace Larkfield.LocalWorld;

/// <summary>The active experience potion. Until `ExpUntil`, monsters give `ExpPercent` percent more
/// experience.</summary>
[Saved("boosters")]
public sealed class Boosters : PlayerState
{
    /// <summary>When the experience potion wears off, in Unix seconds.</summary>
    public long ExpUntil { get; private set; }
    public int ExpPercent { get; private set; }

    /// <summary>Activates a potion: COST_VALUE percent more experience for COOL_TIME seconds. If a potion is already
    /// active, the time is added.</summary>
    public void Extend(rk.Item potion)
        => (ExpUntil, ExpPercent) = (Math.Max(ExpUntil, Tx.Now) + potion.COOL_TIME, potion.COST_VALUE);

    /// <summary>Returns the amount of experience including the potion's bonus.</summary>
    public long Boosted(long exp) => ExpUntil > Tx.Now ? exp + exp * ExpPercent / 100 : exp;
}
