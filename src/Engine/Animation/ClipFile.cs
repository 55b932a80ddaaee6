using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

/// <summary>Reads and writes clips that move bones. A rotation is stored as four 16-bit numbers, a position or scale as
/// three floats.</summary>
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
        writer.WriteNames(clip.rotatedBones);
        writer.WriteArray<short>([.. clip.rotations.SelectMany(t => new[] { t.X, t.Y, t.Z, t.W })
            .Select(v => (short)MathF.Round(Math.Clamp(v, -1, 1) * short.MaxValue))]);
        writer.WriteNames(clip.movedBones);
        writer.WriteArray<Vector3>(clip.positions);
        writer.WriteNames(clip.scaledBones);
        writer.WriteArray<Vector3>(clip.scales);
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
        clip.rotatedBones = reader.ReadNames();
        clip.rotations =
        [
            .. reader.ReadArray<short>().Chunk(4).Select(t => new Quaternion(t[0], t[1], t[2], t[3]) * (1f / short.MaxValue))
        ];
        clip.movedBones = reader.ReadNames();
        clip.positions = reader.ReadArray<Vector3>();
        clip.scaledBones = reader.ReadNames();
        clip.scales = reader.ReadArray<Vector3>();
        Check(clip.rotatedBones, clip.rotations.Length);
        Check(clip.movedBones, clip.positions.Length);
        Check(clip.scaledBones, clip.scales.Length);
        return clip;
    }

    // Throws unless `count` is a positive multiple of the number of bones. Without bones it must be 0.
    static void Check(string[] bones, int count)
    {
        var isWhole = bones.Length == 0 ? count == 0 : count > 0 && count % bones.Length == 0;
        if (!isWhole)
            throw new FormatException();
    }
}
