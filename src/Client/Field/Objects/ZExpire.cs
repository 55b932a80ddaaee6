namespace Larkfield;

/// When a unit's timed tag, such as a buff, was last set and when it runs out, in seconds of game time.
public class ZExpire
{
    public double startAt, expireAt;
}
