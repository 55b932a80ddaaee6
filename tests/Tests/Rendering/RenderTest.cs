using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Rendering;

/// <summary>Base class of tests that draw a world of 640 x 360 pixels without showing it. Build a scene, step frames
/// and read pixels. Tests that draw must not use `await`, because the graphics library only works on one
/// thread.</summary>
public abstract class RenderTest : EngineTest
{
    readonly GameWindow window = new("Test", 640, 360, "offscreen");

    public override void Dispose()
    {
        var error = Renderer.GL.GetError();
        base.Dispose();
        window.Dispose();
        Assert.Equal(Silk.NET.OpenGL.GLEnum.NoError, error);
    }

    protected static Renderer Renderer => Renderer.Current!;

    /// <summary>Adds a camera for which one metre is one pixel and (0, 0) is the bottom left corner of the
    /// image.</summary>
    protected static Camera AddPixelCamera(float depth = 0)
    {
        var camera = new SceneObject("Pixels").AddComponent<Camera>();
        camera.Depth = depth;
        camera.Orthographic = true;
        camera.OrthographicSize = Screen.Height / 2f;
        camera.Transform.LocalPosition = new(Screen.Width / 2f, Screen.Height / 2f, -10);
        return camera;
    }

    /// <summary>Returns the colour of a pixel in the last frame as red, green, blue and opacity in hex, for example
    /// "FF0000FF". (0, 0) is the bottom left corner.</summary>
    protected static string PixelAt(int x, int y, RenderTexture? picture = null)
    {
        var (width, height) = picture == null ? (Screen.Width, Screen.Height) : (picture.Width, picture.Height);
        return Convert.ToHexString(Renderer.Read(picture), ((height - 1 - y) * width + x) * 4, 4);
    }

    /// <summary>Returns the four corners of a rectangle in pixels that shows the whole texture.</summary>
    protected static UIVertex[] Quad(float x, float y, float width, float height, uint color = 0xFFFFFFFF) =>
    [
        new(new(x, y, 0), new(0, 0), color),
        new(new(x, y + height, 0), new(0, 1), color),
        new(new(x + width, y + height, 0), new(1, 1), color),
        new(new(x + width, y, 0), new(1, 0), color),
    ];

    protected static DrawCall Call(UIVertex[] corners, Texture? texture = null)
        => new() { Vertices = corners, VertexCount = corners.Length, Texture = texture };

    /// <summary>Stands for a panel of the user interface: its draw calls are drawn for every camera that shows its
    /// layer.</summary>
    protected sealed class Panel : ICameraDrawable, IDisposable
    {
        readonly List<DrawCall> calls;
        readonly int layer;

        public Panel(int layer, params DrawCall[] calls)
        {
            (this.layer, this.calls) = (layer, [.. calls]);
            Renderer.Add(this);
        }

        public int Order => 100;
        public bool NeedsDepth => false;

        public void Draw(Camera camera, Renderer renderer)
        {
            if (camera.Sees(layer))
                renderer.UI.Draw(calls, camera.WorldToClip);
        }

        public void Dispose() => Renderer.Remove(this);
    }
}
