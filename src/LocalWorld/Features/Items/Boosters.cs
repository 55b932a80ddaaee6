namespace Larkfield.LocalWorld;

/// <summary>The experience potion that a player has used: monsters give `Percent` more until its time is
/// over.</summary>
[Saved("boosters")]
public sealed class Boosters : PlayerState
{
    /// <summary>When the potion's effect ends, in Unix seconds.</summary>
    public long ExpUntil { get; private set; }
    public int ExpPercent { get; private set; }

    /// <summary>Starts a potion's effect: COST_VALUE per cent more for COOL_TIME seconds. A second potion adds its
    /// time.</summary>
    public void Extend(rk.Item potion)
        => (ExpUntil, ExpPercent) = (Math.Max(ExpUntil, Tx.Now) + potion.COOL_TIME, potion.COST_VALUE);

    public long Boosted(long exp) => ExpUntil > Tx.Now ? exp + exp * ExpPercent / 100 : exp;
}
