namespace Larkfield;

/// <summary>Runs a quest scene that is built as a state machine. The scene's states, animation clips and buttons call
/// methods of this class by name. Each child object is one step of the scene, as in a dialogue scene.</summary>
public partial class QuestStagehandController : QuestScenePlayer
{
    /// <summary>Whether the scene is being tested outside the game.</summary>
    public bool is_edit_mode;
    [State] public List<SceneObject>? s_list;
    [State] public int idx;

    /// <summary>The units that were created for this cut scene. They are removed when it ends.</summary>
    public readonly List<NPCUnitObject> new_list = [];

    readonly StepChain chain = new();

    protected override void OnStarted()
    {
        UIOnOffManager.SetByTag("HIDE_HUD", false);
        LoadingController.AddLoadingDoneEvent(InitScene);
    }

    void InitScene()
    {
        if (this.Alive())
            _Init();
    }

    void _Init()
    {
        s_list = QuestDialogueController.CollectSteps(Object);
        idx = 0;
        if (s_list.Count > 0)
            chain.Do(() => _GoScene(0));
    }

    public override void NextScene() => chain.Do(() => _GoScene(idx + 1));

    public void GeScene(SceneObject go)
    {
        if (s_list?.IndexOf(go) is { } step and >= 0)
            chain.Do(() => _GoScene(step));
    }

    void _GoScene(int i)
    {
        if (s_list == null || !this.Alive())
            return;
        if (i >= s_list.Count)
        {
            Close();
            return;
        }
        if (i > 0)
            QuestDialogueController.Leave(s_list[idx]);
        idx = i;
        s_list[i].SetActive(true);
    }

    // Closes the popup that contains this quest scene.
    void Close()
    {
        for (var o = Object; o.Alive(); o = o.Parent)
            if (PopupManager.list.Contains(o))
            {
                PopupManager.close(o);
                return;
            }
        PopupManager.close(isAll: false);
    }

    public void DelayNext(ShutterController sc) => CallLater(nameof(NextScene), sc.delayTime);

    public void HideHero(MyUnitDisplayer ud)
    {
        if (MainDataProvider.instance.Alive())
            KBattleScript.HideMyUnits(ud.hide);
        NextScene();
    }

    public void HideObject(string tag)
    {
        UIOnOffManager.SetByTag(tag, true);
        NextScene();
    }

    protected override void OnDisabled()
    {
        if (VLSceneManager.IsLeaving)
            return;
        UIOnOffManager.SetByTag("SHOW_HUD", false);
        // "SHOW_HUD" only brings back the bars above the units, so show the rest of the HUD as well.
        MainUIManager.OnMainUI();
        foreach (var unit in new_list)
            Guard.Run(unit.setEnd);
        new_list.Clear();
        dialogUnitDic.Clear();
        RemoveCameras();
    }
}
