using System.Numerics;

namespace Larkfield;

/// <summary>The root of a cut scene, which plays over the field with its own cameras and heroes. The animations begin
/// when all of its heroes are loaded. The scene ends by its `CutSceneEndManager`, the skip button or the back
/// key.</summary>
public class CutSceneManager : Component
{
    public bool skip = true, in_peace = true;

    /// <summary>Whether the scene ends with a black screen, which stays for `duration` seconds.</summary>
    public bool end_blackscreen;
    public float duration = 3;

    /// <summary>Animation players that start together with the one on this object.</summary>
    public ClipPlayer[] ani_list = [];
    public Vector3 SkipButtonPos = new(560, 329, -10);

    [State] public DeviceBackController? dbc;
    [State] public SceneObject? minimapObj;
    [State] public int loading_cnt;

    bool isSetUp, isInCutScene;

    protected override void OnEnabled() => HoldCutScene();

    static void HoldCutScene() => QuestDialogueController.HoldCameraCutScene();
    static void ReleaseCutScene() => QuestDialogueController.ReleaseCameraCutScene();

    protected override void OnStarted()
    {
        isSetUp = true;
        LoadingController.OnBG();
        if (in_peace && KBattleScript.s_instance.OrNull() is { } field)
        {
            isInCutScene = true;
            field.SetCutScene(true);
        }
        minimapObj = UIOnOffManager.FindObject("SET_MAP", "02_MiniMap");
        if (minimapObj is { ActiveSelf: false })
            minimapObj = null;
        MainUIManager.OffMainUI();
        PopupManager.ShowLayer.OrNull()?.SetActive(false);
        VLFindMinimapCamera.MinimapOff();
        LoadingController.SetLoadingOnlyUI(false, true);
        if (skip)
            OfferSkip();
    }

    void OfferSkip()
    {
        InitSkipButton();
        dbc = Object.GetOrAddComponent<DeviceBackController>();
        if (dbc.d_back.back_type == BACK_TYPE.NONE)
            dbc.d_back.back_type = BACK_TYPE.MOVIE_SCENE;
        if (dbc.d_back.event_cb.IsEmpty)
            dbc.d_back.event_cb.Add(() =>
            {
                EndCutScene();
                dbc.OrNull()?.Enabled = false;
            });
        dbc.RefreshSetting();
    }

    void InitSkipButton()
    {
        if (VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.SLOT, "Button_QuestSkip", Transform,
            SkipButtonPos, true) is not { } button)
            return;
        button.Name = "Button_CutSceneSkip";
        var handler = button.GetComponentBelow<UIButtonHandler>(includeInactive: true).OrNull()
            ?? button.AddComponent<UIButtonHandler>();
        handler.handler = SkipQuest;
    }

    public void SkipQuest() => EndCutScene();

    public void AddLoadingHero() => loading_cnt++;

    /// <summary>Called by each hero loader when its hero is ready. Starts the animations as soon as all heroes are
    /// ready.</summary>
    public void StartAnimation()
    {
        if (--loading_cnt != 0)
            return;
        if (GetComponent<ClipPlayer>() is not { } own)
            return;
        own.Play();
        StartAniList();
    }

    void StartAniList()
    {
        foreach (var player in ani_list)
            player.OrNull()?.Play();
    }

    public void EndCutScene()
    {
        if (end_blackscreen)
            PopupManager.showBlackScreen(duration);
        NewQuestSceneManager.UnloadQuestScene();
    }

    protected override void OnDisabled()
    {
        if (VLSceneManager.IsLeaving || !MainDataManager.instance.Alive())
            return;
        Guard.Run(ReleaseCutScene);
        if (!isSetUp)
            return;
        isSetUp = false;
        Guard.Run(ShowHudAgain);
        if (!isInCutScene)
            return;
        isInCutScene = false;
        KBattleScript.SetCutSceneMode(false);
    }

    void ShowHudAgain()
    {
        MainUIManager.OnMainUI();
        if (!minimapObj.Alive())
            return;
        minimapObj = null;
        UIOnOffManager.SetByTag("SET_MAP", true);
        VLFindMinimapCamera.MinimapOn();
    }
}

/// <summary>Ends the cut scene when this object is activated. The scene's animation does that at its end.</summary>
public class CutSceneEndManager : Component
{
    public CutSceneManager? cutSceneMgr;

    protected override void OnEnabled() => cutSceneMgr.OrNull()?.EndCutScene();
}

/// <summary>Loads the hero `HERO_ID` for a cut scene, at this object's position. The object must be a direct child of
/// the scene's root, which waits until all heroes are loaded.</summary>
public class CutSceneHeroLoader : Component
{
    /// <summary>The id of the hero to load, such as "HARAM".</summary>
    public string HERO_ID = "";
    public bool NO_WEAPON;
    public string LayerName = "";
    public AnimationController? ANI_OVERRIDER;

    NPCUnitObject? unit;

    protected override void OnEnabled()
    {
        Object.Parent.OrNull()?.Send("AddLoadingHero");
        LoadHero();
    }

    public void LoadHero()
    {
        var hero = SceneUnits.IndexOf(HERO_ID);
        if (hero != 0)
            foreach (var placeholder in Object.Children)
                placeholder.SetActive(false);
        unit = hero != 0 ? NPCUnitObject.CreateHeroUnit(hero, Transform, NO_WEAPON, false) : null;
        if (unit is not { mgo.rt: { } root })
        {
            Log.Error("NPC ERROR :" + HERO_ID);
            TellReady();   // Report the hero as ready although he is missing, or the scene would wait for him forever.
            return;
        }
        root.LocalRotation = Angles.ToRotation(new(0, -90, 0));
        if (LayerName != "")
            VLUtil.ChangeLayers(root.Object, LayerName);
        SceneUnits.WhenReady(this, unit, () =>
        {
            if (ANI_OVERRIDER.Alive() && unit.mgo.animator.OrNull() is { } animator)
                animator.Controller = ANI_OVERRIDER;
            SceneUnits.KeepDetail(unit);
            TellReady();
        });
    }

    void TellReady() => VLUtil.Invoke2(this, () => Object.Parent.OrNull()?.Send("StartAnimation"), 0.1f, "");

    protected override void OnDisabled()
    {
        unit?.setEnd();
        unit = null;
    }
}
