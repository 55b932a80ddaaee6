namespace Larkfield;

/// <summary>The base of what stands in quest scenes and holds the parameters of their work.</summary>
public class QuestPrefabManager : Component;

/// <summary>
/// A part of a step. When the step is shown, it hands itself to the scene's player, which stands on the object right
/// above; there is none in scenes that a state machine runs.
///
/// Work that never moves the scene on needs another component beside it that does, such as a `ShutterController`.
/// </summary>
public abstract class SceneStep : QuestPrefabManager
{
    protected abstract void Play(QuestDialogueController scene);

    /// <summary>Hands the step to the scene's player. Templates may have their steps switched on: until the player has
    /// collected them, they are not played.</summary>
    protected override void OnEnabled()
    {
        if (Object.Parent.OrNull()?.GetComponent<QuestDialogueController>() is { init: true } scene)
            Play(scene);
    }
}

/// <summary>A hero: the player's own with `IS_PLAYER`.</summary>
public class HeroLoader : SceneStep
{
    public string ID = "", HERO_ID = "", SPOT_NAME = "";
    public bool NO_WEAPON, IS_PLAYER;
    public AnimationController? ANI_OVERRIDER;

    protected override void Play(QuestDialogueController scene) => scene.LoadHero(this);
}

/// <summary>An NPC: the field's own with `use_field_npc`, if it is there.</summary>
public class NPCLoader : SceneStep
{
    public string ID = "", NPC_ID = "", JOB_ID = "", SPOT_NAME = "";
    public bool use_field_npc;
    public string unitAnimType = "idle";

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

/// <summary>Sets a hero's emotion. It never moves the scene on.</summary>
public class HeroEmotionSetter : SceneStep
{
    public string ID = "", EMOTION = "";
    public float DURATION = 3;
    public bool isLoop;

    protected override void Play(QuestDialogueController scene) => scene.HeroEmotion(this);
}

/// <summary>Hides or shows what a unit holds.</summary>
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

/// <summary>Applies a tag of the HUD.</summary>
public class ObjectDisplayer : SceneStep
{
    public string tag_name = "";

    protected override void Play(QuestDialogueController scene) => scene.HideObject(tag_name);
}

public class DialogueGroupController : SceneStep
{
    /// <summary>The dialogue's key name.</summary>
    public string DIALOGUE = "";

    protected override void Play(QuestDialogueController scene) => scene.DialogueGroup(this);
}

/// <summary>A monster that lives on the battle server.</summary>
public class NpcMaker : SceneStep
{
    public string NPC_KEY = "", MONSTER_ID = "", SPOT_NAME = "";

    protected override void Play(QuestDialogueController scene) => scene.ServerNpcMaker(this);
}

/// <summary>Walks a monster of the battle server along the positions of the step's children.</summary>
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

/// <summary>Moves on after a time; with `is_loop` again and again, until the scene ends.</summary>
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

/// <summary>A camera on a path, at a unit if `ID` names one.</summary>
public class UnitCameraWorkController : SceneStep
{
    public string popup_name = "", ID = "", CameraID = "";
    public bool hide;
    public float DelayTime;

    protected override void Play(QuestDialogueController scene) => scene.UnitCamera(this);
}

/// <summary>Lets a camera that waits go along its path.</summary>
public class CameraPlayer : SceneStep
{
    public string CameraID = "";
    public float NextDelayTime = 0.5f;

    protected override void Play(QuestDialogueController scene) => scene.CameraPlayer(this);
}

/// <summary>A camera that moves the scene on when it has come to the end of its path.</summary>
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
        scene.remove_list.Add(camera);   // a scene that is skipped takes it along
        scene.ShowMainCamera();
        path.onFinished.Add(() =>
        {
            camera.Destroy();   // first: the next step may bring a camera of its own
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

/// <summary>Draws the field's monsters onto the hero. Never moves the scene on.</summary>
public class BattleStarter : SceneStep
{
    protected override void Play(QuestDialogueController scene) => KBattleScript.BeginWave();
}
