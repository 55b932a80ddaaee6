using System.Runtime.CompilerServices;

namespace Larkfield;

/// <summary>Ids of layers, animator states and shader properties, cached so that each name is looked up only
/// once.</summary>
public static class MotiveConst
{
    static readonly string[] layers = Define();

    public const float AUTO_DELAY = 2;
    public static readonly int SORTING_LAYER_LOADING = SortingLayers.Find("Loading");

    public static readonly int ANIM_STATE_LOCOMOTION = Animator.StringToHash("Locomotion"),
        ANIM_STATE_RIDE = Animator.StringToHash("Ride"),
        ANIM_STATE_SIT_LOOP = Animator.StringToHash("Sit_Loop"), ANIM_STATE_SIT_START = Animator.StringToHash("Sit_Start"),
        ANIM_STATE_SIT_END = Animator.StringToHash("Sit_End"), ANIM_STATE_HIDE_WEAPON = Animator.StringToHash("HideWeapon"),
        ANIM_BOOL_RIDE = Animator.StringToHash("Ride"), ANIM_FLOAT_VERTICAL = Animator.StringToHash("Vertical"),
        ANIM_FLOAT_BATTLE_MODE = Animator.StringToHash("BattleMode");

    public static readonly int LAYER_TERRAIN_BG = Layers.Find("BG (Terrain)"), LAYER_DEFAULT = Layers.Find("Default"),
        LAYER_UNIT_NAME = Layers.Find("UnitName"),
        LAYER_UI = Layers.Find("UI"), LAYER_HUD = Layers.Find("HUD"), LAYER_UI_UNIT = Layers.Find("Unit (UI)"),
        LAYER_FOGGY_LIGHT = Layers.Find("FoggyLight");

    public static readonly int MASK_LAYER_TERRAIN_BG = 1 << LAYER_TERRAIN_BG, MASK_LAYER_UNIT_NAME = 1 << LAYER_UNIT_NAME,
        MASK_LAYER_UNIT_UI = 1 << LAYER_UI_UNIT;

    // The ids of shader properties. Each field is named after its property.
    public static readonly int PointLightColor = Id(), PointLightPosition = Id(), PointLightIntensity = Id(),
        PointLightExponent = Id(), Offset = Id(),
        IntersectionRange = Id(), SrcMode = Id(), DstMode = Id(), InterpolationValue = Id(), _Visibility = Id(),
        _SrcBlend = Id(), _DstBlend = Id(),
        _ZWrite = Id(), _FrustumCornersWS = Id(), _CameraWS = Id(), _HeightParams = Id(), _DistanceParams = Id(),
        _SmoothnessTextureChannel = Id(),
        _AutoExposure = Id(), _BumpMap = Id(), _DetailNormalMap = Id(), _SpecGlossMap = Id(), _MetallicGlossMap = Id(),
        _ParallaxMap = Id(),
        _DetailAlbedoMap = Id(), _HeightMap = Id(), _CutOut = Id(), _SceneFogParams = Id(), _SceneFogMode = Id(),
        _MainTex = Id(), _Alpha = Id(),
        _Tiling = Id(), _Cutout = Id(), _InvFade = Id(), _FadeAlphaPow = Id(), _Cutoff = Id(), _Fade = Id(), _Chanel = Id(),
        _Color = Id(),
        _TintColor = Id(), _CoreColor = Id(), _EmissionColor = Id(), _AngleR = Id(), _ColorAdd = Id(), _InColorAdd = Id(),
        _OutRangeStrength = Id(),
        _InRangeStrength = Id(), _LimiteTime = Id(), _OffsetYHeightMap = Id(), _fBright = Id(), _Image01_X_Speed = Id(),
        _Image01_Y_Speed = Id(),
        _Image02_X_Speed = Id(), _Image02_Y_Speed = Id(), _BlurStrength = Id(), _BlurWidth = Id(), _iHeight = Id(),
        _iWidth = Id(),
        _GrabTextureMobile = Id(), _GrabTextureMobileScale = Id(), _Threshold = Id(), _Curve = Id(), _PrefilterOffs = Id(),
        _SampleScale = Id(),
        _Intensity = Id(), _BaseTex = Id(), _Tex_NextFrame = Id(), _DecalMatr = Id(), _TwistScale = Id(), _HDRAdjust = Id(),
        _ClipTex = Id(),
        _Progress = Id(), _XBorderScale = Id(), _YBorderScale = Id(), _BorderScale = Id(), _AngleCos = Id(), _AngleSin = Id();

    /// <summary>The key of the option for showing names on the minimap and above heads.</summary>
    public const string OPT_MINIMAP_NICKNAME = "MINIMAP_SHOW_NAME";

    /// <summary>The maximum number of parameters in a query of the static data.</summary>
    public const int SQLITE_MAX_VARIABLES = 999;

    internal static bool initialized;

    static int Id([CallerMemberName] string name = "") => ShaderProperty.Id(name);

    /// <summary>Defines the layers that layouts, scenes and cameras refer to. Must run before any of them is
    /// loaded.</summary>
    public static void DefineLayers() => _ = layers;

    static string[] Define()
    {
        Layers.Define("Default", "UI", "HUD", "Unit (UI)", "BG (Terrain)", "StaticBatch", "Hero", "NPC", "SceneNPC",
            "UnitName", "MiniMap", "FoggyLight", "Publisher");
        SortingLayers.Define("Default", "2", "Loading");
        return [.. Layers.Names];
    }

    public static bool isUILayer(int layer) => layer == LAYER_UI || layer == LAYER_HUD;

    /// <summary>Loads the player's saved camera options. Only the first call has an effect.</summary>
    public static void Initialize()
    {
        if (initialized)
            return;
        initialized = true;
        CameraControl.LoadOptions();
    }
}
