namespace Larkfield;

/// <summary>Controls the entry into the open battlefield of the two realms.</summary>
public class RVRStartController : Component
{
    DataMapper? dm;
    rk.UnitInfo? main_unit;

    // The battlefield stage for the hero's level; null if the level is too low for any stage.
    rk.Stage? curRVRStageInfo;

    static AreaNpcDataManager? Areas => MainDataManager.getAreaNpcDataManager();

    protected override void OnEnabled()
    {
        main_unit = MainDataManager.getUnitDataManager()?.getMainUnit();
        dm = Object.GetComponent<DataMapper>();
        if (!dm.Alive())
        {
            Log.Error("No Data Mapper");
            return;
        }
        curRVRStageInfo = Areas?.getRVRCanEnterStage();
        if (curRVRStageInfo != null)
            dm.setData(curRVRStageInfo);
    }

    public void startStageBattle()
    {
        var level = SettingProvider.GlobalSetting.RVR_ENTER_LEVEL;
        if (main_unit == null || main_unit.LEVEL < level)
            MainDataManager.Toast(L.T("분쟁 지역은 _LEVEL_레벨 이후부터 입장이 가능합니다.")!.Replace("_LEVEL_", $"{level}"));
        else if (curRVRStageInfo == null)
            Log.Error("No RVR stgage error");
        else if (Areas?.CheckAvailFieldForTeleport() != true)
            return;
        else if (Areas.CURRENT_STAGE?.STAGE_TYPE == "RVR")
            MainDataManager.Toast(L.T("현재 위치한 지역입니다."));
        else
        {
            MainDataManager.userInfoMgr?.ClearEnterFieldStageIdx();
            MainDataManager.userInfoMgr?.EnterField(curRVRStageInfo, null, false, 0);
        }
    }
}
