namespace Larkfield;

/// <summary>The marks on the ground around the player's own hero: a ring while he fights beside companions, and an arrow
/// to the stage's next goal when no enemy is near.</summary>
public class HeroMarks : Component
{
    // Seconds between two checks, and seconds without an enemy after which the arrow appears.
    const float Interval = 0.25f, ArrowDelay = 1.5f;

    // The ring is shown while a companion is within this distance, in metres.
    const float Beside = 8;

    public SceneObject? ring;
    public NPCGuideArraowController? arrow;

    double checksAt, aloneSince = double.PositiveInfinity;

    protected override void OnUpdate()
    {
        if (Clock.GameTime < checksAt || KBattleScript.s_instance.OrNull() is not { data: not null } scene
            || scene.getCurrentUnitObject() is not { } hero)
            return;
        checksAt = Clock.GameTime + Interval;
        ring.OrNull()?.SetActive(hero.x.BattleMode && scene.FindCompanion() is { } companion && companion.DistanceTo(hero) < Beside);
        PointTo(scene.FindWayToGoal());
    }

    void PointTo(System.Numerics.Vector3? corner)
    {
        aloneSince = corner == null ? double.PositiveInfinity : Math.Min(aloneSince, Clock.GameTime);
        var isShown = Clock.GameTime - aloneSince >= ArrowDelay;
        if (!arrow.Alive())
            return;
        arrow.Object.SetActive(isShown);
        if (corner is { } point)
            arrow.SetNPC(point.X, point.Y, point.Z);
    }
}
