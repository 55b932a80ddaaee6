using Larkfield;

namespace rk;

/// <summary>One level of a level system, such as the VIP level, with the stats and perks that it grants.</summary>
public class LevelStatGroup
{
    public string? LV_TYPE, LV_KEY;
    public int LEVEL;
    public bool SELECTED;

    public string LEVEL_STR => LEVEL.ToString("00000");
    public List<LevelSt>? LIST => MainDataProvider.getLevelStatProvider()?.getLevelStatList(LV_TYPE, LV_KEY, LEVEL);
    public string BONUS_DP => string.Join(", ", (LIST ?? []).Select(stat => stat.ACHV_STAT_DP));
}
