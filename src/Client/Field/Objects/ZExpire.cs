namespace Larkfield;

/// <summary>The start and the end of a unit's timed tag, such as a buff, in seconds of game time.</summary>
public class ZExpire
{
    public double startAt, expireAt;
}
