using Larkfield;

namespace rk;

public partial class UserAchievement
{
    Achievement? achievement;

    public Achievement? ACHIEVEMENT
        => achievement ??= MainDataProvider.getAchievementProvider()?.getAchievementInfo(ACHIEVEMENT_IDX, ACHIEVE_ORDER);
    public int ORDER_BY_SORT_IDX => ACHIEVEMENT?.SORT_IDX ?? 0;
}
