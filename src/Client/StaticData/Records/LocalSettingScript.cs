namespace Larkfield;

/// <summary>Tuning values for the field, from the asset "LocalSetting". Distances are in metres, angles in
/// degrees.</summary>
public partial class LocalSettingScript
{
    /// <summary>The values from the asset "LocalSetting". Null until it is loaded.</summary>
    public static LocalSettingScript? s_settings;
    /// <summary>The animator hashes of the states in `AnimStateHideWeapons`.</summary>
    public static HashSet<int>? hideWeaponStates;

    // Sizes for very wide phone screens. Nothing sets them, so all screens are treated alike.
    public static int S_IPHONEX_BG_EXT_X = int.MaxValue, S_IPHONEX_BG_EXT_Y = int.MaxValue;
    public static int S_IPHONEX_BG_EXT_SIZE_X = 160, S_IPHONEX_BG_EXT_SIZE_Y = 20;
    public static int S_IPHONEX_SCREEN_HALF_WIDTH, S_IPHONEX_SCREEN_HALF_HEIGHT;

    /// <summary>Animator states in which a unit's weapon is hidden.</summary>
    public List<string>? AnimStateHideWeapons;
    public float RIDE_ON_TRACK_FAR_THAN = 20;
    public float SPREAD_TO_NPC_FAT_THAN = 10;
    public float SPREAD_TO_NPC_ANGLE = 45;
    public float PINCH_SPEED_MULTIPLY = 1;
    public int IPHONEX_BG_EXT_X = 1280, IPHONEX_BG_EXT_Y = 600;
    public int IPHONEX_BG_EXT_SIZE_X = 160, IPHONEX_BG_EXT_SIZE_Y = 20;
    public int IPHONEX_SCREEN_HALF_WIDTH = 740, IPHONEX_SCREEN_HALF_HEIGHT = 360;
}
