using System.Numerics;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Places;

public sealed class MiniMapTests : GameTest
{
    [Fact]
    public void Markers_keep_their_size_and_yaw_while_the_map_zooms_and_their_unit_turns()
    {
        var hud = new SceneObject("MiniMap");
        hud.SetActive(false);
        var map = hud.AddComponent<MiniMapController>();
        map.miniMapCamera = hud.AddComponent<Camera>();
        (map.miniMapCamera.OrthographicSize, map.SIZE_STEP, map.SIZE_MIN, map.SIZE_MAX) = (100, 20, 80, 160);
        hud.SetActive(true);
        foreach (var size in (float[])[120, 140, 160, 160])
        {
            map.ZoomOut();
            Assert.Equal(size, map.miniMapCamera.OrthographicSize);
        }

        var unit = new SceneObject("Unit");
        var marker = new SceneObject("Marker", unit).AddComponent<MiniMapResizer>();
        marker.rotY = 0;
        unit.Transform.Euler = new(0, 70, 0);
        Step();
        Assert.Equal(new(160 / 28f), marker.Transform.LocalScale);
        Assert.True(Vector3.Distance(Vector3.UnitZ, marker.Transform.Forward) < 0.001f);
    }

    [Fact]
    public void A_camera_on_the_screen_is_fitted_anew_when_the_window_changes()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Object.AddComponent<VLMinimapCamera>();
        Assert.Equal(0.802, camera.Viewport.X, 3);
        Screen.SetSize(2400, 1080);
        Step();
        Assert.Equal(0.8406, camera.Viewport.X, 4);
        Assert.Equal(0.1544, camera.Viewport.Z, 4);
    }
}
