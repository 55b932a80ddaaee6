namespace Larkfield;

// Looks up camera options by asset id or by preset.
public partial class WorldParams
{
    // Cached options by asset id. Null if the asset has none.
    readonly Dictionary<uint, ICameraOption?> cameraOptions = [];

    public ICameraOption? GetCameraOption(uint prefab)
    {
        if (!cameraOptions.TryGetValue(prefab, out var option))
            cameraOptions[prefab] = option = GetPrefab<CameraKeyExPreset>(prefab, false, false).OrNull()?.cameraOption;
        return option;
    }

    public ICameraOption? GetCameraOption2(uint prefab) => GetCameraOption(prefab);
    public ICameraOption? GetCameraOption2(CameraKeyBasePreset? prefab) => prefab.OrNull()?.getCameraOption;

    public ICameraParam? GetCameraParam(uint prefab, ICameraParam? def) => GetCameraOption(prefab) ?? def;
    public ICameraParam? GetCameraParam(CameraKeyBasePreset? k, ICameraParam? def) => GetCameraOption2(k) ?? def;

    /// <summary>Returns `def`, changed by the camera option in the asset `prefab`. Returns `def` itself if the asset
    /// has none.</summary>
    public ICameraParam? GetCameraOptionOverrideDefault(uint prefab, ICameraParam? def)
        => GetCameraOption(prefab).ApplyTo(def);

    /// <summary>Returns `def` with the preset's camera settings applied, or null if there is no preset.</summary>
    public ICameraParam? GetCameraOptionOverrideDefault(CameraKeyBasePreset? prefab, ICameraParam? def)
        => prefab.Alive() ? prefab.getCameraOption.ApplyTo(def) : null;
}
