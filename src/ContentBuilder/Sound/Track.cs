using System.Buffers.Binary;

namespace Larkfield.ContentBuilder;

/// <summary>A stereo sound that is being generated, with 48,000 samples per second.</summary>
sealed class Track(double seconds)
{
    public const int Rate = 48000;

    // The lowest audible amplitude. `Trim` removes quieter samples from the end.
    const float Floor = 0.0005f;

    public float[] Left = new float[(int)(seconds * Rate)];
    public float[] Right = new float[(int)(seconds * Rate)];

    public int Length => Left.Length;

    /// <summary>Adds a sample to both channels. `pan` is the balance, from -1 (left) to 1 (right).</summary>
    public void Add(int at, float sample, float pan)
    {
        if ((uint)at >= (uint)Left.Length)
            return;
        Left[at] += sample * MathF.Sqrt(1 - pan);
        Right[at] += sample * MathF.Sqrt(1 + pan);
    }

    /// <summary>Shortens the sound to a loop of this length. Mixes the rest into its beginning.</summary>
    public void Loop(double seconds)
    {
        var length = (int)(seconds * Rate);
        for (var i = length; i < Length; i++)
        {
            Left[i % length] += Left[i];
            Right[i % length] += Right[i];
        }
        Cut(length);
    }

    /// <summary>Removes the silence at the end and adds a short fade-out.</summary>
    public void Trim()
    {
        var end = Length;
        while (end > 1 && Math.Abs(Left[end - 1]) < Floor && Math.Abs(Right[end - 1]) < Floor)
            end--;
        Cut(end);
        for (var i = 0; i < Math.Min(480, end); i++)
        {
            Left[end - 1 - i] *= i / 480f;
            Right[end - 1 - i] *= i / 480f;
        }
    }

    void Cut(int length) => (Left, Right) = (Left[..length], Right[..length]);

    /// <summary>Changes the volume so that the loudest 50 ms reach this level in decibels. Keeps all samples at -1 dB
    /// or below.</summary>
    public void Level(float decibels)
    {
        const int window = Rate / 20;
        // The coefficient of a filter that removes frequencies below about 200 Hz, because they sound quieter than they
        // measure.
        const float deep = 0.025f;
        double sum = 0, loudest = 1e-12;
        var (peak, low, powers) = (1e-6f, 0f, new float[Length]);
        for (var i = 0; i < Length; i++)
        {
            var middle = (Left[i] + Right[i]) * 0.7071f;
            low += (middle - low) * deep;
            powers[i] = (middle - low) * (middle - low) / 2;
            sum += powers[i] - (i >= window ? powers[i - window] : 0);
            loudest = Math.Max(loudest, sum / window);
            peak = Math.Max(peak, Math.Max(Math.Abs(Left[i]), Math.Abs(Right[i])));
        }
        var factor = Math.Min((float)(Math.Pow(10, decibels / 20) / Math.Sqrt(loudest)), MathF.Pow(10, -1 / 20f) / peak);
        for (var i = 0; i < Length; i++)
        {
            Left[i] *= factor;
            Right[i] *= factor;
        }
    }

    /// <summary>Returns the sound as a 16-bit WAV file with `rate` samples per second. Music without high tones needs
    /// fewer samples than other sounds.</summary>
    public byte[] ToWave(bool stereo, int rate = Rate)
    {
        var step = Rate / rate;
        var (channels, frames) = (stereo ? 2 : 1, Length / step);
        var file = new byte[44 + frames * channels * 2];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        "data"u8.CopyTo(file.AsSpan(36));
        Int(4, file.Length - 8);
        Int(16, 16);
        Short(20, 1);
        Short(22, channels);
        Int(24, rate);
        Int(28, rate * channels * 2);
        Short(32, channels * 2);
        Short(34, 16);
        Int(40, file.Length - 44);
        for (var i = 0; i < frames; i++)
        {
            var (left, right) = (Mean(Left, i * step, step), Mean(Right, i * step, step));
            if (stereo)
            {
                Sample(44 + i * 4, left);
                Sample(46 + i * 4, right);
            }
            else
            {
                Sample(44 + i * 2, (left + right) / 2);
            }
        }
        return file;

        void Int(int at, int value) => BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(at), value);
        void Short(int at, int value) => BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(at), (short)value);
        void Sample(int at, float value) => Short(at, (int)MathF.Round(Math.Clamp(value, -1, 1) * 32767));
        static float Mean(float[] samples, int from, int count)
            => count == 1 ? samples[from] : (samples[from] + samples[from + 1]) / 2;
    }
}
