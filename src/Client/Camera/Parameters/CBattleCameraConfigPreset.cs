using System.Numerics;

namespace Larkfield;

/// <summary>How fast the camera blends toward a new pose: rotation and field of view in degrees a second, distance in
/// metres a second.</summary>
public interface ICameraSpeedSetting
{
    float rotatation { get; }
    float distance { get; }
    float fov { get; }
}

/// <summary>The settings of a field for the camera, and for how many units it shows. Names with QV apply when the
/// camera looks down at an angle (quarter view).</summary>
public class CBattleCameraConfigPreset : Component, ICameraSpeedSetting
{
    /// <summary>The radius in metres within which units get their models, and the minimum seconds for which a unit then
    /// stays shown or hidden.</summary>
    public float REALIZE_RADIUS = 20, SHOW_KEEP_TIME = 3, HIDE_KEEP_TIME = 3;

    /// <summary>The minimum and maximum number of units whose models are shown. The player's option for shown units is
    /// a percentage of the maximum.</summary>
    public int MIN_SHOW_UNITS = 3, MAX_SHOW_UNITS = 10;
    public int SHOW_TARGET_TO_ME = 200, SHOW_SAME_PARTY_PROIRTY = 100, SHOW_SAME_CAMP_PROIRTY = 50,
        SHOW_MOB_PRIORITY = 40, SHOW_ENEMY_CAMP_PRIORITY = 40;

    public SceneObject? MiniMapMyArrow, MiniMapMobArrow, MiniMapNpcArrow, MiniMapPartyArrow, MiniMapGuildArrow;

    public float CAMERA_SPEED_ROTATE = 90, CAMERA_SPEED_DISTANCE = 3, CAMERA_SPEED_FOV = 10;

    /// <summary>The usual camera parameters in the field. The presets below override them in special cases, for example
    /// while the hero is riding.</summary>
    public CameraKeyBasePreset? DEFAULT_CAMERA;
    public CameraKeyBasePreset? CAMERA_SMALL_HERO, CAMERA_NORMAL_HERO, CAMERA_BIG_HERO, CAMERA_BIGGER_HERO;
    public CameraKeyBasePreset? CAMERA_RIDE_SMALL_HERO, CAMERA_RIDE_NORMAL_HERO, CAMERA_RIDE_BIG_HERO,
        CAMERA_RIDE_BIGGER_HERO;

    /// <summary>The scripted camera movements at the start of a field, by the hero's size.</summary>
    public CCameraMovingPreset? CAMERA_INITIAL_PRESET_SMALL, CAMERA_INITIAL_PRESET_NORMAL, CAMERA_INITIAL_PRESET_BIG,
        CAMERA_INITIAL_PRESET_BIGGER;
    public CameraKeyBasePreset? CAMERA_START_PRESET_SMALL, CAMERA_START_PRESET_NORMAL, CAMERA_STARTL_PRESET_BIG,
        CAMERA_STARTL_PRESET_BIGGER;

    public CameraKeyBasePreset? QV_DEFAULT_CAMERA;
    public CameraKeyBasePreset? QV_CAMERA_SMALL_HERO, QV_CAMERA_NORMAL_HERO, QV_CAMERA_BIG_HERO, QV_CAMERA_BIGGER_HERO;
    public CameraKeyBasePreset? QV_CAMERA_RIDE_SMALL_HERO, QV_CAMERA_RIDE_NORMAL_HERO, QV_CAMERA_RIDE_BIG_HERO,
        QV_CAMERA_RIDE_BIGGER_HERO;
    public CCameraMovingPreset? QV_CAMERA_INITIAL_PRESET_SMALL, QV_CAMERA_INITIAL_PRESET_NORMAL,
        QV_CAMERA_INITIAL_PRESET_BIG, QV_CAMERA_INITIAL_PRESET_BIGGER;
    public CameraKeyBasePreset? QV_CAMERA_START_PRESET_SMALL, QV_CAMERA_START_PRESET_NORMAL,
        QV_CAMERA_STARTL_PRESET_BIG, QV_CAMERA_STARTL_PRESET_BIGGER;

    public UserCameraControl? CAMERA_CONTROL_SMALL, CAMERA_CONTROL_NORMAL, CAMERA_CONTROL_BIG, CAMERA_CONTROL_BIGGER;
    public UserCameraControl? QV_CAMERA_CONTROL_SMALL, QV_CAMERA_CONTROL_NORMAL, QV_CAMERA_CONTROL_BIG,
        QV_CAMERA_CONTROL_BIGGER;

    public SceneObject? HPBAR_ME, HPBAR_ALLY, HPBAR_ENEMY;
    public SceneObject? USER_NAME_ALLY, USER_NAME_ENEMY, USER_NAME_NPC;
    public bool SHOW_MY_NAME, SHOW_OTHER_USER_NAME, SHOW_NPC_NAME, SHOW_MOB_NAME;

    public UserCameraControl? CAMERA_CONTROL_SMALL_IN_BATTLE, CAMERA_CONTROL_NORMAL_IN_BATTLE,
        CAMERA_CONTROL_BIG_IN_BATTLE, CAMERA_CONTROL_BIGGER_IN_BATTLE;
    public UserCameraControl? QV_CAMERA_CONTROL_SMALL_IN_BATTLE, QV_CAMERA_CONTROL_NORMAL_IN_BATTLE,
        QV_CAMERA_CONTROL_BIG_IN_BATTLE, QV_CAMERA_CONTROL_BIGGER_IN_BATTLE;

    /// <summary>The template for the marks on the ground around the player's own hero. Matches have rings for all heroes
    /// instead, in `CAMP_SETTINGS`.</summary>
    public SceneObject? MY_MARKS;

    /// <summary>The settings of the camps (teams). Camp c uses the entry with the index (c mod 10) - 1.</summary>
    public CombatTeamSetting[] CAMP_SETTINGS = [];

    public float rotatation => CAMERA_SPEED_ROTATE;
    public float distance => CAMERA_SPEED_DISTANCE;
    public float fov => CAMERA_SPEED_FOV;
}

/// <summary>The colour of one camp, and the templates for names, health bars and focus marks that its allies and
/// enemies see.</summary>
[LayoutData]
public class CombatTeamSetting
{
    public Vector4 TEAM_COLOR;
    public SceneObject? ALLY_NAME, ENEMY_NAME, ALLY_HPBAR, ENEMY_HPBAR, ALLY_FOCUS, ENEMY_FOCUS;
}
