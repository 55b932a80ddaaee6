using SkiaSharp;

namespace Larkfield.Tests.Rendering;

public class DrawCallTests : RenderTest
{
    const uint Red = 0xFF0000FF, Blue = 0xFFFF0000, HalfBlue = 0x80FF0000;

    // Draws the calls once and returns the colours of the pixels at these positions.
    static string[] Draw(DrawCall[] calls, params (int X, int Y)[] places)
    {
        AddPixelCamera();
        using var panel = new Panel(0, calls);
        Step();
        return [.. places.Select(p => PixelAt(p.X, p.Y))];
    }

    [Fact]
    public void Later_calls_lie_on_top_and_mix_by_their_opacity()
    {
        var faded = Call(Quad(40, 0, 20, 20, Red));
        faded.Alpha = 0.5f;
        var pixels = Draw([Call(Quad(0, 0, 20, 20, Blue)), Call(Quad(10, 0, 20, 20, Red)),
            Call(Quad(25, 0, 10, 20, HalfBlue)), faded],
            (5, 5), (15, 5), (27, 5), (45, 5), (90, 5));
        Assert.Equal(["0000FFFF", "FF0000FF", "7F0080FF", "800000FF", "000000FF"], pixels);
    }

    [Fact]
    public void A_call_is_cut_to_its_clip_to_the_pixel()
    {
        var cut = Call(Quad(0, 0, 100, 100, Red));
        cut.Clip = new(10, 20, 30, 40);
        var hidden = Call(Quad(0, 0, 100, 100, Blue));
        hidden.Clip = new(200, 200, 0, 10);
        var pixels = Draw([cut, hidden, Call(Quad(60, 0, 10, 10, Blue))], (10, 20), (39, 59), (9, 20), (10, 19), (40, 59),
            (39, 60), (65, 5));
        Assert.Equal(["FF0000FF", "FF0000FF", "000000FF", "000000FF", "000000FF", "000000FF", "0000FFFF"], pixels);
    }

    [Fact]
    public void Pictures_stand_upright_glyphs_take_the_color_and_gray_takes_it_away()
    {
        var picture = new Texture("p", 1, 2, TextureFormat.Color, [255, 0, 0, 255, /* below */ 0, 255, 0, 255]);
        var glyph = new Texture("g", 2, 1, TextureFormat.Alpha, [255, 0]);
        var gray = Call(Quad(60, 0, 20, 40), picture);
        gray.Effect = UIEffect.Gray;
        var pixels = Draw([Call(Quad(0, 0, 20, 40), picture), Call(Quad(30, 0, 20, 20, Blue), glyph), gray],
            (10, 38), (10, 2), (32, 10), (47, 10), (70, 38), (70, 2));
        Assert.Equal(["FF0000FF", "00FF00FF", "0000FFFF", "000000FF", "4C4C4CFF", "969696FF"], pixels);
    }

    [Fact]
    public void Only_what_was_marked_as_changed_is_taken_over()
    {
        var texture = new Texture("t", 1, 4, TextureFormat.Alpha, [255, 255, 255, 255]);
        var call = Call(Quad(0, 0, 44, 44), texture);
        AddPixelCamera();
        using var panel = new Panel(0, call);
        Step();
        texture.Pixels.AsSpan().Clear();
        texture.MarkChanged(1, 2);
        Step();
        Assert.Equal(["FFFFFFFF", "000000FF", "FFFFFFFF", "FFFFFFFF"], new[] { 38, 27, 16, 5 }.Select(y => PixelAt(5, y)));

        texture.MarkChanged();
        call.Vertices = Quad(100, 0, 40, 40, Red);
        Step();
        Assert.Equal("000000FF", PixelAt(5, 5));
        texture.Pixels.AsSpan().Fill(255);
        texture.MarkChanged();
        Step();
        // The quad is still drawn at its old place, because the call's `Version` hasn't increased.
        Assert.Equal("FFFFFFFF", PixelAt(5, 5));
        call.Version++;
        Step();
        Assert.Equal(["000000FF", "FF0000FF"], [PixelAt(5, 5), PixelAt(105, 5)]);
    }

    [Fact]
    public void A_call_may_hold_more_quads_than_short_indices_reach()
    {
        var corners = new List<UIVertex>();
        for (var i = 0; i < 20_000; i++)
            corners.AddRange(Quad(i % 200, i / 200, 1, 1, Red));
        Assert.Equal(["FF0000FF", "FF0000FF", "000000FF"], Draw([Call([.. corners])], (0, 0), (199, 99), (0, 100)));
    }

    [Fact]
    public void A_destroyed_texture_is_not_drawn_and_a_failing_drawable_stops_no_other()
    {
        var texture = new Texture("t", 1, 1, TextureFormat.Alpha, [255]);
        texture.MarkDestroyed();
        using var failing = new Panel(0, new DrawCall { VertexCount = 4 });
        Assert.Equal(["000000FF", "FF0000FF"],
            Draw([Call(Quad(0, 0, 9, 9), texture), Call(Quad(20, 0, 9, 9, Red))], (5, 5), (25, 5)));
        Assert.Single(Errors);
    }

    [Fact]
    public void A_screenshot_shows_the_last_frame()
    {
        var file = Path.GetTempFileName();
        Draw([Call(Quad(0, 340, 20, 20, Red))]);
        Assert.True(Screenshot.Save(file));
        using var picture = SKBitmap.Decode(file);
        File.Delete(file);
        Assert.Equal((640, 360), (picture.Width, picture.Height));
        Assert.Equal([SKColors.Red, SKColors.Black], [picture.GetPixel(0, 0), picture.GetPixel(0, 359)]);
    }
}
