namespace Larkfield;

/// <summary>When a unit's timed tag, such as a buff, was last set and when it runs out, in seconds of game time.</summary>
public class ZExpire
{
    public double startAt, expireAt;
}
