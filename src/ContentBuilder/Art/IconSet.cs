using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.RegularExpressions;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>The outlines of the installed icons, each in a square of 512 units.</summary>
sealed partial class IconSet(string folder)
{
    public const float Size = 512;
    const string File = "node_modules/@iconify-json/game-icons/icons.json";

    readonly Lazy<JsonElement> icons = new(() =>
    {
        var path = Path.Combine(folder, File);
        return System.IO.File.Exists(path)
            ? JsonDocument.Parse(System.IO.File.ReadAllBytes(path)).RootElement.GetProperty("icons")
            : throw new FileNotFoundException($"The icons are not installed: run tools/fetch-art.sh ({path} is missing)");
    });
    readonly ConcurrentDictionary<string, SKPath> paths = new();
    readonly ConcurrentDictionary<string, SKTypeface> fonts = new();

    public SKPath Find(string name) => paths.GetOrAdd(name, n =>
    {
        if (!icons.Value.TryGetProperty(n, out var icon))
            throw new FormatException(
                $"There is no icon {n}.{Engine.TypeTable.Suggest(n, icons.Value.EnumerateObject().Select(i => i.Name))}");
        using var whole = new SKPathBuilder();
        foreach (Match d in PathData().Matches(icon.GetProperty("body").GetString()!))
            whole.AddPath(SKPath.ParseSvgPathData(d.Groups[1].Value));
        return whole.Detach();
    });

    /// <summary>Loads one of the fonts that `tools/fetch-art.sh` installs with npm. `file` is its path in the folder
    /// node_modules.</summary>
    public SKTypeface Typeface(string file) => fonts.GetOrAdd(file, f =>
    {
        var path = Path.Combine(folder, "node_modules", f);
        return SKTypeface.FromFile(path)
            ?? throw new FormatException($"There is no font {f} among the installed ones. tools/fetch-art.sh lists them");
    });

    [GeneratedRegex(" d=\"([^\"]+)\"")]
    private static partial Regex PathData();
}
