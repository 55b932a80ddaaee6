using System.Numerics;

namespace Larkfield;

// Parts of scene templates that are no steps.

/// <summary>Keeps its step on show when the scene moves past it.</summary>
public class AlwayDpConfig : Component;

/// <summary>Stands on fade overlays, and passes events of their animations to the class that plays the scene.</summary>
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

public class CameraPlayController : Component
{
    public PathPlayer? cpa;

    protected override void OnStarted() => Play();

    public void Pause() => cpa.OrNull()?.Pause();
    public void Play() => cpa.OrNull()?.Play();
}

/// <summary>A speech bubble at a named point of the HUD or of a unit, or else at its own position.</summary>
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

/// <summary>Does nothing but wait, and is there because templates name it.</summary>
public class DelayedQuestTitleController : Component
{
    public float DelayTime = 10;
}

/// <summary>Hides the HUD while it is on show.</summary>
public class UISceneController : Component
{
    protected override void OnStarted() => MainUIManager.OffMainUI();
    protected override void OnDisabled() => MainUIManager.OnMainUI();
}

/// <summary>Begins the field when its template says so, and then the dialogue.</summary>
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

/// <summary>The window of a line. The space bar and Enter do what a tap on it does. Nobody else gets these presses: with the
/// last line the field comes back, where the space bar attacks.</summary>
public class DialogueWindow : Component
{
    protected override void OnUpdate()
    {
        if (Screen.TextInput == null && (Input.Take(Key.Space) || Input.Take(Key.Enter)))
            GetComponentAbove<QuestDialogueController>().OrNull()?.GoOnByKey();
    }
}

/// <summary>Hides heroes from a camera whose view the player's hero, or others who happen to stand there, would block.
/// While this is active, all players' heroes are on the layer "Hero", which the camera doesn't show.</summary>
public class HeroOutOfSight : Component
{
    /// <summary>Whether the field's monsters are hidden, too.</summary>
    public bool monsters;

    readonly List<SceneObject> moved = [];

    // The hidden parts, with their former layers and the number of cameras that hide them. A scene shows its next
    // camera before it hides the last one, so both can hold the same part; the last to leave puts it back on its layer.
    static readonly Dictionary<SceneObject, (int Layer, int Cameras)> hidden = [];

    protected override void OnEnabled()
    {
        if (KBattleScript.s_instance.OrNull()?.data is not { } field)
            return;
        foreach (var unit in field.vobjects.Values.OfType<ZUnitObject>())
            if ((unit.playerId != 0 || monsters && unit.mobIdx != 0) && unit.mgoUnit.rt is { } root && root.Alive())
                Hide(root.Object);
    }

    void Hide(SceneObject part)
    {
        var (layer, cameras) = hidden.GetValueOrDefault(part, (part.Layer, 0));
        hidden[part] = (layer, cameras + 1);
        moved.Add(part);
        part.Layer = Layers.Find("Hero");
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
