using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;
using NVorbis;

namespace Larkfield.Engine;

/// <summary>A sound from an Ogg Vorbis or 16-bit WAV file. It is decoded on first use, on any thread. If the file is
/// damaged, the sound is empty and `Fault` contains the reason.</summary>
public sealed class SoundClip : EngineObject
{
    readonly ReadOnlyMemory<byte> file;
    readonly Lazy<(float[] Samples, int Channels, int Rate)> decoded;

    public SoundClip(string name, ReadOnlyMemory<byte> file)
    {
        Name = name;
        this.file = file;
        decoded = new(Decode);
    }

    /// <summary>Whether the sound has been decoded.</summary>
    public bool IsReady => decoded.IsValueCreated;

    /// <summary>Decodes the sound ahead of its first use. Ogg files are decoded on another thread, because that is
    /// slow.</summary>
    public void Prepare()
    {
        if (IsReady)
            return;
        if (file.Span.StartsWith("RIFF"u8))
            _ = decoded.Value;
        else
            Task.Run(() => decoded.Value);
    }

    /// <summary>The error in the file. Null if there is none, or if the sound hasn't been decoded yet.</summary>
    public string? Fault { get; private set; }

    /// <summary>The samples from -1 to 1, with the channels interleaved.</summary>
    public float[] Samples => decoded.Value.Samples;
    public int Channels => decoded.Value.Channels;
    public int Rate => decoded.Value.Rate;

    /// <summary>The number of samples in each channel.</summary>
    public int Frames => Samples.Length / Channels;

    /// <summary>The clip's length in seconds.</summary>
    public float Length => (float)Samples.Length / Channels / Rate;

    (float[], int, int) Decode()
    {
        try
        {
            return SharedFiles.Decode(file, () => file.Span.StartsWith("RIFF"u8) ? ReadWave(file.Span) : ReadVorbis());
        }
        catch (Exception e)   // For a damaged file, the decoder throws many types of exceptions.
        {
            Fault = e.Message;
            return ([], 1, SoundDevice.Rate);
        }
    }

    unsafe (float[], int, int) ReadVorbis()
    {
        using var pin = file.Pin();
        using var reader = new VorbisReader(new UnmanagedMemoryStream((byte*)pin.Pointer, file.Length));
        var samples = new float[reader.TotalSamples * reader.Channels];
        var read = 0;
        while (read < samples.Length && reader.ReadSamples(samples.AsSpan(read)) is > 0 and var count)
            read += count * reader.Channels;
        return (samples, reader.Channels, reader.SampleRate);
    }

    static (float[], int, int) ReadWave(ReadOnlySpan<byte> file)
    {
        var (channels, rate) = (1, 0);
        for (var at = 12; at + 8 <= file.Length;)
        {
            var length = BinaryPrimitives.ReadInt32LittleEndian(file[(at + 4)..]);
            if (length < 0 || at + 8 + length > file.Length)
                break;
            var chunk = file.Slice(at + 8, length);
            if (file[at..].StartsWith("fmt "u8))
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(chunk[2..]);
                rate = BinaryPrimitives.ReadInt32LittleEndian(chunk[4..]);
                if (BinaryPrimitives.ReadInt16LittleEndian(chunk[14..]) != 16 || channels < 1 || rate < 1)
                    throw new InvalidDataException("Only WAV files with 16 bits a sample can be played");
            }
            else if (file[at..].StartsWith("data"u8) && rate > 0)
            {
                return (ToFloats(MemoryMarshal.Cast<byte, short>(chunk)), channels, rate);
            }
            at += 8 + length + (length & 1);
        }
        throw new InvalidDataException("This WAV file holds no sound");
    }

    // Uses SIMD, because music has millions of samples and is decoded while a level loads.
    static float[] ToFloats(ReadOnlySpan<short> waves)
    {
        const float full = 32768;
        var samples = GC.AllocateUninitializedArray<float>(waves.Length);
        var i = 0;
        for (; i + Vector<short>.Count <= waves.Length; i += Vector<short>.Count)
        {
            Vector.Widen(new Vector<short>(waves[i..]), out var first, out var second);
            (Vector.ConvertToSingle(first) / full).CopyTo(samples, i);
            (Vector.ConvertToSingle(second) / full).CopyTo(samples, i + Vector<float>.Count);
        }
        for (; i < samples.Length; i++)
            samples[i] = waves[i] / full;
        return samples;
    }
}
