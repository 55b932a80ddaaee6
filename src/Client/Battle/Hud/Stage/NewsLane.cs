namespace Larkfield;

/// <summary>Keeps news right below the upper row of the field's HUD, clear of the fight, and lower only while a score has
/// that place.</summary>
public class NewsLane : Component
{
    /// <summary>What may stand in the lane itself.</summary>
    public SceneObject[] scores = [];

    /// <summary>How much lower the news stands below a score.</summary>
    public float room = 76;

    static NewsLane? last;
    bool isLower;

    /// <summary>Whether something stands in the lane.</summary>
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
