using System.Globalization;

namespace Larkfield;

/// <summary>The root object of a screen, such as the bag. The static members open and close screens, which form a stack
/// above the HUD of the field ("home").</summary>
public partial class MainSceneItem : Component
{
    const string Town = "UI_Default_Town", Battle = "UI_Default_Battle", HeroChoice = "03_Scene_Select_Hero",
        FrameLimitKey = "FrameLimitValueString";
    const int ScreenFrameRate = 30;

    /// <summary>The name of this screen's scene.</summary>
    public string sceneName = "";

    /// <summary>Whether the field behind this screen is hidden.</summary>
    public bool MainCamOff = true;

    /// <summary>Whether to limit the frame rate while this screen is open. A menu needs fewer frames than a
    /// battle.</summary>
    public bool FPSLimit = true;

    [State] public Camera? cam;
    [State] public MobileBloomGlow? bloom;

    /// <summary>The field camera's culling mask from before the field was hidden; 0 while the field is
    /// visible.</summary>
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
        if (coveredTabs.Remove(sceneName, out var tabs))
            VLTabManager.Restore(tabs);   // before the tabs below this object are shown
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
        backPressedAt = double.NegativeInfinity;
        Restore();
        // The next screen may already have added its own active handlers, so remove only the inactive ones.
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
            (backPressedAt, backPressedOver) = (Clock.RealTime, Front);
        if (Clock.RealTime - backPressedAt > RequestTime || MainDataManager.IsLoading() || PopupManager.IsActiveLoadingPopup())
            return;
        backPressedAt = double.NegativeInfinity;
        // The player meant what he saw when he pressed the key. If that has closed meanwhile, or something else has opened
        // in front of it, there is nothing left to do.
        if (Front == backPressedOver)
            backLogic();
    }
}
