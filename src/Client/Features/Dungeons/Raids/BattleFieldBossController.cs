using System.Numerics;

namespace Larkfield;

/// Beside the minimap: a field boss is there, how long still, and the way to it.
public class BattleFieldBossController : Component
{
    /// What is shown while it lives.
    public SceneObject? wbRoot;
    public Label? statusLabel;

    /// For layouts that film the boss.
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
            TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX], explicitCancel: false, isWithFighting: false,
                cancelQuest: true);
    }
}
