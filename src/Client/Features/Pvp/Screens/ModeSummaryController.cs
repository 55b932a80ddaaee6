using System.Globalization;

namespace Larkfield;

/// <summary>Shows the rewards and the change in points in the result popup of a PvP match.</summary>
public class ModeSummaryController : Component
{
    // Reward types that are points. They are shown separately from the other rewards.
    static readonly string[] points = ["GUILDWAR_POINT", "ARENA_POINT", "CLASSIC_POINT"];

    public GridMapper? list;
    public DataMapper? pointInfo;

    /// <summary>The object shown instead of the points when the match didn't change them.</summary>
    public SceneObject? unchanged;

    /// <summary>Labels that count from the player's points before the match to those after it.</summary>
    public LabelAnimation[]? afterPointAnim;

    public void setRewards(List<rk.Reward>? rewards)
        => list.OrNull()?.setData((rewards ?? []).FindAll(reward => !points.Contains(reward.REWARD_TYPE)), false);

    public void SetPoint(rk.PointChangeInfo point)
    {
        if (!pointInfo.Alive())
            return;
        unchanged.OrNull()?.SetActive(false);
        pointInfo.Object.SetActive(true);
        pointInfo.setData(point);
        foreach (var label in afterPointAnim ?? [])
            if (label.Alive() && label.Object.ActiveInHierarchy)
                label.Set(point.Before.ToString(CultureInfo.InvariantCulture), point.After.ToString(CultureInfo.InvariantCulture));
    }
}
