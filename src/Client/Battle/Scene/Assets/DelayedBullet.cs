namespace Larkfield;

/// <summary>Marks a projectile whose trail must fade after the impact: the renderer beside it is switched off, and the
/// whole object destroyed `delay` seconds later.</summary>
public class DelayedBullet : Component
{
    public float delay = 1;
}
