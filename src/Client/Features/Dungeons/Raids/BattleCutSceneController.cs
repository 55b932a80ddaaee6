using System.Numerics;

namespace Larkfield;

/// <summary>Introduces a stage's boss with its name on screen, a camera attached to its model, and a pose.</summary>
public class BattleCutSceneController : Component
{
    const string ModePanel = "UI Root (Battle)/BattleMode";

    /// <summary>The names of the templates and the pose that introduce the boss.</summary>
    public string UI_PrefabName = "", cameraPrefabName = "", poseName = "";

    /// <summary>Seconds from the start of the introduction until the boss strikes its pose.</summary>
    public float delayAnimation = 2;

    [State] public SceneObject? UI_Obj, cameraObj;
    [State] public rk.Monster? monster;
    [State] public ZUnitObject? targetUnit;

    protected override void OnStarted()
    {
        ShowModePanel(false);
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0;
        if (MainDataProvider.getStageMonsterProvider()?.getStageMonstersByStageIdx(stage) is not { } mobs)
        {
            Log.Error("No mobs");
            return;
        }
        monster = mobs.Select(mob => mob.MONSTER).FirstOrDefault(mob => mob is { IS_BOSS: true }) ?? monster;
        if (monster == null)
        {
            Log.Error("stageMonster is null !!");
            return;
        }
        targetUnit = KBattleScript.getUnitByBaseMobIdx(monster.BASE_MOB_IDX);
        addUI();
        addCamera();
        VLUtil.Invoke2(this, animateUnit, delayAnimation, "");
    }

    public void addUI()
    {
        UI_Obj = Make(UI_PrefabName, Object);
        if (UI_Obj.OrNull()?.GetComponentBelow<DataMapper>(includeInactive: true) is { } mapper)
            mapper.setData(monster);
    }

    public void addCamera()
    {
        if (targetUnit?.mgoUnit?.gameObject is not { } model || !model.Alive())
        {
            Log.Error("targetUnit is null !! ");
            return;
        }
        cameraObj = Make(cameraPrefabName, model);
        // Give the camera the same rotation as the boss, because its path is defined relative to the boss.
        cameraObj.OrNull()?.Transform.LocalRotation = Quaternion.Identity;
    }

    static SceneObject? Make(string template, SceneObject parent)
        => VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, template, parent.Transform, true);

    public void animateUnit()
    {
        if (targetUnit != null)
            KBattleScript.cutScenePose(targetUnit, poseName);
        else
            Log.Error("targetUnit is null !! ");
    }

    protected override void OnDisabled()
    {
        if (cameraObj.Alive())
            cameraObj.Destroy();
    }

    protected override void OnDestroyed() => ShowModePanel(true);

    // Shows or hides the game mode's panel in the HUD. `UIOnOffLayer` hides the panel without deactivating it, so that
    // the stage's timer on it keeps running.
    static void ShowModePanel(bool isShown)
    {
        if (TransformUtil.Find(ModePanel) is not { } panel)
            return;
        if (panel.GetComponent<UIOnOffLayer>() is { } layer)
            layer.Do(isShown);
        else
            panel.SetActive(isShown);
    }
}
