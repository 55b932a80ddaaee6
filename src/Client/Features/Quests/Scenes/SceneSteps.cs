namespace Larkfield;

/// <summary>The common base class of the components that control quest scenes.</summary>
public class QuestPrefabManager : Component;

/// <summary>
/// A component of a quest scene's step. When the step is activated, the component passes itself to the
/// `QuestDialogueController` on the parent object. Scenes that run as a state machine have no such controller.
///
/// Some components never advance the scene. Their step then also needs one that does, such as a `ShutterController`.
/// </summary>
public abstract class SceneStep : QuestPrefabManager
{
    protected abstract void Play(QuestDialogueController scene);

    /// <summary>Runs this step when the scene activates its object.</summary>
    protected override void OnEnabled()
    {
        if (Object.Parent.OrNull()?.GetComponent<QuestDialogueController>() is { init: true } scene)
            Play(scene);
    }
}

/// <summary>Adds a hero to the quest scene: a copy of the player's main hero if `IS_PLAYER` is set, or else the hero
/// `HERO_ID`.</summary>
public class HeroLoader : SceneStep
{
    public string ID = "", HERO_ID = "", SPOT_NAME = "";
    public bool NO_WEAPON, IS_PLAYER;
    public AnimationController? ANI_OVERRIDER;

    protected override void Play(QuestDialogueController scene) => scene.LoadHero(this);
}

/// <summary>Loads an NPC into the scene. With `use_field_npc`, the one that already stands in the field is used if it
/// exists.</summary>
public class NPCLoader : SceneStep
{
    public string ID = "", NPC_ID = "", JOB_ID = "", SPOT_NAME = "";
    public bool use_field_npc;
    public string unitAnimType = UnitAnimLoader.IDLE;

    protected override void Play(QuestDialogueController scene) => scene.LoadNPC(this, unitAnimType);
}

public class MonsterLoader : SceneStep
{
    public string ID = "", MONSTER_ID = "", SPOT_NAME = "";

    protected override void Play(QuestDialogueController scene) => scene.LoadMonster(this);
}

public class HeroCloser : SceneStep
{
    public bool hide = true;
    public string ID = "";

    protected override void Play(QuestDialogueController scene) => scene.CloseHero(this);
}

public class HeroMover : SceneStep
{
    public string ID = "", SPOT_NAME = "";
    public float DURATION = 3, MOTION_SPEED = 0.5f;

    protected override void Play(QuestDialogueController scene) => scene.MoveHero(this);
}

/// <summary>Plays an emotion on a hero. It doesn't advance the scene.</summary>
public class HeroEmotionSetter : SceneStep
{
    public string ID = "", EMOTION = "";
    public float DURATION = 3;
    public bool isLoop;

    protected override void Play(QuestDialogueController scene) => scene.HeroEmotion(this);
}

/// <summary>Hides or shows a unit's weapons.</summary>
public class HeroShortCutDisplay : SceneStep
{
    public string ID = "";
    public bool hide;

    protected override void Play(QuestDialogueController scene) => scene.HeroWeaponDisplay(this);
}

public class MyUnitDisplayer : SceneStep
{
    public bool hide = true;

    protected override void Play(QuestDialogueController scene) => scene.HideHero(this);
}

/// <summary>Shows and hides parts of the HUD for the scene. `tag_name` tells which.</summary>
[UnusedHere]
public class ObjectDisplayer : SceneStep
{
    public string tag_name = "";

    protected override void Play(QuestDialogueController scene) => scene.HideObject(tag_name);
}

public class DialogueGroupController : SceneStep
{
    /// <summary>The key of the dialogue that the scene shows in this step.</summary>
    public string DIALOGUE = "";

    protected override void Play(QuestDialogueController scene) => scene.DialogueGroup(this);
}

/// <summary>Creates a monster on the battle server.</summary>
public class NpcMaker : SceneStep
{
    public string NPC_KEY = "", MONSTER_ID = "", SPOT_NAME = "";

    protected override void Play(QuestDialogueController scene) => scene.ServerNpcMaker(this);
}

/// <summary>A step of a quest scene that makes a monster walk along the positions of this object's children. The battle
/// server moves the monster.</summary>
public class NpcMover : SceneStep
{
    public string NPC_KEY = "", MONSTER_ID = "";

    protected override void Play(QuestDialogueController scene) => scene.ServerNpcMover(this);
}

public class NpcClear : SceneStep
{
    public string NPC_KEY = "";

    protected override void Play(QuestDialogueController scene) => scene.ServerNpcClear(this);
}

/// <summary>Advances the scene after `delayTime` seconds. With `is_loop` it repeats this until the scene
/// ends.</summary>
public class ShutterController : SceneStep
{
    public float delayTime = 3;
    public bool is_loop;

    protected override void Play(QuestDialogueController scene) => delayNext(scene);

    void delayNext(QuestDialogueController scene)
    {
        if (!scene.Alive())
            return;
        scene.DelayNext(this);
        if (is_loop)
            VLUtil.Invoke2(this, () => delayNext(scene), delayTime, "");
    }
}

/// <summary>Adds a camera that moves along a path. If `ID` names a unit, the path starts at that unit.</summary>
public class UnitCameraWorkController : SceneStep
{
    public string popup_name = "", ID = "", CameraID = "";
    public bool hide;
    public float DelayTime;

    protected override void Play(QuestDialogueController scene) => scene.UnitCamera(this);
}

/// <summary>Starts the movement of a camera along its path.</summary>
public class CameraPlayer : SceneStep
{
    public string CameraID = "";
    public float NextDelayTime = 0.5f;

    protected override void Play(QuestDialogueController scene) => scene.CameraPlayer(this);
}

/// <summary>Moves a camera along a path and advances the scene when the camera reaches the end.</summary>
[UnusedHere]
public class CameraWorkController : SceneStep
{
    public string popup_name = "";

    protected override void Play(QuestDialogueController scene)
    {
        var camera = VLAssetManager.Instantiate2<SceneObject>(VLAssetManager.POPUP, popup_name, true);
        if (camera.OrNull()?.GetComponentBelow<PathPlayer>(includeInactive: true) is not { } path)
        {
            Log.Error($"No camera path {popup_name}");
            camera.Destroy();
            scene.NextScene();
            return;
        }
        camera!.Name = popup_name;
        scene.remove_list.Add(camera);   // so that the camera is also removed if the scene is skipped
        scene.ShowMainCamera();
        path.onFinished.Add(() =>
        {
            camera.Destroy();   // destroy it first, because the next step may create its own camera
            if (!scene.Alive())
                return;
            scene.ShowMainCamera();
            scene.NextScene();
        });
    }
}

public class FadeInController : SceneStep
{
    public bool White, CutsceneUI;

    protected override void Play(QuestDialogueController scene)
    {
        if (CutsceneUI && White)
            scene.FadeInWhite_CUI(this);
        else if (CutsceneUI)
            scene.FadeIn_CUI(this);
        else if (White)
            scene.FadeInWhite(this);
        else
            scene.FadeIn(this);
    }
}

public class FadeOutController : SceneStep
{
    public bool White, CutsceneUI;

    protected override void Play(QuestDialogueController scene)
    {
        if (CutsceneUI && White)
            scene.FadeOutWhite_CUI(this);
        else if (CutsceneUI)
            scene.FadeOut_CUI(this);
        else if (White)
            scene.FadeOutWhite(this);
        else
            scene.FadeOut(this);
    }
}

public class FadeInOutController : SceneStep
{
    public bool White, CutsceneUI;

    protected override void Play(QuestDialogueController scene)
    {
        if (CutsceneUI && White)
            scene.FadeInOutWhite_CUI(this);
        else if (CutsceneUI)
            scene.FadeInOut_CUI(this);
        else if (White)
            scene.FadeInOutWhite(this);
        else
            scene.FadeInOut(this);
    }
}

/// <summary>Makes the field's monsters attack the hero. The quest scene then needs another component to continue with
/// its next step.</summary>
public class BattleStarter : SceneStep
{
    protected override void Play(QuestDialogueController scene) => KBattleScript.BeginWave();
}
