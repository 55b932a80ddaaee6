using System.Numerics;

namespace Larkfield;

/// <summary>The minimap on the HUD. Controls its zoom and makes its camera follow the hero.</summary>
public class MiniMapController : Component
{
    static readonly Vector3 PictureScale = new(710, 610, 1);

    public Camera? miniMapCamera;

    /// <summary>The object that shows the minimap's picture.</summary>
    public Transform? texture;

    /// <summary>Half the height of the area that the minimap shows, in metres: its change per zoom step, its minimum
    /// and its maximum.</summary>
    public float SIZE_STEP = 2, SIZE_MIN = 120, SIZE_MAX = 120;

    /// <summary>The zoom at which markers have a scale of 1. Zoom is half the visible height in metres.</summary>
    public float BASE_MARK_SCALE = 28;

    /// <summary>Whether the camera follows the hero.</summary>
    public bool LINK_TO_UNIT = true;

    /// <summary>Whether the map settings of the level, if it has any, replace the zoom values above.</summary>
    public bool APPLY_MAP_SETTING = true;

    /// <summary>Whether zooming scales only the markers and leaves the camera's view unchanged.</summary>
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
            // The previous level may have made this camera follow the hero.
            KBattleScript.RemoveMiniMapCamera(miniMapCamera);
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

    /// <summary>Zooms the minimap out by `delta`, or in if it is negative. Markers keep their size on the
    /// screen.</summary>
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

/// <summary>Turns the minimap's camera on while this component is enabled. Cut scenes and dialogues turn it off
/// meanwhile.</summary>
public class VLFindMinimapCamera : Component
{
    /// <summary>The instance that was enabled last.</summary>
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

    // Toggles only the `Camera` component, because `FindWithTag` doesn't find inactive objects.
    static void Switch(bool on) => World.FindWithTag("MinimapCamera").OrNull()?.GetComponent<Camera>().OrNull()?.Enabled = on;
}
