namespace Larkfield;

/// <summary>Marks a projectile whose trail fades out after the impact. On release its renderer is disabled at once, and
/// the object is destroyed `delay` seconds later.</summary>
public class DelayedBullet : Component
{
    public float delay = 1;
}
