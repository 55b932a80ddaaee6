namespace Larkfield.ContentBuilder;

/// <summary>
/// Noise between two frequencies in hertz, for air and friction. If `band` contains two more frequencies, the noise
/// gradually changes to them. `grains` replaces the noise by this number of short crackles.
/// <code><![CDATA[
///     <Noise band="300 900 2000 6000" attack="0.05" decay="0.3" volume="0.4" />
/// ]]></code>
/// </summary>
sealed class Noise
{
    readonly float[] band;
    readonly float at, attack, hold, decay, volume, pan;
    readonly int grains;

    public Noise(Node node)
    {
        node.AllowOnly("band", "at", "attack", "hold", "decay", "volume", "pan", "grains");
        band = node.Text("band").Split(' ', StringSplitOptions.RemoveEmptyEntries).Length == 2
            ? node.Numbers("band", 2) : node.Numbers("band", 4);
        (at, attack, hold, decay) =
            (node.Number("at", 0), node.Number("attack", 0.001f), node.Number("hold", 0), node.Number("decay", 0.1f));
        (volume, pan, grains) = (node.Number("volume", 1), node.Number("pan", 0), (int)node.Number("grains", 0));
    }

    public float Length => at + attack + hold + decay;

    public void AddTo(Track track, Random chance)
    {
        var envelope = new Envelope(attack, hold, decay);
        if (grains == 0)
        {
            Add(track, chance, at, envelope, volume);
            return;
        }
        for (var i = 0; i < grains; i++)
        {
            // The product of two random numbers is usually small, so most crackles come early in the sound.
            var when = chance.NextSingle() * chance.NextSingle() * (attack + hold + decay);
            Add(track, chance, at + when, new(0.0004f, 0, 0.006f + 0.014f * chance.NextSingle()),
                volume * envelope.At(when) * (0.3f + 0.7f * chance.NextSingle()));
        }
    }

    void Add(Track track, Random chance, float start, Envelope envelope, float loudness)
    {
        var first = (int)(start * Track.Rate);
        var (low1, low2, high1, high2) = (0f, 0f, 0f, 0f);
        for (var i = 0; i < envelope.Samples; i++)
        {
            var time = i / (float)Track.Rate;
            var progress = band.Length == 4 ? Math.Min(1, time / (attack + hold + decay * 0.6f)) : 0;
            var (from, to) = progress == 0 ? (band[0], band[1])
                : (band[0] * MathF.Pow(band[2] / band[0], progress), band[1] * MathF.Pow(band[3] / band[1], progress));
            var white = chance.NextSingle() * 2 - 1;
            var (a, b) = (CoefficientOf(to), CoefficientOf(from));
            // Apply a low-pass filter twice, then a high-pass filter twice.
            low1 += (white - low1) * a;
            low2 += (low1 - low2) * a;
            high1 += (low2 - high1) * b;
            high2 += (low2 - high1 - high2) * b;
            track.Add(first + i, (low2 - high1 - high2) * envelope.At(time) * loudness * 2, pan);
        }
    }

    // Returns the smoothing factor of a low-pass filter with this cutoff frequency.
    static float CoefficientOf(float frequency) => 1 - MathF.Exp(-2 * MathF.PI * frequency / Track.Rate);
}
