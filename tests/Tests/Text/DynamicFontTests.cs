using System.Numerics;
using SkiaSharp;

namespace Larkfield.Tests.Text;

[Collection("engine")]
public class DynamicFontTests
{
    const string Text = "달빛이 내린 들판에서 (Lv.30) 등불지기를 만났다!";

    static readonly Lazy<byte[]> regular = new(() => ReadFont("400Regular")), bold = new(() => ReadFont("700Bold"));

    static byte[] ReadFont(string weight)
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Larkfield.slnx")))
            folder = folder.Parent!;
        return File.ReadAllBytes(Path.Combine(folder.FullName,
            $"build/art/node_modules/@expo-google-fonts/noto-sans-kr/{weight}/NotoSansKR_{weight}.ttf"));
    }

    static DynamicFont Open(int textureSize = 1024, int maxTextureSize = 4096)
        => new("Noto Sans KR", regular.Value, bold.Value, textureSize, maxTextureSize);

    static string Syllables(int from, int count) => string.Concat(Enumerable.Range(0xAC00 + from, count).Select(c => (char)c));

    static void Use(DynamicFont font, int size, FontStyle style = FontStyle.Normal)
    {
        new FixedFont().Use();
        WeftText.dynamicFont = font;
        WeftText.fontSize = size;
        WeftText.fontStyle = style;
        WeftText.ApplySettings(true);
    }

    // Returns the part of the texture that each quad of the printed text shows, as hexadecimal pixels.
    static List<string> Pictures(Printed printed, Texture texture)
    {
        var pictures = new List<string>();
        for (var i = 0; i < printed.Uvs.size; i += 4)
        {
            Vector2 upperLeft = printed.Uvs[i], lowerRight = printed.Uvs[i + 2];
            int left = Pixel(upperLeft.X), right = Pixel(lowerRight.X), top = Pixel(1 - upperLeft.Y),
                bottom = Pixel(1 - lowerRight.Y);
            Assert.Equal((right - left, bottom - top),
                (printed.Verts[i + 2].X - printed.Verts[i].X, printed.Verts[i].Y - printed.Verts[i + 2].Y));
            pictures.Add(string.Join('\n', Enumerable.Range(top, bottom - top)
                .Select(y => Convert.ToHexString(texture.Pixels.AsSpan(y * texture.Width + left, right - left)))));
        }
        return pictures;

        int Pixel(float place) => (int)MathF.Round(place * texture.Width);
    }

    [Fact]
    public void Text_stays_right_while_the_texture_grows_and_starts_anew()
    {
        Use(Open(), 18);
        var expected = Pictures(new Printed(Text), ((DynamicFont)WeftText.dynamicFont!).Texture);
        Assert.DoesNotContain(expected, picture => picture.All(c => c is '0' or '\n'));

        var font = Open(textureSize: 128, maxTextureSize: 256);
        var rebuilds = 0;
        Action<DynamicFont> count = changed => rebuilds += changed == font ? 1 : 0;
        DynamicFont.TextureRebuilt += count;
        for (var from = 0; from < 1000; from += 50)
        {
            Use(font, 18);
            var (before, texture) = (new Printed(Text), font.Texture);
            Assert.Equal(expected, Pictures(before, texture));
            font.RequestCharacters(Syllables(from, 50), 18, FontStyle.Normal);
            // New characters can move the font to another texture. Text that was printed earlier must stay readable.
            Assert.Equal(expected, Pictures(before, texture));
        }
        DynamicFont.TextureRebuilt -= count;
        Assert.InRange(rebuilds, 5, 20);
        Assert.Equal(256, font.Texture.Width);
    }

    [Fact]
    public void Holds_all_of_Hangul()
    {
        var font = Open();
        var all = Syllables(0, 11172);
        font.RequestCharacters(all, 22, FontStyle.Normal);
        Assert.All(all,
            c => Assert.True(font.TryGetCharacter(c, 22, FontStyle.Normal, out var info)
                && info is { MaxX: > 10, Advance: 20 }));
    }

    [Fact]
    public void Knows_only_what_was_requested_and_what_the_file_has()
    {
        var font = Open();
        font.RequestCharacters("가 😀\t", 18, FontStyle.Normal);
        Assert.True(font.TryGetCharacter('가', 18, FontStyle.Normal, out _));
        Assert.True(font.TryGetCharacter(' ', 18, FontStyle.Normal, out var space) && space is { Advance: > 0 });
        // The dot must always be available, because the ellipsis needs it.
        Assert.True(font.TryGetCharacter('.', 18, FontStyle.Normal, out _));
        Assert.False(font.TryGetCharacter('나', 18, FontStyle.Normal, out _));
        Assert.False(font.TryGetCharacter('가', 19, FontStyle.Normal, out _));
        Assert.False(font.TryGetCharacter('가', 18, FontStyle.Bold, out _));
        Assert.All("😀\t", c => Assert.False(font.TryGetCharacter(c, 18, FontStyle.Normal, out _)));
        Assert.Throws<InvalidDataException>(() => new DynamicFont("broken", new byte[] { 1, 2, 3 }));
    }

    [Fact]
    public void Letters_that_the_file_lacks_are_visible()
    {
        var font = Open();
        const string Letters = "ışİꚠ";   // Hardly any computer has a font with the last letter, a Bamum one.
        font.RequestCharacters(Letters, 18, FontStyle.Bold);
        Assert.All(Letters,
            c => Assert.True(font.TryGetCharacter(c, 18, FontStyle.Bold, out var info)
                && info is { MaxX: > 3, Advance: > 3 }));

        // A box stands for the last letter, but not for one that some font of the system has.
        var system = SKFontManager.Default;
        font.TryGetCharacter('ı', 18, FontStyle.Bold, out var narrow);
        font.TryGetCharacter('ꚠ', 18, FontStyle.Bold, out var box);
        Assert.Equal(system.FontFamilies.Any(name => system.MatchFamily(name).ToFont().ContainsGlyph('ı')), narrow.Advance < box.Advance);
    }

    [Fact]
    public void Styles_differ_and_a_missing_bold_file_is_made_up_for()
    {
        int Ink(DynamicFont font, FontStyle style)
        {
            Use(font, 28, style);
            return Pictures(new Printed("가"), font.Texture)[0].Split('\n').Sum(row => Convert.FromHexString(row).Sum(b => b));
        }
        var font = Open();
        var normal = Ink(font, FontStyle.Normal);
        Assert.True(Ink(font, FontStyle.Bold) > normal * 1.2);
        Assert.True(Ink(new("Regular only", regular.Value), FontStyle.Bold) > normal * 1.1);
        Assert.InRange(Ink(font, FontStyle.Italic), normal * 0.95, normal * 1.05);
        font.TryGetCharacter('가', 28, FontStyle.Normal, out var upright);
        font.TryGetCharacter('가', 28, FontStyle.Italic, out var italic);
        Assert.True(italic.MaxX - italic.MinX > upright.MaxX - upright.MinX);
    }

    [Fact]
    public void A_text_too_large_for_any_texture_is_drawn_in_part()
    {
        var font = Open(textureSize: 64, maxTextureSize: 64);
        font.RequestCharacters(Syllables(0, 100), 30, FontStyle.Normal);
        Assert.True(font.TryGetCharacter('가', 30, FontStyle.Normal, out _));
        Assert.False(font.TryGetCharacter(Syllables(99, 1)[0], 30, FontStyle.Normal, out _));
    }
}
