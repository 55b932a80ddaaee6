namespace Larkfield;

/// <summary>The dialogue lines of a cut scene, shown on a separate screen. Events of the scene's animation clip show
/// and hide them.</summary>
public class CutSceneDialogueGroupController : QuestPrefabManager
{
    /// <summary>The id of the dialogue to show, such as "D_ECLIPSE".</summary>
    public string DIALOGUE = "";
    public Transform? UIRootPos;

    [State] public SceneObject? DialogueLayer, m_Camera, heroDialogueUI;
    [State] public List<rk.Dialogue>? dialogue_list;
    [State] public int dialogue_idx;

    protected override void OnEnabled()
    {
        if (PopupManager.isPopupOn())
        {
            PopupManager.CheckRebirthOpen();
            PopupManager.close(isAll: true);
        }
        CreateRoot();
    }

    protected override void OnStarted() => MainCameraSearch();

    public void CreateRoot()
    {
        var place = UIRootPos.OrNull() ?? Transform;
        var root = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, "CutSceneUIRoot", place, true);
        root.OrNull()?.Name = "UI Root(NEW)";
        if (root.OrNull()?.GetComponent<CutSceneUIGenerator>() is not { } generator)
            return;
        if (GetComponent<CutSceneManager>() is { } scene)
            generator.SetSkipButton(scene);
        DialogueLayer = generator.getDialogueLayer();
        LoadDialogue();
    }

    public void LoadDialogue()
    {
        dialogue_list = DIALOGUE == "" ? [] : MainDataProvider.getDialogueProvider()?.getList(DIALOGUE) ?? [];
        dialogue_idx = 0;
    }

    /// <summary>Finds the field's camera and deactivates it, because the cut scene has its own.</summary>
    public void MainCameraSearch()
    {
        if (m_Camera.Alive())
            return;
        m_Camera = World.FindWithTag("MainCamera");
        m_Camera.OrNull()?.SetActive(false);
    }

    public void ShowDialogue()
    {
        if (dialogue_list == null || dialogue_idx >= dialogue_list.Count)
        {
            Log.Error($"ShowDialogue IDX Error {dialogue_list} {dialogue_idx}");
            return;
        }
        var line = dialogue_list[dialogue_idx].Told(withPortrait: false);
        hideDialogue();
        if (string.IsNullOrEmpty(line.DIALOGUE_PREFAB) || !DialogueLayer.Alive())
            return;
        heroDialogueUI = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, line.DIALOGUE_PREFAB,
            DialogueLayer.Transform, true);
        if (!heroDialogueUI.Alive())
            return;
        heroDialogueUI.GetComponent<DataMapper>().OrNull()?.setData(line);
        dialogue_idx++;
    }

    public void hideDialogue()
    {
        heroDialogueUI.Destroy();
        heroDialogueUI = null;
    }

    protected override void OnDisabled()
    {
        if (VLSceneManager.IsLeaving)
            return;
        m_Camera.OrNull()?.SetActive(true);
        m_Camera = null;
        PopupManager.CheckRebirthPopup();
    }
}

/// <summary>The layout of a cut scene's screen: the place for its dialogue, and the skip button.</summary>
public class CutSceneUIGenerator : Component
{
    public SceneObject? DialogueLayer;
    public EventTrigger? skipButton;

    public SceneObject? getDialogueLayer() => DialogueLayer;

    /// <summary>Connects the skip button and the back key to `EndCutScene` of `AnimationRoot`.</summary>
    public void SetSkipButton(Component AnimationRoot)
    {
        var end = new EventBinding { target = AnimationRoot, method = "EndCutScene" };
        skipButton.OrNull()?.onClick.bindings.Add(end);
        var back = Object.GetOrAddComponent<DeviceBackController>();
        back.d_back.back_type = BACK_TYPE.MOVIE_SCENE;
        back.d_back.event_cb.Set(() =>
        {
            end.Run();
            back.OrNull()?.Enabled = false;
        });
        back.RefreshSetting();
    }
}
