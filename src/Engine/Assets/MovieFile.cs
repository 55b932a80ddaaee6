using System.Globalization;
using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

/// <summary>A still picture in a movie, shown for `Seconds`. The visible area moves from `From` to `To`. X and Y are
/// the area's centre, from (0, 0) at the lower left to (1, 1). Z is its size as a fraction of the picture's.</summary>
public sealed record MovieShot(float Seconds, Vector3 From, Vector3 To, string Text, ReadOnlyMemory<byte> Picture);

/// <summary>The file format of movies: a bundle with the pictures, the sound and a list of the shots.</summary>
public static class MovieFile
{
    public const string Extension = ".movie";
    const string List = "shots", Sound = "sound";

    public static byte[] Write(IReadOnlyList<MovieShot> shots, ReadOnlyMemory<byte> sound)
    {
        var list = string.Join('\n', shots.Select(shot => string.Create(CultureInfo.InvariantCulture,
            $"{shot.Seconds} {shot.From.X} {shot.From.Y} {shot.From.Z} {shot.To.X} {shot.To.Y} {shot.To.Z} {shot.Text}")));
        return BundleFile.Write([],
        [
            new(List, "", Encoding.UTF8.GetBytes(list)), new(Sound, "", sound),
            .. shots.Select((shot, i) => new BundledFile($"{i}", "", shot.Picture)),
        ]);
    }

    /// <summary>Throws a `BundleException` or `FormatException` if the file isn't a valid movie.</summary>
    public static (MovieShot[] Shots, SoundClip? Sound) Read(string name, byte[] file)
    {
        var files = BundleFile.Read(file).Files.ToDictionary(f => f.Path, f => f.Content);
        if (!files.TryGetValue(List, out var list))
            throw new FormatException($"{name} is no movie");
        var shots = Encoding.UTF8.GetString(list.Span).Split('\n').Select((line, i) =>
        {
            var words = line.Split(' ', 8);
            var n = words.Take(7).Select(word => float.Parse(word, CultureInfo.InvariantCulture)).ToArray();
            return words.Length == 8 && files.TryGetValue($"{i}", out var picture)
                ? new MovieShot(n[0], new(n[1], n[2], n[3]), new(n[4], n[5], n[6]), words[7], picture)
                : throw new FormatException($"{name} lacks a part of its picture {i}");
        }).ToArray();
        return (shots, files.TryGetValue(Sound, out var sound) && sound.Length > 0 ? new(name, sound) : null);
    }
}
