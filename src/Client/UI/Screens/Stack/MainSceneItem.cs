using System.Globalization;

namespace Larkfield;

/// <summary>The top object of each screen. Screens are scenes over the field; the static part keeps the stack of those
/// that the player opened, from the base screen of the field ("home") up to the one on show. Only that one and the base
/// screens stay loaded.</summary>
public partial class MainSceneItem : Component
{
    const string Town = "UI_Default_Town", Battle = "UI_Default_Battle", HeroChoice = "03_Scene_Select_Hero",
        FrameLimitKey = "FrameLimitValueString";
    const int ScreenFrameRate = 30;

    /// <summary>The name of the scene that this is the top of.</summary>
    public string sceneName = "";

    /// <summary>Whether the field behind this screen is hidden.</summary>
    public bool MainCamOff = true;

    /// <summary>Whether the frame rate is limited: a menu needs fewer frames than a battle.</summary>
    public bool FPSLimit = true;

    [State] public Camera? cam;
    [State] public MobileBloomGlow? bloom;

    /// <summary>The field camera's culling mask before it was hidden; 0 while it isn't.</summary>
    [State] public int m_CameraCulling;

    public static bool IsDefaultUIScene(string? s) => s is Town or Battle;

    protected override void OnCreated()
    {
        if (IsDefaultUIScene(sceneName))
            BeginStack();
        loaded[sceneName] = this;
        VLSceneManager.onSceneChanged += LogSceneChange;
        if (World.Find("Main Camera") is not { } main || main.Parent.Alive())
            return;
        cam = main.GetComponent<Camera>();
        bloom = main.GetComponent<MobileBloomGlow>();
    }

    protected override void OnEnabled()
    {
        LoadingController.SetLoadingOnlyUI(false, true);
        if (!IsWanted())
        {
            Discard();
            return;
        }
        if (IsDefaultUIScene(sceneName) || sceneName == "UI_Scene")
            MainUIManager.OnMainUI();
        else
            MainUIManager.OffMainUI();
        if (m_CameraCulling != 0)
            HideField();
        if (!FPSLimit)
            return;
        OptionController.SetFrameRate(ScreenFrameRate, false);
        KeyValueStore.Set(FrameLimitKey, ScreenFrameRate);
    }

    protected override void OnStarted()
    {
        if (!MainCamOff)
            return;
        if (cam.Alive())
            m_CameraCulling = cam.CullingMask;
        HideField();
    }

    protected override void OnDisabled()
    {
        Restore();
        // the screen that follows may be there already, so only ended handlers are removed
        Device_Back.RemoveAll(d => !d.Alive() || !d.IsActiveAndEnabled);
    }

    protected override void OnDestroyed()
    {
        if (loaded.GetValueOrDefault(sceneName) == this)
            loaded.Remove(sceneName);
        VLSceneManager.onSceneChanged -= LogSceneChange;
        Restore();
    }

    static void LogSceneChange() => Log.Error("SCENE CHANGED!");

    void HideField()
    {
        if (cam.Alive())
            cam.CullingMask = 0;
        if (bloom.Alive())
            bloom.Enabled = false;
    }

    void Restore()
    {
        if (m_CameraCulling != 0)
        {
            if (cam.Alive())
                cam.CullingMask |= m_CameraCulling;
            if (bloom.Alive())
                bloom.Enabled = true;
        }
        if (!FPSLimit)
            return;
        var v = OptionController.FrameValue;
        KeyValueStore.Set(FrameLimitKey, v == 60 ? "FULL" : v.ToString(CultureInfo.InvariantCulture));
        OptionController.SetFrameRate(v, true);
    }

    protected override void OnUpdate()
    {
        if (Input.BackPressed)
            backLogic();
    }
}
