using System.Numerics;

namespace Larkfield;

/// <summary>The field boss indicator beside the minimap: shows the remaining time and a button that walks the hero to
/// the boss.</summary>
public class BattleFieldBossController : Component
{
    /// <summary>The root object of the field boss indicator. Visible only while the boss is alive.</summary>
    public SceneObject? wbRoot;
    public Label? statusLabel;

    /// <summary>Unused, like the two fields below. Kept because layouts may set them.</summary>
    public Camera? BossCamera;
    public float BossCameraDuration = 3;
    public Vector3 BossCameraLocalPos = new(-5, 5, 0);

    static AreaNpcDataManager? Areas => MainDataManager.getAreaNpcDataManager();

    protected override void OnEnabled() => updateFieldBoss();

    public void updateFieldBoss()
    {
        if (!wbRoot.Alive() || !statusLabel.Alive())
            return;
        var timer = GetComponent<TimerController>();
        var boss = Areas?.FIELD_BOSS;
        var isThere = boss is { IS_ALIVE: true };
        wbRoot.SetActive(isThere);
        statusLabel.text = isThere ? L.T("출현중") ?? "" : "";
        if (isThere)
            timer.OrNull()?.startTimer((boss!.UNTIL - TimerUtil.getServerDateTime().ToUniversalTime()).TotalSeconds);
        else
            timer.OrNull()?.stopTimer();
    }

    public void moveToBoss()
    {
        if (Areas?.FIELD_BOSS is { STAGE: { } stage } boss)
            TraceUtil.TravelTo(stage.STAGE_IDX, () => TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX],
                explicitCancel: false, isWithFighting: false, cancelQuest: true));
    }
}
