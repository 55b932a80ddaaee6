namespace Larkfield;

/// <summary>One set of camera parameters. It is an asset of its own, so that several fields and NPCs can share
/// it.</summary>
public abstract class CameraKeyBasePreset : Component
{
    public abstract ICameraOption? getCameraOption { get; }
}

public class CameraKeyExPreset : CameraKeyBasePreset
{
    public CameraOptionEx cameraOption = new();

    public override ICameraOption? getCameraOption => cameraOption;
}

/// <summary>The scripted camera movement that plays when a field starts.</summary>
public class CCameraMovingPreset : Component
{
    public CameraMovingModel model = new();
}

[LayoutData]
public class CameraMovingModel
{
    public CameraMovingItem[] items = [];
}

/// <summary>The camera parameters at both ends of the ranges in which the player can pitch and zoom the
/// camera.</summary>
public class UserCameraControl : Component, IUserCameraControlParam
{
    public CameraKeyBasePreset? CAMERA_UP_KEY, CAMERA_DOWN_KEY, CAMERA_ZOOM_IN_KEY, CAMERA_ZOOM_OUT_KEY;

    public ICameraOption? upCameraOption => CAMERA_UP_KEY.OrNull()?.getCameraOption;
    public ICameraOption? downCameraOption => CAMERA_DOWN_KEY.OrNull()?.getCameraOption;
    public ICameraOption? zoomInCameraOption => CAMERA_ZOOM_IN_KEY.OrNull()?.getCameraOption;
    public ICameraOption? zoomOutCameraOption => CAMERA_ZOOM_OUT_KEY.OrNull()?.getCameraOption;
}

/// <summary>The camera settings for heroes of one size, in either the back view or the quarter view.</summary>
public class UnitSettingByHeight
{
    public ICameraParam? cameraOption, startCameraOption;

    public UnitSettingByHeight(ICameraParam? cameraOption, ICameraParam? startCameraOption, object? assets,
        IUserCameraControlParam? nonBattleControlParam, IUserCameraControlParam? inBattleControlParam)
    {
        this.cameraOption = cameraOption;
        this.startCameraOption = startCameraOption;
        this.nonBattleControlParam = nonBattleControlParam;
        this.inBattleControlParam = inBattleControlParam;
    }

    public IUserCameraControlParam? nonBattleControlParam { get; set; }
    public IUserCameraControlParam? inBattleControlParam { get; set; }
}
