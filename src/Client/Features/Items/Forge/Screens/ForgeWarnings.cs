namespace Larkfield;

/// <summary>Warnings before the player uses up a valuable item.</summary>
static class ForgeWarnings
{
    /// <summary>The `MAX_TIER` of gear of class A and of class S.</summary>
    public const int ClassA = 12, ClassS = 15;

    /// <summary>Returns the reasons why `item` is too valuable to be used up as material for `main`, one per line.
    /// Empty if there are none.</summary>
    public static string About(rk.UserItem item, rk.UserItem main, bool checkGrade, bool checkFusion)
    {
        var settings = SettingProvider.GlobalSetting;
        (bool Applies, string Text)[] reasons =
        [
            (item.Row.ITEM_SUB_TYPE == "PVP", "○ PvP 장비"),
            (item.ATTACHED_CRYSTAL_EXIST, "○ 크리스탈이 장착된 장비"),
            (checkFusion && item.TIER > settings.BASE_TIER_VALUE, "○ 강화가 된 장비"),
            (checkFusion && item.LEVEL > settings.BASE_LEVEL_VALUE, "○ 레벨업이 된 장비"),
            (checkGrade && item.Row.GRADE > main.Row.GRADE, "○ 메인 장비보다 상위 등급의 장비"),
            (checkFusion && item.MAX_TIER == ClassA, "○ 강화등급 A 장비"),
            (checkFusion && item.MAX_TIER == ClassS, "○ 강화등급 S 장비"),
        ];
        return string.Join('\n', reasons.Where(reason => reason.Applies).Select(reason => L.T(reason.Text)));
    }
}
