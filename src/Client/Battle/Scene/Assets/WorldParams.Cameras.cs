namespace Larkfield;

// Camera options, by their asset id or their preset.
public partial class WorldParams
{
    // Options by id; null for ids that have none.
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

    /// <summary>The camera option with this id, laid over `def`. Without an option it is `def`, unlike in the overload
    /// for presets.</summary>
    public ICameraParam? GetCameraOptionOverrideDefault(uint prefab, ICameraParam? def)
        => GetCameraOption(prefab).ApplyTo(def);

    /// <summary>The preset's camera option, laid over `def`. Without a preset it is null, unlike in the overload for
    /// ids, so that the caller can choose another camera.</summary>
    public ICameraParam? GetCameraOptionOverrideDefault(CameraKeyBasePreset? prefab, ICameraParam? def)
        => prefab.Alive() ? prefab.getCameraOption.ApplyTo(def) : null;
}
