namespace Larkfield;

/// <summary>The start and end time of a temporary effect on a unit, such as a buff, in seconds of game time.</summary>
public class ZExpire
{
    public double startAt, expireAt;
}
