using System.Collections;

namespace Larkfield;

// Introduces the boss at the start of a raid: the camera turns to it for a moment.
public partial class RaidDataManager
{
    const string BossScene = "BossScene";

    // How long to wait for the boss to appear, in seconds.
    const float LongestWait = 5;

    static void IntroduceBoss(rk.Stage stage) => MainDataManager.userInfoMgr?.AddAfterEnterField(
        () => LoadingController.AddLoadingDoneEvent(() =>
        {
            if (stage.IS_CURRENT_STAGE && MainDataManager.instance.OrNull() is { } hub)
                hub.StartRoutine(WaitForBoss(stage));
        }));

    static IEnumerator WaitForBoss(rk.Stage stage)
    {
        var boss = MainDataProvider.getStageMonsterProvider()?.getStageMonstersByStageIdx(stage.STAGE_IDX)?
            .Select(spawn => spawn.MONSTER).FirstOrDefault(monster => monster is { IS_BOSS: true });
        for (var end = Clock.RealTime + LongestWait; boss != null && stage.IS_CURRENT_STAGE && Clock.RealTime < end;)
        {
            if (KBattleScript.getUnitByBaseMobIdx(boss.BASE_MOB_IDX)?.mgoUnit.gameObject.Alive() == true)
            {
                VLAssetManager.Instantiate(VLAssetManager.POPUP, BossScene, true);
                yield break;
            }
            yield return null;
        }
    }
}
