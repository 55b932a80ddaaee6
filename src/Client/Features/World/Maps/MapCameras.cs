using System.Collections;
using System.Numerics;

namespace Larkfield;

// The map cameras render only the layer "MiniMap", which holds a painted map of the stage and the markers of the units.
// Rendering the level itself again would double the cost.

/// <summary>Places the map picture of the current stage below the markers.</summary>
public class MiniMapGround : Component
{
    public FlatPicture? picture;

    protected override void OnEnabled()
    {
        MainDataManager.areaNpcMgr?.onCurrentStageChanged += Show;
        Show();
    }

    protected override void OnDisabled() => MainDataManager.areaNpcMgr?.onCurrentStageChanged -= Show;

    void Show()
    {
        if (!picture.Alive() || MainDataManager.areaNpcMgr?.CURRENT_STAGE is not { } stage)
            return;
        var template = stage.MINIMAP_SPRITE is { Length: > 0 } name
            ? VLAssetManager.Load<SceneObject>(VLAssetManager.MINIMAP, name) : null;
        picture.texture = template.OrNull()?.GetComponent<TextureWidget>().OrNull()?.mainTexture;
        picture.size = new(stage.POS_X2 - stage.POS_X1, stage.POS_Y2 - stage.POS_Y1);
        picture.Transform.Position = MiddleOf(stage);
    }

    /// <summary>Moves a camera so that it doesn't show anything beyond the edge of the stage's picture. If the picture
    /// is smaller than the view, centres it.</summary>
    internal static void HoldAtEdge(Camera camera)
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE is not { MINIMAP_SPRITE.Length: > 0 } stage)
            return;
        var (middle, at) = (MiddleOf(stage), camera.Transform.Position);
        camera.Transform.Position = at with
        {
            X = Hold(at.X, middle.X, stage.POS_X2 - stage.POS_X1, camera.OrthographicSize),
            Z = Hold(at.Z, middle.Z, stage.POS_Y2 - stage.POS_Y1, camera.OrthographicSize),
        };
    }

    static float Hold(float at, float middle, float size, float halfView)
    {
        var room = Math.Max(0, size / 2 - halfView);
        return Math.Clamp(at, middle - room, middle + room);
    }

    internal static Vector3 MiddleOf(rk.Stage stage)
        => new Vector3(stage.POS_X1 + stage.POS_X2, 0, stage.POS_Y1 + stage.POS_Y2) / 2;
}

/// <summary>Shows a live view of the current stage in place of its map picture.</summary>
public class LiveStageMap : Component
{
    const float CameraHeight = 1000;

    public Camera? eye;

    /// <summary>Enlarges the markers, so that one that is 1 m wide takes up this many UI units on the map.</summary>
    public float markerSize = 5;

    Vector3 scaleBefore;

    protected override void OnEnabled()
    {
        scaleBefore = MiniMapResizer.resizerLocalScale;
        if (!eye.Alive() || MainDataManager.areaNpcMgr?.CURRENT_STAGE is not { MAP_HEIGHT: > 0 } stage)
            return;
        var depth = stage.POS_Y2 - stage.POS_Y1;
        if (GetComponent<Widget>() is { } widget)
            (widget.width, widget.height) = ((int)stage.MAP_WIDTH, (int)stage.MAP_HEIGHT);
        eye.Transform.Position = MiniMapGround.MiddleOf(stage) with { Y = CameraHeight };
        eye.OrthographicSize = depth / 2;
        eye.Enabled = true;
        MiniMapResizer.SetResizerScale(new(markerSize * depth / stage.MAP_HEIGHT));
    }

    protected override void OnDisabled()
    {
        eye.OrNull()?.Enabled = false;
        MiniMapResizer.SetResizerScale(scaleBefore);
    }
}

/// <summary>Adjusts the viewport of a minimap camera that renders directly to the screen. Updates it when the window is
/// resized.</summary>
[UnusedHere]
public class VLMinimapCamera : Component
{
    /// <summary>On a screen of `s_ScreenWidth` x `s_Screenheight` pixels, the map takes up the fraction
    /// `s_CameraRectWidth` of the width.</summary>
    public float s_ScreenWidth = 2560, s_Screenheight = 1440, s_CameraRectWidth = 0.193f;
    public float Margin_Right = 0.005f;

    /// <summary>Two opposite corners of the minimap's frame in the HUD. If both are set, they replace the fixed
    /// size.</summary>
    public Transform? leftTop, rightBottom;

    protected override void OnEnabled()
    {
        Screen.Resized += Fit;
        Fit();
    }

    protected override void OnDisabled() => Screen.Resized -= Fit;

    void Fit()
    {
        if (GetComponent<Camera>() is not { } camera)
            return;
        if (leftTop.Alive() && rightBottom.Alive())
        {
            StartRoutine(FitBetweenAnchors(camera));
            return;
        }
        if (Screen.Width == 0)
            return;
        var width = s_ScreenWidth / s_Screenheight * s_CameraRectWidth * Screen.Height / Screen.Width;
        var x = 1 - width - Margin_Right;
        if (GetComponentAbove<MapSettingController>().Alive())
        {
            // Extend the picture to the screen's left edge. Widen it equally on the right, so that its centre stays in
            // place.
            width += x > 0 ? 2 * x : x;
            x = 0;
        }
        camera.Viewport = camera.Viewport with { X = x, Z = width };
    }

    // Waits one frame, because the anchors aren't at their final positions before the next layout.
    IEnumerator FitBetweenAnchors(Camera camera)
    {
        camera.Enabled = false;
        yield return null;
        if (EventCamera.Find(MotiveConst.LAYER_UI) is { } ui && leftTop.Alive() && rightBottom.Alive())
        {
            var (a, b) = (ui.Camera.WorldToViewport(leftTop.Position), ui.Camera.WorldToViewport(rightBottom.Position));
            camera.Viewport = new(Math.Min(a.X, b.X), Math.Min(a.Y, b.Y), Math.Abs(a.X - b.X), Math.Abs(a.Y - b.Y));
        }
        camera.Enabled = true;
    }
}
