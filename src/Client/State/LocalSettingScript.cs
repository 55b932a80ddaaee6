namespace Larkfield;

// Loads the settings on first use, unless the splash scene has already loaded them.
[LayoutData]
public partial class LocalSettingScript
{
    public static void Load()
    {
        if (s_settings.Alive())
            return;
        s_settings = VLAssetManager.Load<LocalSettingScript>(VLAssetManager.PREFAB, "LocalSetting") ?? new();
        InitLocalSetting();
    }

    /// <summary>Sets the static fields of this class, such as `hideWeaponStates`, which comes from the loaded
    /// settings.</summary>
    public static void InitLocalSetting()
    {
        S_IPHONEX_BG_EXT_X = S_IPHONEX_BG_EXT_Y = int.MaxValue;
        S_IPHONEX_SCREEN_HALF_WIDTH = S_IPHONEX_SCREEN_HALF_HEIGHT = 0;
        hideWeaponStates = [.. (s_settings?.AnimStateHideWeapons ?? []).Select(Animator.StringToHash)];
    }
}
