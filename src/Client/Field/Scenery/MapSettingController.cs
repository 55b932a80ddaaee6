using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>The colours of a map's lights. Only `m_BakeLightColor` is used, as the colour of shadows.</summary>
[LayoutData]
public sealed class SceneLight
{
    public Vector4 m_SkyColor, m_EquatorColor, m_GroundColor, m_BakeLightColor, m_BuildDirectionLightColor;
}

/// <summary>A map's settings for the minimap.</summary>
[LayoutData]
public sealed class MiniMapProperty
{
    public float SIZE_STEP = 2, SIZE_MIN = 120, SIZE_MAX = 120, BASE_MARK_SCALE = 28;
    public bool LINK_TO_UNIT;
    public SceneObject? MiniMapCamAnchor;
}

/// <summary>The settings of one map, applied when its scene loads. Each level has an object named
/// "MapSettingController" with this component.</summary>
public sealed partial class MapSettingController : Component
{
    const string DynamicObjectOption = "GraphicOption_dynamicObject";
    const int FullDecoration = 2, FogOnly = 1;

    /// <summary>The settings of the map that was loaded last.</summary>
    public static MapSettingController? instance;

    /// <summary>Raised when a new map is loaded and `instance` contains its settings.</summary>
    public static event Action? OnInstanceUpdate;

    // The main camera's default profile, used for maps without their own.
    static PostProcessingProfile? defaultPostProcessProfile;

    public PostProcessingProfile? postProcessProfile;
    public DirectionalLight? DirectionalLightMixed;
    public bool AutoShadowSetting = true;
    public SceneLight m_SceneLight = new();

    /// <summary>The parent of decoration that the graphics options can hide. If not set, the object named "_Dynamic" is
    /// used.</summary>
    public SceneObject? m_DynamicObject;

    /// <summary>Has no effect, because no shader uses the depth texture.</summary>
    public bool UseCameraDepth;
    public bool UseCameraFar;
    public float CameraFar = 80;

    /// <summary>If a hill hides the hero, the camera moves between the two. This is its distance from the hill, as a
    /// fraction of the distance between the hill and the hero's head.</summary>
    public float TerrainCamToward = 0.2f;

    /// <summary>Obstacles that open one after the other as the player progresses through the stage.</summary>
    public SceneObject?[]? m_Obstacle;
    public WallHideOption wallHideOption = new();
    public MiniMapProperty miniMapProperty = new();

    /// <summary>The template of the cutscene popup that opens after the loading screen. Ignored in stages whose
    /// `STAGE_TYPE` is "NORMAL".</summary>
    public string cutSceneName = "";

    static int DecorationLevel => GraphicOptionSetter.GetOption(DynamicObjectOption).val;

    protected override void OnCreated()
    {
        instance = this;
        DynamicInactive();
        StartRoutine(SearchCamera());
        StartRoutine(SearchAudioRoot());
        OnInstanceUpdate?.Invoke();
    }

    protected override void OnEnabled()
    {
        LoadingIndicatorController.s_instance.OrNull()?.HiddenIfNotCheckNetworkText();
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.onLoadingClose += PlayCutScene;
    }

    protected override void OnDisabled()
    {
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.onLoadingClose -= PlayCutScene;
    }

    protected override void OnDestroyed()
    {
        if (ReferenceEquals(instance, this))
            instance = null;
        DestroySounds();
    }

    void PlayCutScene()
    {
        if (cutSceneName == "" || MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { STAGE_TYPE: "NORMAL" })
            return;
        if (Object.Parent.Alive())
            VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, cutSceneName,
                Object.Parent.Transform, true);
        else
            VLAssetManager.Instantiate(VLAssetManager.POPUP, cutSceneName, true);
    }

    /// <summary>Shows or hides the map's decoration and fog according to the graphics options.</summary>
    public void DynamicInactive()
    {
        if (!m_DynamicObject.Alive())
        {
            Log.Info("MapSettingController/m_DynamicObject == null!!!!");
            m_DynamicObject = World.FindComponents<Transform>(includeInactive: true)
                .Find(place => place.Name == "_Dynamic").OrNull()?.Object;
        }
        if (!m_DynamicObject.Alive())
            return;
        m_DynamicObject.SetActive(DecorationLevel == FullDecoration);
        Atmosphere.FogIsOn = DecorationLevel is FullDecoration or FogOnly;
    }

    public void CameraPlanesFarLength2() => CameraPlanesFarLength(World.FindWithTag("MainCamera"));

    public void CameraPlanesFarLength(SceneObject? cameraObject)
    {
        if (cameraObject.OrNull()?.GetComponent<Camera>() is { } camera)
            camera.FarPlane = UseCameraFar ? CameraFar : DecorationLevel == FullDecoration ? 90 : 80;
    }

    public void LightModeSetting()
    {
        if (!DirectionalLightMixed.Alive())
            return;
        DirectionalLightMixed.intensity = 1;
        if (!AutoShadowSetting)
            return;
        DirectionalLightMixed.shadowStrength = 1;
        DirectionalLightMixed.shadowColor = m_SceneLight.m_BakeLightColor;
    }

    IEnumerator SearchCamera()
    {
        SceneObject? camera;
        while (!(camera = World.FindWithTag("MainCamera")).Alive())
            yield return null;
        ApplyProfile(camera);
        CameraPlanesFarLength(camera);
        LightModeSetting();
    }

    void ApplyProfile(SceneObject camera)
    {
        var profile = postProcessProfile.OrNull() ?? defaultPostProcessProfile;
        if (!profile.Alive() || camera.GetComponent<PostProcessing>() is not { } effect)
            return;
        if (!defaultPostProcessProfile.Alive())
            defaultPostProcessProfile = effect.profile;
        effect.profile = profile;
        effect.Enabled = false;
        if (camera.GetComponent<VLCameraOptionControl>() is { } options)
            options.CheckChanged();
        else
            effect.Enabled = true;
    }

    /// <summary>Removes the obstacles that must no longer block the player at this step of the stage.</summary>
    public void ObstacleDisenable(int step)
    {
        foreach (var obstacle in m_Obstacle ?? [])
            obstacle.OrNull()?.GetComponentsBelow<StepProcessController>().ForEach(part => part.ProcessStep(step));
    }
}
