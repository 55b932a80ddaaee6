using System.Numerics;

namespace Larkfield.Benchmarks;

public static class TextBenchmarks
{
    const string Sentence = "등불을 든 나그네가 [E2B04A]달빛 들판[-]의 오래된 길을 따라 천천히 걸었고 ";

    static readonly string text = string.Concat(Enumerable.Repeat(Sentence, 1 + 1000 / Sentence.Count(c => c >= '가')));
    static readonly VLList<Vector3> verts = new();
    static readonly VLList<Vector2> uvs = new();
    static readonly VLList<Vector4> cols = new();

    /// <summary>Measures the layout of a label after its text or size has changed. All characters are already in the
    /// font's cache.</summary>
    [Measure("text layout")]
    public static void Layout()
    {
        WeftText.dynamicFont = OpenFont();
        WeftText.fontSize = 18;
        WeftText.rectWidth = WeftText.regionWidth = 480;
        WeftText.encoding = true;
        Bench.Beside("text layout, 1,000 characters of Hangul", () => Bench.Work(LayOut, 10), 0.17, Yardstick.Steps);
        Bench.Within("text layout, allocated", Bench.Allocated(LayOut), 1, "B");
    }

    static void LayOut()
    {
        WeftText.ApplySettings(true);
        var size = Vector2.Zero;
        WeftText.WrapTextRawDynamicAndCalcSize(text, ref size, out var wrapped, true, false, true);
        if (size.X < 0)
            WeftText.CalculatePrintedSizeRawDynamic(wrapped);
        verts.Clear();
        uvs.Clear();
        cols.Clear();
        WeftText.Print(0, 0, wrapped, verts, uvs, cols);
    }

    internal static DynamicFont OpenFont()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Larkfield.slnx")))
            folder = folder.Parent!;
        return new("Noto Sans KR", File.ReadAllBytes(Path.Combine(folder.FullName,
            "build/art/node_modules/@expo-google-fonts/noto-sans-kr/400Regular/NotoSansKR_400Regular.ttf")));
    }
}
