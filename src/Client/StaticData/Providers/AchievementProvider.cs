namespace Larkfield;

/// Achievements, missions and collection goals.
public partial class AchievementProvider : DataProviderQueryCached<rk.Achievement>
{
    public override string RESOURCE_NAME => "ACHIEVEMENT";
}
