namespace Larkfield;

/// <summary>Positions the news messages below the top row of the HUD, and moves them further down while a score display
/// is shown there.</summary>
public class NewsLane : Component
{
    /// <summary>The score displays. While one of them is shown, the news messages move down.</summary>
    public SceneObject[] scores = [];

    /// <summary>How far the news messages move down to make room for a score display, in UI units.</summary>
    public float room = 76;

    static NewsLane? last;
    bool isLower;

    /// <summary>Whether the news messages are shown lower, because a score display occupies their usual
    /// place.</summary>
    internal static bool IsTaken => last.Alive() && last.isLower;

    protected override void OnEnabled() => last = this;

    protected override void OnUpdate()
    {
        var wasLower = isLower;
        isLower = Array.Exists(scores, score => score.Alive() && score.ActiveInHierarchy);
        if (isLower != wasLower)
            Transform.LocalPosition -= new System.Numerics.Vector3(0, isLower ? room : -room, 0);
    }
}
