namespace Larkfield.LocalWorld;

/// <summary>The experience potion that a player has used. Until `ExpUntil` monsters give `ExpPercent` per cent more
/// experience.</summary>
[Saved("boosters")]
public sealed class Boosters : PlayerState
{
    /// <summary>When the potion's effect ends, in Unix seconds.</summary>
    public long ExpUntil { get; private set; }
    public int ExpPercent { get; private set; }

    /// <summary>Starts a potion's effect: COST_VALUE per cent more for COOL_TIME seconds. If one is running, the time
    /// is added to it.</summary>
    public void Extend(rk.Item potion)
        => (ExpUntil, ExpPercent) = (Math.Max(ExpUntil, Tx.Now) + potion.COOL_TIME, potion.COST_VALUE);

    /// <summary>Returns an amount of experience with what the potion adds to it.</summary>
    public long Boosted(long exp) => ExpUntil > Tx.Now ? exp + exp * ExpPercent / 100 : exp;
}
