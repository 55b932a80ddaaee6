using System.Numerics;
using Larkfield.Tests.Engine;
using Silk.NET.OpenGL;

namespace Larkfield.Tests.Rendering;

public class CameraTests : EngineTest
{
    static Camera Add(string name = "Camera") => new SceneObject(name).AddComponent<Camera>();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Points_go_to_the_screen_and_back_the_way_they_are_drawn(bool orthographic)
    {
        Screen.SetSize(1280, 720);
        var camera = Add();
        camera.Orthographic = orthographic;
        camera.Viewport = new(0.5f, 0, 0.5f, 1);
        camera.Transform.LocalPosition = new(3, 4, -5);
        camera.Transform.LocalEuler = new(20, -30, 10);
        // A scale must have no effect on the camera. UI cameras inherit one from their parents.
        camera.Transform.LocalScale = new(1 / 360f);
        var point = camera.Transform.Position + camera.Transform.Forward * 8 + camera.Transform.Right * 2 + camera.Transform.Up;

        var seen = camera.WorldToViewport(point);
        Assert.True(seen.X > 0.5f && seen.Y > 0.5f);
        Assert.Equal(8, seen.Z, 4);
        var clip = Vector4.Transform(point, camera.WorldToClip);
        Assert.Equal(seen.X, clip.X / clip.W / 2 + 0.5f, 4);
        Assert.Equal(seen.Y, clip.Y / clip.W / 2 + 0.5f, 4);
        Assert.InRange(clip.Z / clip.W, -1, 1);

        var pixel = camera.WorldToScreen(point);
        Assert.Equal(640 + seen.X * 640, pixel.X, 2);
        Assert.True(Vector3.Distance(point, camera.ScreenToWorld(pixel)) < 0.001f);
        var ray = camera.ScreenRay(new(pixel.X, pixel.Y));
        var along = Vector3.Dot(point - ray.Origin, ray.Direction);
        Assert.True(Vector3.Distance(point, ray.At(along)) < 0.001f);
    }

    [Fact]
    public void The_near_and_the_far_plane_are_the_ends_of_the_depth_range()
    {
        var camera = Add();
        foreach (var orthographic in new[] { true, false })
        {
            camera.Orthographic = orthographic;
            foreach (var (distance, depth) in new[] { (camera.NearPlane, -1f), (camera.FarPlane, 1f) })
            {
                var clip = Vector4.Transform(new Vector3(0, 0, distance), camera.WorldToClip);
                Assert.Equal(depth, clip.Z / clip.W, 3);
            }
        }
    }

    [Fact]
    public void Cameras_draw_by_depth_then_in_the_order_they_were_enabled()
    {
        var (a, b, c, d) = (Add("a"), Add("b"), Add("c"), Add("d"));
        (a.Depth, d.Depth) = (1, -1);
        Assert.Equal([d, b, c, a], Camera.All);
        b.Enabled = false;
        d.Object.Destroy();
        Assert.Equal([c, a], Camera.All);
        b.Enabled = true;
        Assert.Equal([c, b, a], Camera.All);
    }
}

public class CameraPictureTests : RenderTest
{
    const uint Red = 0xFF0000FF, Blue = 0xFFFF0000;

    [Fact]
    public void Cameras_draw_over_each_other_each_with_its_layers_and_its_part_of_the_screen()
    {
        using var below = new Panel(3, Call(Quad(0, 0, 640, 360, Red)));
        using var above = new Panel(4, Call(Quad(0, 0, 320, 360, Blue)));
        var first = AddPixelCamera();
        first.CullingMask = 1 << 3;
        var second = AddPixelCamera(1);
        second.CullingMask = 1 << 4;
        second.ClearFlags = ClearFlags.Depth;
        second.Viewport = new(0.5f, 0, 0.5f, 0.5f);
        Step();
        Assert.Equal(["FF0000FF", "0000FFFF", "FF0000FF", "FF0000FF"],
            [PixelAt(100, 10), PixelAt(400, 10), PixelAt(400, 200), PixelAt(600, 10)]);

        second.ClearFlags = ClearFlags.Color;
        second.Background = new(0, 1, 0, 1);
        // The viewport reaches beyond the screen. Its picture must be cut off there, not squeezed.
        second.Viewport = new(0.5f, 0, 1.5f, 1);
        Step();
        Assert.Equal(["FF0000FF", "00FF00FF", "0000FFFF", "0000FFFF"],
            [PixelAt(319, 10), PixelAt(479, 10), PixelAt(480, 10), PixelAt(639, 10)]);
        first.Object.Destroy();
        second.CullingMask = 0;
        Step();
        Assert.Equal(["000000FF", "00FF00FF"], [PixelAt(319, 10), PixelAt(320, 10)]);
    }

    [Fact]
    public void A_picture_that_a_camera_draws_is_shown_upright()
    {
        var picture = new RenderTexture("Map", 64, 32);
        using var map = new Panel(3, Call(Quad(0, 0, 64, 16, Red)));
        using var screen = new Panel(4, Call(Quad(0, 0, 64, 32), picture));
        // This camera draws first, so it shows what the other one has drawn in the previous frame.
        var shown = AddPixelCamera(-1);
        shown.CullingMask = 1 << 4;
        var camera = AddPixelCamera();
        camera.CullingMask = 1 << 3;
        camera.Target = picture;
        camera.Background = default;
        camera.OrthographicSize = 16;
        camera.Transform.LocalPosition = new(32, 16, -10);
        Step();
        Assert.Equal(["000000FF", "000000FF"], [PixelAt(5, 5), PixelAt(5, 25)]);
        Step();
        Assert.Equal(["FF0000FF", "000000FF"], [PixelAt(5, 5), PixelAt(5, 25)]);
        Assert.Equal(["FF0000FF", "00000000"], [PixelAt(5, 5, picture), PixelAt(5, 25, picture)]);
    }

    [Fact]
    public void Spare_pictures_go_with_the_size_for_which_they_were_made()
    {
        Step();
        var spare = RenderTexture.Temporary(64, 36);
        RenderTexture.GiveBack(spare);
        Screen.SetSize(320, 180);
        Step();
        Assert.NotSame(spare, RenderTexture.Temporary(64, 36));
    }

    [Fact]
    public void While_drawing_is_paused_pictures_are_of_now()
    {
        var picture = new RenderTexture("Map", 64, 32);
        using var screen = new Panel(4, Call(Quad(0, 0, 64, 32), picture));
        // This camera draws first, but must already show the picture that the other camera draws in the same frame.
        AddPixelCamera(-1).CullingMask = 1 << 4;
        var camera = AddPixelCamera();
        camera.Target = picture;
        camera.Background = new(1, 0, 0, 1);
        Step();
        Renderer.IsPaused = true;
        camera.Background = new(0, 0, 1, 1);
        Assert.Equal(["0000FFFF", "0000FFFF"], [PixelAt(5, 5), PixelAt(5, 5, picture)]);

        Screen.SetSize(320, 180);
        using var taken = Screenshot.Take()!;
        Assert.Equal((320, 180), (taken.Width, taken.Height));
        Assert.True(Renderer.IsPaused);
    }

    // Records the depth at one pixel, and then sets the whole depth buffer to 0.25. The next probe finds this value
    // unless the buffer was cleared in between.
    sealed class Probe : ICameraDrawable
    {
        public readonly List<float> Found = [];
        public int Order => 0;

        public void Draw(Camera camera, Renderer renderer)
        {
            Found.Add(MathF.Round(renderer.GL.ReadPixels<float>(10, 10, 1, 1, PixelFormat.DepthComponent, PixelType.Float), 3));
            renderer.GL.ClearDepth(0.25f);
            renderer.GL.Clear(ClearBufferMask.DepthBufferBit);
            renderer.GL.ClearDepth(1f);
        }
    }

    [Fact]
    public void Depth_is_emptied_for_the_cameras_that_ask_for_it()
    {
        AddPixelCamera();
        AddPixelCamera(1).ClearFlags = ClearFlags.Nothing;
        AddPixelCamera(2).ClearFlags = ClearFlags.Depth;
        var probe = new Probe();
        Renderer.Add(probe);
        Step(2);
        Renderer.Remove(probe);
        Assert.Equal([1, 0.25f, 1, 1, 0.25f, 1], probe.Found);
    }
}
