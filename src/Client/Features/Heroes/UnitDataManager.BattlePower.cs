using RC;

namespace Larkfield;

// The main hero's battle power: its parts, and whether it is high enough for the hero's level.
public partial class UnitDataManager
{
    // The last result of `GetBattlePowerRank`, with the level and battle power it belongs to.
    (int Level, int Power, string Name) lastRank = (0, 0, "");

    // The main hero's level when the player last looked at the rating of the hero's strength.
    int lastCheckLv;
    rk.UnitBattlePower? unitBattlePowreInfo;

    public int GetBattlePowerStandard(rk.UnitInfo? unit)
        => unit == null ? 0 : Formulas.Value(SettingProvider.GlobalSetting.BATTLE_POWER_STANDARD, ("LV", unit.LEVEL));

    public int GetBattlePowerStandardLv(int level)
        => Formulas.Value(SettingProvider.GlobalSetting.BATTLE_POWER_STANDARD_LV, ("LV", level));

    /// <summary>Returns the name of a rank that tells how strong the hero is for its level.</summary>
    public string GetBattlePowerRank(rk.UnitInfo? unit)
    {
        if (unit == null)
            return "";
        if (lastRank.Name.Length > 0 && (lastRank.Level, lastRank.Power) == (unit.LEVEL, unit.BATTLE_POWER))
            return lastRank.Name;
        var standard = GetBattlePowerStandard(unit);
        var percent = standard < 1 ? 0 : (int)((float)unit.BATTLE_POWER / standard * 100);
        if (MainDataProvider.getRankProvider()?.GetRankInfo("GUIDE", percent) is { } rank)
            lastRank = (unit.LEVEL, unit.BATTLE_POWER, rank.RANK_NAME ?? "");
        return lastRank.Name;
    }

    /// <summary>Whether the unit has less battle power than expected at its level. Null means the main hero.</summary>
    public bool IsRankLow(rk.UnitInfo? unit) => GetBattlePowerRank(unit ?? MAIN_UNIT) is "B" or "C" or "D";

    public bool IsRankChecked() => MAIN_UNIT is { } main && lastCheckLv >= main.LEVEL;

    public void SetRankChecked()
    {
        if (MAIN_UNIT is not { } main)
            return;
        lastCheckLv = main.LEVEL;
        onUnitHudUpdate.Raise();
    }

    public void LoadUnitBattlePowerInfo(Action? cb)
        => unit.get_unit_battle_power_info(Server, OnReply<unit.get_unit_battle_power_info_res>(reply =>
    {
        unitBattlePowreInfo = reply.power_info;
        cb?.Invoke();
    }));

    /// <summary>The values that make up the main hero's battle power. Null before the first load.</summary>
    public rk.UnitBattlePower? getUnitBattlePower() => unitBattlePowreInfo;

    public List<rk.GrowthGuide> getUnitGrowthGuideList()
        => MainDataProvider.getGrowthGuideProvider()?.GetGuidesByLevel(getMainUnit().LEVEL) ?? [];
}
