using vq;

namespace Larkfield;

// The camps (teams) of a field. A camp's points, level and experience are stored in its boss unit.
public partial class KBattleScript
{
    /// <summary>The camp of the player's hero; 0 if there is none.</summary>
    public static int campId() => (int)(getSelectedUnitObject()?.x.CampIndex ?? 0);

    /// <summary>Returns the markup tag that shows text in a camp's colour, or in red if the field defines
    /// none.</summary>
    internal static string ColorTagOf(int camp)
        => s_instance.OrNull()?.fieldSetting?.cameraConfig.CAMP_SETTINGS.ElementAtOrDefault(camp % 10 - 1) is { } team
            ? $"[{ColorUtil.GetHexaDecimal(team.TEAM_COLOR)}]" : "[FF0000]";

    public ZUnitObject? GetCampBoss(uint camp) => data?.campBoss.GetValueOrDefault(camp);

    public void onCampUpdate()
    {
        foreach (var widget in uiCache.camps)
            ShowCamp(widget);
    }

    internal void ShowCamp(XUICamp widget)
    {
        if (data != null)
            widget.SetCamp(data.camp2Players, data.myPlayerInfo);
    }

    void CMD_CampPointUp(VMsgCampPointUp x) => GetCampBoss(x.Camp)?.POINT.value += x.Value;

    void CMD_PvpFieldExpUp(VMsgPvpFieldExpUp x)
    {
        if (GetCampBoss(x.Camp) is not { } boss)
            return;
        var isNewLevel = boss.LEVEL.value != x.Level;
        boss.LEVEL.value = x.Level;
        boss.EXP.value = x.Exp;
        boss.expRatio ??= new(new VLExpression("EXP/100").Bind(_ => boss.EXP), [boss.EXP]);
        if (!isNewLevel || x.Camp != campIndex)
            return;
        var popup = PopupManager.showPopup("PvpFieldSelectEquipPopup", isFirst: true, duplication: true);
        popup.OrNull()?.GetComponent<PvpFieldEquipPopupController>().OrNull()?.SetTeamLevel(x.Level);
    }
}
