using System.Numerics;

namespace Larkfield;

/// <summary>Marks a step of a quest scene that stays visible after the scene has moved on to the next step.</summary>
public class AlwayDpConfig : Component;

/// <summary>Forwards the animation events of a fade overlay to the component that plays the scene.</summary>
public class SceneAnimEventController : Component
{
    QuestDialogueController? Player => GetComponentAbove<QuestDialogueController>();
    QuestStagehandController? Stagehand => GetComponentAbove<QuestStagehandController>();

    public void FadeInEnd()
    {
        Player.OrNull()?.FadeInEnd();
        Stagehand.OrNull()?.FadeInEnd();
    }

    public void FadeOutEnd()
    {
        Player.OrNull()?.FadeOutEnd();
        Stagehand.OrNull()?.FadeOutEnd();
    }

    public void FadeInOutFade()
    {
        Player.OrNull()?.FadeInOutEnd();
        Stagehand.OrNull()?.FadeInOutEnd();
    }
}

[UnusedHere]
public class CameraPlayController : Component
{
    public PathPlayer? cpa;

    protected override void OnStarted() => Play();

    public void Pause() => cpa.OrNull()?.Pause();
    public void Play() => cpa.OrNull()?.Play();
}

/// <summary>A speech bubble at a named anchor of the HUD or of a unit. If the anchor is missing, it appears at this
/// object's position.</summary>
public class HeroDialogue : Component
{
    public string prefabName = "HeroDialogue", title = "", desc = "", SpriteName = "", shortCut = "";
    public Vector3 Scale = Vector3.One;
    [State] public SceneObject? heroDialogueUI;

    protected override void OnStarted()
    {
        var place = World.FindComponents<ShortCutAtBase>().SelectMany(shortcuts => shortcuts.GetItems())
            .FirstOrDefault(item => item.atName == shortCut && item.tr.Alive())?.tr;
        heroDialogueUI = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, prefabName,
            place.Alive() ? place : Transform, true);
        if (!heroDialogueUI.Alive())
        {
            Log.Error("heroDialogueUI is null");
            return;
        }
        heroDialogueUI.Transform.LocalScale = Scale;
        heroDialogueUI.GetComponent<DataMapper>().OrNull()?.setData(new rk.Dialogue
        {
            TITLE = title, FACE_SPRITE = SpriteName, DIALOGUE = desc
        });
    }

    protected override void OnDisabled() => heroDialogueUI.Destroy();
}

/// <summary>Has no behaviour. Exists because scene templates refer to it.</summary>
[UnusedHere]
public class DelayedQuestTitleController : Component
{
    public float DelayTime = 10;
}

/// <summary>Hides the HUD while this component is active.</summary>
[UnusedHere]
public class UISceneController : Component
{
    protected override void OnStarted() => MainUIManager.OffMainUI();
    protected override void OnDisabled() => MainUIManager.OnMainUI();
}

/// <summary>Hides the quest's dialogue until `_Init` is called, which enters the field and starts the
/// dialogue.</summary>
[UnusedHere]
public class QuestSceneInit : Component
{
    public SceneObject? QuestDialogueLayer, CameraLayer;

    protected override void OnStarted()
    {
        Log.Error("이거 뭐냐?");
        QuestDialogueLayer.OrNull()?.SetActive(false);
        CameraLayer.OrNull()?.SetActive(false);
    }

    public void _Init()
    {
        KBattleScript.BeginBattle(false);
        if (!QuestDialogueLayer.Alive())
            return;
        QuestDialogueLayer.SetActive(true);
        QuestDialogueLayer.Send("Do");
    }
}

/// <summary>The window of a dialogue line. The space bar and Enter work like a tap. The key presses are consumed here,
/// because the space bar would otherwise attack when the field returns after the last line.</summary>
public class DialogueWindow : Component
{
    protected override void OnUpdate()
    {
        if (Screen.TextInput != null || PopupManager.AboveScene.Alive())
            return;
        foreach (var key in (ReadOnlySpan<Key>)[Key.Space, Key.Enter])
            if (Input.Take(key))
                GetComponentAbove<QuestDialogueController>().OrNull()?.GoOnByKey(key);
    }
}

/// <summary>Hides all players' heroes from a scene's camera, because they might block its view. While this component is
/// active, they are on the layer "Hero", which the camera doesn't render.</summary>
public class HeroOutOfSight : Component
{
    /// <summary>Whether to hide not only the players' heroes but also the monsters.</summary>
    public bool monsters;

    readonly HashSet<SceneObject> moved = [];

    // The original layer of each hidden object, and the number of cameras that hide it. The object returns to its layer
    // when no camera hides it any more.
    static readonly Dictionary<SceneObject, (int Layer, int Cameras)> hidden = [];

    protected override void OnEnabled() => HideAll();
    protected override void OnUpdate() => HideAll();   // somebody may walk up to the player during the scene

    void HideAll()
    {
        if (KBattleScript.s_instance.OrNull()?.data is not { } field)
            return;
        foreach (var unit in field.vobjects.Values.OfType<ZUnitObject>())
            if ((unit.playerId != 0 || monsters && unit.mobIdx != 0) && unit.mgoUnit.rt is { } root && root.Alive())
                Hide(root.Object);
    }

    void Hide(SceneObject part)
    {
        if (moved.Add(part))
        {
            var (layer, cameras) = hidden.GetValueOrDefault(part, (part.Layer, 0));
            hidden[part] = (layer, cameras + 1);
            part.Layer = Layers.Find("Hero");
        }
        foreach (var child in part.Children)
            Hide(child);
    }

    protected override void OnDisabled()
    {
        foreach (var part in moved)
            Show(part);
        moved.Clear();
    }

    static void Show(SceneObject part)
    {
        var (layer, cameras) = hidden[part];
        if (cameras > 1)
        {
            hidden[part] = (layer, cameras - 1);
            return;
        }
        hidden.Remove(part);
        if (part.Alive())
            part.Layer = layer;
    }
}
