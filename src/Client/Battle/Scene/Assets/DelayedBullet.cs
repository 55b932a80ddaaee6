namespace Larkfield;

/// <summary>Marks a projectile with a trail. After the impact, the projectile is hidden at once but destroyed only
/// `delay` seconds later, so that the trail can fade out.</summary>
public class DelayedBullet : Component
{
    public float delay = 1;
}
