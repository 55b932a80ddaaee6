using System.Globalization;

namespace Larkfield;

/// <summary>Shows the gains of a match or a mode on its result popup.</summary>
public class ModeSummaryController : Component
{
    // The rewards that are points, which have a line of their own.
    static readonly string[] points = ["GUILDWAR_POINT", "ARENA_POINT", "CLASSIC_POINT"];

    public GridMapper? list;
    public DataMapper? pointInfo;

    /// <summary>What stands in the points' place until they are set: a match may leave them as they were.</summary>
    public SceneObject? unchanged;

    /// <summary>Labels that count from the points before the match to those after it.</summary>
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
