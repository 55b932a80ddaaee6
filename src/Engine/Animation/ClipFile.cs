using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

/// <summary>Clips that move bones, as they lie in bundles. Turns take four 16-bit numbers, places and sizes three
/// floats.</summary>
public static class ClipFile
{
    static ReadOnlySpan<byte> Mark => "LFC1"u8;

    public static byte[] Write(AnimationClip clip)
    {
        var stream = new MemoryStream();
        var writer = new BinaryWriter(stream, Encoding.UTF8);
        writer.Write(Mark);
        writer.Write(clip.length);
        writer.Write(clip.loop);
        writer.Write(clip.events.Length);
        foreach (var e in clip.events)
        {
            writer.Write(e.time);
            writer.Write(e.method);
            writer.Write(e.text ?? "");
        }
        writer.WriteNames(clip.turning);
        writer.WriteArray<short>([.. clip.turns.SelectMany(t => new[] { t.X, t.Y, t.Z, t.W })
            .Select(v => (short)MathF.Round(Math.Clamp(v, -1, 1) * short.MaxValue))]);
        writer.WriteNames(clip.moving);
        writer.WriteArray<Vector3>(clip.places);
        writer.WriteNames(clip.growing);
        writer.WriteArray<Vector3>(clip.sizes);
        return stream.ToArray();
    }

    public static AnimationClip Read(string name, ReadOnlyMemory<byte> file)
        => DataReader.ReadFile(file, "animation clip", reader => Read(name, reader));

    static AnimationClip Read(string name, DataReader reader)
    {
        reader.Expect(Mark);
        var clip = new AnimationClip { Name = name, length = reader.Read<float>(), loop = reader.Read<byte>() != 0 };
        clip.events = new ClipEvent[reader.ReadCount(6)];
        for (var i = 0; i < clip.events.Length; i++)
            clip.events[i] = new()
            {
                time = reader.Read<float>(), method = reader.ReadText(), text = reader.ReadText() is { Length: > 0 } text
                    ? text : null
            };
        clip.turning = reader.ReadNames();
        clip.turns =
        [
            .. reader.ReadArray<short>().Chunk(4).Select(t => new Quaternion(t[0], t[1], t[2], t[3]) * (1f / short.MaxValue))
        ];
        clip.moving = reader.ReadNames();
        clip.places = reader.ReadArray<Vector3>();
        clip.growing = reader.ReadNames();
        clip.sizes = reader.ReadArray<Vector3>();
        Check(clip.turning, clip.turns.Length);
        Check(clip.moving, clip.places.Length);
        Check(clip.growing, clip.sizes.Length);
        return clip;
    }

    // Whole poses, one at least.
    static void Check(string[] bones, int count)
    {
        var isWhole = bones.Length == 0 ? count == 0 : count > 0 && count % bones.Length == 0;
        if (!isWhole)
            throw new FormatException();
    }
}
