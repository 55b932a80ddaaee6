using System.Buffers.Binary;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Audio;

/// <summary>Base class for tests that play sounds and measure the output. `Hear` reads it from the mixer like an audio
/// device.</summary>
public abstract class SoundTest : EngineTest
{
    protected const int Rate = SoundDevice.Rate;

    protected SoundTest() => AudioMixer.Default = null;

    public override void Dispose()
    {
        AudioMixer.Default = null;
        base.Dispose();
    }

    /// <summary>Creates a tone with constant loudness, at half the maximum amplitude, so that it can be measured at any
    /// time.</summary>
    protected static SoundClip Tone(string name, double seconds, double hertz = 400)
        => new(name, Wave((int)(seconds * Rate), i => 0.5 * Math.Sin(2 * Math.PI * hertz * i / Rate)));

    protected static byte[] Wave(int frames, Func<int, double> sample)
    {
        var file = new byte[44 + frames * 2];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        "data"u8.CopyTo(file.AsSpan(36));
        foreach (var (at, value) in ((int, int)[])[(4, file.Length - 8), (16, 16), (20, 0x10001), (24, Rate),
            (28, Rate * 2), (32, 0x100002), (40, frames * 2)])
            BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(at), value);
        for (var i = 0; i < frames; i++)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(44 + i * 2), (short)(sample(i) * 32767));
        return file;
    }

    protected static SoundGroup Group(string name, params SoundClip[] clips)
    {
        var group = new SceneObject(name).AddComponent<SoundGroup>();
        group.clips = [.. clips];
        return group;
    }

    /// <summary>Returns the next samples that the speakers would play. After the first call, playback no longer
    /// advances with each frame, but only with further calls.</summary>
    protected static (float[] Left, float[] Right) Hear(double seconds)
    {
        SoundOutput.Listen();
        var samples = new float[(int)(seconds * Rate) * 2];
        for (var at = 0; at < samples.Length; at += 960)   // in small blocks, as a real sound device requests them
            SoundOutput.Mix(samples.AsSpan(at, Math.Min(960, samples.Length - at)));
        return ([.. samples.Where((_, i) => i % 2 == 0)], [.. samples.Where((_, i) => i % 2 == 1)]);
    }

    /// <summary>Returns the volume of the second half of `samples`. In the first half, the volume may still be
    /// changing.</summary>
    protected static double Loudness(float[] samples)
        => Math.Sqrt(samples.Skip(samples.Length / 2).Average(s => (double)s * s)) * Math.Sqrt(2);

    protected static double Peak(float[] samples) => samples.Max(Math.Abs);

    /// <summary>Returns the largest jump between two neighbouring samples. An audible click has a larger jump than the
    /// tone itself.</summary>
    protected static double Jump(float[] samples) => samples.Zip(samples.Skip(1), (a, b) => Math.Abs(a - b)).Max();
}
