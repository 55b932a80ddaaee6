/*
 * Draws a complete screen into an offscreen window with real fonts and an atlas painted on the
 * spot, then compares single pixels with expected colours. The test sets the default font and
 * atlas before it shows the layout, plays some input, scrolls the list, and saves the picture
 * before the colours are checked. Sample points are derived from the positions and sizes in the
 * layout, so a change there may require new offsets here.
 */
using System.Numerics;
using SkiaSharp;

namespace Larkfield.Tests.Widgets;

/// <summary>Renders a screen without a display. The result is saved as small-screen.png next to the test program, for
/// visual inspection.</summary>
public class PictureTests : ScreenTest
{
    /// <summary>
    /// Field initializers run before the base constructor, so the window already exists when the
    /// base class sets up its screen.
    /// </summary>
    readonly GameWindow window = new("Test", 1280, 720, "offscreen");

    public override void Dispose()
    {
        // The base class cleans up first, while the window still exists.
        base.Dispose();
        window.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Paints the sprites and names their places in the atlas. Each rectangle in the list at the
    /// end must match the one drawn here, and the circle around 32, 96 with radius 30 fits the
    /// disc's square from 0, 64 to 64, 128.
    /// </summary>
    static Atlas DrawAtlas()
    {
        using var surface = SKSurface.Create(new SKImageInfo(256, 128, SKColorType.Rgba8888, SKAlphaType.Premul));
        var canvas = surface.Canvas;
        Rounded(0, 0, 64, 64, 10, "#1B2233EB", "#8A93A640");
        Rounded(64, 0, 64, 56, 10, "#E2B04A", "#F2E9D8");
        Rounded(128, 0, 64, 56, 10, "#2A344A", "#8A93A680");
        Rounded(192, 0, 16, 16, 8, "#0F141F", "#00000000");
        Rounded(208, 0, 16, 16, 8, "#7CC36E", "#00000000");
        using var paint = new SKPaint { Color = SKColor.Parse("#F2E9D8"), IsAntialias = true };
        canvas.DrawCircle(32, 96, 30, paint);
        // Each pixel takes four bytes, so a row has 256 * 4 = 1024, the row length passed to
        // ReadPixels.
        var pixels = new byte[256 * 128 * 4];
        using var image = surface.Snapshot();
        unsafe
        {
            // The array is pinned while native code writes to it, so that the garbage collector
            // can't move it.
            fixed (byte* to = pixels)
                image.ReadPixels(new SKImageInfo(256, 128, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)to, 1024, 0, 0);
        }
        return new("Look", new Texture("Look", 256, 128, TextureFormat.Color, pixels),
        [
            new("window", 0, 0, 64, 64, 14, 14, 14, 14), new("gold", 64, 0, 64, 56, 14, 14, 14, 14), new("button", 128, 0,
                64, 56, 14, 14, 14, 14),
            new("track", 192, 0, 16, 16, 7, 7, 7, 7), new("bar", 208, 0, 16, 16, 7, 7, 7, 7), new("disc", 0, 64, 64, 64),
        ]);

        void Rounded(float x, float y, float w, float h, float corner, string fill, string line)
        {
            // Skia expects the alpha in front, while the texts here have it at the end:
            // "#1B2233EB" becomes "#EB1B2233". Texts without alpha pass unchanged.
            static SKColor Color(string text) => SKColor.Parse(text.Length == 9 ? "#" + text[7..] + text[1..7] : text);
            using var paint = new SKPaint { Color = Color(fill), IsAntialias = true };
            // The fill is drawn one pixel inside the rectangle. The line below, 1.5 wide and
            // centred 1.5 inside, reaches from 0.75 to 2.25, so neither touches the neighbouring
            // sprite.
            canvas.DrawRoundRect(x + 1, y + 1, w - 2, h - 2, corner, corner, paint);
            (paint.Color, paint.Style, paint.StrokeWidth) = (Color(line), SKPaintStyle.Stroke, 1.5f);
            canvas.DrawRoundRect(x + 1.5f, y + 1.5f, w - 3, h - 3, corner, corner, paint);
        }
    }

    // Returns the red, green and blue values of a pixel in the last frame.
    static Vector3 Pixel(Vector2 at)
    {
        // Positions count upwards from the lower edge, but the rows of the picture run downwards,
        // so y = 0 is row 719. The point must lie within 1280 by 720.
        var i = ((719 - (int)at.Y) * 1280 + (int)at.X) * 4;
        var pixels = Renderer.Current!.Read();
        return new(pixels[i], pixels[i + 1], pixels[i + 2]);
    }

    /// <summary>
    /// Compares by distance in colour space, which leaves room for blending and smoothing: a
    /// difference of 11 in each channel passes with about 19, while 12 fails with about 21.
    /// </summary>
    static void AssertNear(Vector3 expected, Vector3 actual)
        => Assert.True((expected - actual).Length() < 20, $"{expected}, but {actual}");

    [Fact]
    public void A_small_screen_looks_as_it_should()
    {
        // The font files must be present in the build folder, or reading them throws before
        // anything is drawn.
        var fonts = Path.Combine(AppContext.BaseDirectory,
            "../../../../../build/art/node_modules/@expo-google-fonts/noto-sans-kr");
        Font.Default = new Font("Noto",
            new DynamicFont("Noto", File.ReadAllBytes(fonts + "/400Regular/NotoSansKR_400Regular.ttf"),
                File.ReadAllBytes(fonts + "/700Bold/NotoSansKR_700Bold.ttf")));
        Atlas.Default = DrawAtlas();
        // Registers the button that Ok and Cancel pull in through use="Push". They override parts
        // of it, such as the sprite and the text.
        Template("""
            <Layout name="Push"><Sprite spriteName="button" width="180" height="56" /><Button />
              <Object name="Text"><Label text="확인" fontSize="22" color="#F2E9D8" /></Object></Layout>
            """);
        // Twelve rows of 60 make 720, more than the view's 400, so there is something to scroll.
        // The red part of the icon's colour is i * 20 in two hex digits, which reaches F0 at row
        // 12; a 13th row would need three digits and break the colour. The path of the progress
        // bar starts at the root, so it must change along with the names above it.
        var rows = string.Concat(Enumerable.Range(1, 12).Select(i => $"""
            <Object name="Row{i}"><Sprite spriteName="button" width="360" height="52" /><Button />
              <Object name="Icon" at="-152 0"><Sprite spriteName="disc" width="36" height="36" color="#{i * 20:X2}90C0" /></Object>
              <Object name="Name" at="-120 0"><Label text="[F2E9D8]등불 기사 {i}[-] [8A93A6]Lv.{i * 7}[-]" pivot="Left" /></Object>
              <Object name="Gauge" at="110 0"><Sprite spriteName="track" width="100" height="16" />
                <ProgressBar value="{i / 12.0:0.00}" foreground="Window/View/Grid/Row{i}/Gauge/Bar" />
                <Object name="Bar"><Sprite spriteName="bar" width="100" height="16" /></Object></Object>
            </Object>
            """));
        Show($"""
            <Layout name="Small">
              <Object name="Window"><Sprite spriteName="window" width="900" height="560" />
                <Object name="Title"><Anchor centerX="0" top="24" /><Label text="용사의 여관" fontSize="36" fontStyle="Bold" gradientTop="#FFF3D0" gradientBottom="#E2B04A" effect="Shadow" effectDistance="2" /></Object>
                <Object name="View" at="-220 -30" size="380 400"><Panel clipping="Soft" clipSoftness="0 40" /><ScrollView />
                  <Object name="Grid" at="0 170"><UIGrid cellWidth="360" cellHeight="60" maxPerLine="1" />{rows}</Object></Object>
                <Object name="Text" at="30 150"><Label width="380" pivot="TopLeft" fontSize="18" color="#F2E9D8" text="오래된 등불 아래에서 기사들이 쉬고 있습니다. [E2B04A]금화 1,200닢[-]을 내면 [b]체력[/b]을 모두 회복합니다. [입찰]/[포기] 같은 괄호는 [u]글자 그대로[/u] 보입니다." /></Object>
                <Object name="Clock" at="80 -20"><Sprite spriteName="disc" type="Filled" fillDirection="Radial360" fillAmount="0.7" color="#E2B04A" /></Object>
                <Object name="Tilt" at="180 -20"><Sprite spriteName="gold" width="60" height="60" rotationAngle="20" /></Object>
                <Object name="Gray" at="280 -20"><Sprite spriteName="gold" width="60" height="60" gray="true" /></Object>
                <Object name="Outline" at="370 -20"><Label text="외곽선" fontSize="22" effect="Outline" effectColor="#D9614CFF" /></Object>
                <Object name="Input" at="220 -100"><Sprite spriteName="track" width="380" height="44" /><InputField label="Window/Input/Text" defaultText="이름을 입력하세요" />
                  <Object name="Text"><Anchor left="12" right="12" centerY="0" /><Label fontSize="20" height="24" alignment="Left" color="#F2E9D8" /></Object></Object>
                <Object name="Ok" use="Push"><Anchor right="32" bottom="32" /><Sprite spriteName="gold" /><Object name="Text"><Label color="#1B2233" text="회복하기" fontStyle="Bold" /></Object></Object>
                <Object name="Cancel" use="Push"><Anchor right="228" bottom="32" /><Button isEnabled="false" /><Object name="Text"><Label text="취소" /></Object></Object>
              </Object>
            </Layout>
            """);
        Click("Window/Input");
        Type("한글 이름");
        // Leaves a syllable uncommitted, so that the picture also shows text under composition.
        Input.Post(new(InputKind.Composition, Text: "하"));
        Step(20);
        Get<ScrollView>("Window/View").MoveRelative(new(0, 90, 0));
        Step();
        Screenshot.Save(Path.Combine(AppContext.BaseDirectory, "small-screen.png"));
        Assert.Empty(Errors);

        // The window's fill has an alpha of EB, which is 235 / 255 = 0.92, over a black
        // background.
        var window = new Vector3(0x1B, 0x22, 0x33) * 0.92f;
        AssertNear(window, Pixel(Place("Window") + new Vector2(0, 200)));
        // Aims to the left of the button's text, 70 from the centre of a sprite whose half width
        // is 90.
        AssertNear(new Vector3(0xE2, 0xB0, 0x4A) * 0.94f, Pixel(Place("Window/Ok") + new Vector2(-70, 0)));
        // Three equal channels mean that the gold has lost its hue.
        AssertNear(new(176), Pixel(Place("Window/Gray")));
        // The disc's own colour F2E9D8 is multiplied by the tint E2B04A: 242 * 226 / 255 is 214,
        // or D6, and so on. The fill of 0.7 runs clockwise from the top to 252 degrees, so it
        // includes the upper right but not the upper left.
        AssertNear(new(0xD6, 0xA1, 0x3F), Pixel(Place("Window/Clock") + new Vector2(15, 15)));
        // This part of the clock is empty, so the window behind it must be visible.
        AssertNear(window, Pixel(Place("Window/Clock") + new Vector2(-15, 15)));
        // The view's centre moved 170 to the left, which is 10 inside the edge of the rows.
        var view = Place("Window") + new Vector2(-220 - 170, -30);
        // The list would reach up to here, but the panel cuts it off, so the window's background must be visible.
        AssertNear(window, Pixel(view + new Vector2(0, 205)));
        // The soft edge is 40 high and begins at 160. The point at 175 lies within it and must be
        // darker than the one at 120.
        Assert.True(Pixel(view + new Vector2(0, 175)).Y < Pixel(view + new Vector2(0, 120)).Y, "the upper edge fades");
    }
}
