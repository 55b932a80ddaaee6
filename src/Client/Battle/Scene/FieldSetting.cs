using vq;

namespace Larkfield;

/// <summary>A field's configuration with its camera settings. Each of the four hero sizes has a back view (BV) and a
/// quarter view (QV), on foot and riding. Immutable.</summary>
public class FieldSetting
{
    /// <summary>The `FieldType` of towns.</summary>
    public const byte TownType = 1;

    public readonly string fieldName;
    public readonly FieldConfigToClientCompact def;
    public readonly CBattleCameraConfigPreset cameraConfig;
    public readonly ICameraParam? cameraOptionDefault;

    public readonly UnitSettingByHeight
        BVsmallUnitSetting, BVnormalUnitSetting, BVbigUnitSetting, BVbiggerUnitSetting,
        BVRidesmallUnitSetting, BVRidenormalUnitSetting, BVRidebigUnitSetting, BVRidebiggerUnitSetting,
        QVsmallUnitSetting, QVnormalUnitSetting, QVbigUnitSetting, QVbiggerUnitSetting,
        QVRidesmallUnitSetting, QVRidenormalUnitSetting, QVRidebigUnitSetting, QVRidebiggerUnitSetting;

    static WorldParams Assets => KBattleScript.worldParam;

    /// <summary>Loads the field's camera configuration, whose asset `def` names. Throws if it doesn't exist.</summary>
    public FieldSetting(string fieldName, FieldConfigToClientCompact def)
        : this(fieldName, def, Assets.GetPrefab<CBattleCameraConfigPreset>(def.CAMERA_CONFIG, false, false).OrNull()
            ?? throw new InvalidDataException($"The field {fieldName} has no camera configuration"))
    {
    }

    internal FieldSetting(string fieldName, FieldConfigToClientCompact def, CBattleCameraConfigPreset c)
    {
        this.fieldName = fieldName;
        this.def = def;
        cameraConfig = c;
        cameraOptionDefault = Assets.GetCameraParam(c.DEFAULT_CAMERA, null);

        (BVsmallUnitSetting, BVRidesmallUnitSetting) = Resolve(c.CAMERA_SMALL_HERO, c.CAMERA_RIDE_SMALL_HERO,
            c.CAMERA_START_PRESET_SMALL, c.CAMERA_CONTROL_SMALL, c.CAMERA_CONTROL_SMALL_IN_BATTLE);
        (BVnormalUnitSetting, BVRidenormalUnitSetting) = Resolve(c.CAMERA_NORMAL_HERO, c.CAMERA_RIDE_NORMAL_HERO,
            c.CAMERA_START_PRESET_NORMAL, c.CAMERA_CONTROL_NORMAL, c.CAMERA_CONTROL_NORMAL_IN_BATTLE);
        (BVbigUnitSetting, BVRidebigUnitSetting) = Resolve(c.CAMERA_BIG_HERO, c.CAMERA_RIDE_BIG_HERO,
            c.CAMERA_STARTL_PRESET_BIG, c.CAMERA_CONTROL_BIG, c.CAMERA_CONTROL_BIG_IN_BATTLE);
        (BVbiggerUnitSetting, BVRidebiggerUnitSetting) = Resolve(c.CAMERA_BIGGER_HERO, c.CAMERA_RIDE_BIGGER_HERO,
            c.CAMERA_STARTL_PRESET_BIGGER, c.CAMERA_CONTROL_BIGGER, c.CAMERA_CONTROL_BIGGER_IN_BATTLE);

        (QVsmallUnitSetting, QVRidesmallUnitSetting) = Resolve(c.QV_CAMERA_SMALL_HERO, c.QV_CAMERA_RIDE_SMALL_HERO,
            c.QV_CAMERA_START_PRESET_SMALL, c.QV_CAMERA_CONTROL_SMALL, c.QV_CAMERA_CONTROL_SMALL_IN_BATTLE);
        (QVnormalUnitSetting, QVRidenormalUnitSetting) = Resolve(c.QV_CAMERA_NORMAL_HERO, c.QV_CAMERA_RIDE_NORMAL_HERO,
            c.QV_CAMERA_START_PRESET_NORMAL, c.QV_CAMERA_CONTROL_NORMAL, c.QV_CAMERA_CONTROL_NORMAL_IN_BATTLE);
        (QVbigUnitSetting, QVRidebigUnitSetting) = Resolve(c.QV_CAMERA_BIG_HERO, c.QV_CAMERA_RIDE_BIG_HERO,
            c.QV_CAMERA_STARTL_PRESET_BIG, c.QV_CAMERA_CONTROL_BIG, c.QV_CAMERA_CONTROL_BIG_IN_BATTLE);
        (QVbiggerUnitSetting, QVRidebiggerUnitSetting) = Resolve(c.QV_CAMERA_BIGGER_HERO, c.QV_CAMERA_RIDE_BIGGER_HERO,
            c.QV_CAMERA_STARTL_PRESET_BIGGER, c.QV_CAMERA_CONTROL_BIGGER, c.QV_CAMERA_CONTROL_BIGGER_IN_BATTLE);

        LoadNpcCameras();
    }

    // Returns the camera settings on foot and riding, for heroes of one height in one view. Settings that `start` lacks
    // come from `hero`, and those that `hero` lacks come from the field's default camera.
    (UnitSettingByHeight OnFoot, UnitSettingByHeight Riding) Resolve(CameraKeyBasePreset? hero,
        CameraKeyBasePreset? ride, CameraKeyBasePreset? start, UserCameraControl? control, UserCameraControl? inBattle)
    {
        var onFoot = Assets.GetCameraOptionOverrideDefault(hero, cameraOptionDefault);
        var riding = Assets.GetCameraOptionOverrideDefault(ride, cameraOptionDefault) ?? onFoot;
        var atStart = Assets.GetCameraOptionOverrideDefault(start, onFoot);
        return (new(onFoot, atStart, Assets, control, inBattle), new(riding, atStart, Assets, control, inBattle));
    }

    // Preloads the camera settings that apply near certain NPCs. There is one for each size of hero.
    void LoadNpcCameras()
    {
        foreach (var set in def.NPC_CAMERA ?? [])
        {
            Assets.GetCameraOption(set.CAMERA_FOR_SMALL);
            Assets.GetCameraOption(set.CAMERA_FOR_NORMAL);
            Assets.GetCameraOption(set.CAMERA_FOR_BIG);
            Assets.GetCameraOption(set.CAMERA_FOR_BIGGER);
        }
    }

    /// <summary>Returns the camera movement that plays when the field starts. `heightType` is the hero's height, from 0
    /// (small) to 3 (very tall).</summary>
    public CCameraMovingPreset? GetInitialCameraMovingPreset(byte heightType) => heightType switch
    {
        0 => cameraConfig.CAMERA_INITIAL_PRESET_SMALL,
        1 => cameraConfig.CAMERA_INITIAL_PRESET_NORMAL,
        2 => cameraConfig.CAMERA_INITIAL_PRESET_BIG,
        3 => cameraConfig.CAMERA_INITIAL_PRESET_BIGGER,
        _ => null,
    };
}
