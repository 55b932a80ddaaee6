using System.Numerics;

namespace Larkfield;

/// <summary>The HUD's minimap: has the field keep its camera above the hero, and zooms it.</summary>
public class MiniMapController : Component
{
    static readonly Vector3 PictureScale = new(710, 610, 1);

    public Camera? miniMapCamera;

    /// <summary>An object that shows the camera's picture, for layouts that leave its size to the level's
    /// settings.</summary>
    public Transform? texture;

    /// <summary>The zoom as half the height of what the camera sees, in metres: its step, and its limits.</summary>
    public float SIZE_STEP = 2, SIZE_MIN = 120, SIZE_MAX = 120;

    /// <summary>The camera's size at which markers have scale 1.</summary>
    public float BASE_MARK_SCALE = 28;

    /// <summary>Whether the camera follows the hero.</summary>
    public bool LINK_TO_UNIT = true;

    /// <summary>Whether the level's settings replace all those above.</summary>
    public bool APPLY_MAP_SETTING = true;

    /// <summary>Whether zooming changes only the size of the markers, and not what the camera sees.</summary>
    public bool FIX_SIZE;

    protected override void OnEnabled()
    {
        setMiniMap();
        if (APPLY_MAP_SETTING)
            MapSettingController.OnInstanceUpdate += setMiniMap;
    }

    protected override void OnDisabled()
    {
        if (miniMapCamera.Alive() && LINK_TO_UNIT)
            KBattleScript.RemoveMiniMapCamera(miniMapCamera);
        MapSettingController.OnInstanceUpdate -= setMiniMap;
    }

    public void setMiniMap()
    {
        if (!miniMapCamera.Alive())
            return;
        initMiniMapSetting();
        if (LINK_TO_UNIT)
            KBattleScript.AddMiniMapCamera(miniMapCamera);
        else
            KBattleScript.RemoveMiniMapCamera(miniMapCamera);   // the last level may have linked this camera
        Step(0);
    }

    public void initMiniMapSetting()
    {
        if (MapSettingController.instance.OrNull()?.miniMapProperty is not { } level)
            return;
        if (APPLY_MAP_SETTING)
        {
            (SIZE_STEP, SIZE_MIN, SIZE_MAX) = (level.SIZE_STEP, level.SIZE_MIN, level.SIZE_MAX);
            (BASE_MARK_SCALE, LINK_TO_UNIT) = (level.BASE_MARK_SCALE, level.LINK_TO_UNIT);
        }
        texture.OrNull()?.LocalScale = PictureScale;
        if (level.MiniMapCamAnchor.Alive() && miniMapCamera.Alive())
            miniMapCamera.Transform.Position = level.MiniMapCamAnchor.Transform.Position;
    }

    /// <summary>Zooms by a step. Markers grow with what is seen, so that they keep their size on the screen.</summary>
    public void Step(float delta)
    {
        if (!miniMapCamera.Alive())
            return;
        var size = Math.Max(SIZE_MIN, Math.Min(miniMapCamera.OrthographicSize + delta, SIZE_MAX));
        if (!FIX_SIZE)
            miniMapCamera.OrthographicSize = size;
        MiniMapResizer.SetResizerScale(new(size / BASE_MARK_SCALE));
    }

    public void ZoomOut() => Step(SIZE_STEP);
    public void ZoomIn() => Step(-SIZE_STEP);
}

/// <summary>The minimap's camera draws while this is enabled, or until a scene turns it off.</summary>
public class VLFindMinimapCamera : Component
{
    /// <summary>The component that was enabled last.</summary>
    public static VLFindMinimapCamera? instance;

    protected override void OnEnabled()
    {
        instance = this;
        FindTagON();
    }

    protected override void OnDisabled() => FindTagOFF();

    public void FindTagON() => Switch(true);
    public void FindTagOFF() => Switch(false);
    public static void MinimapOn() => instance.OrNull()?.FindTagON();
    public static void MinimapOff() => instance.OrNull()?.FindTagOFF();

    // Enables only the camera component: an inactive object couldn't be found again.
    static void Switch(bool on) => World.FindWithTag("MinimapCamera").OrNull()?.GetComponent<Camera>().OrNull()?.Enabled = on;
}
