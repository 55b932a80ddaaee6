namespace Larkfield.ContentBuilder;

/// <summary> One voice of a sound: a wave that fades in, holds and fades out. Times are in seconds. A pitch like "x2"
/// is a multiple of the note that an instrument plays.
/// <code><![CDATA[
///     <Tone wave="bell" pitch="A5 E5" glide="0.1" at="0.05" attack="0.002" hold="0" decay="0.6" volume="0.5" pan="-0.2" />
/// ]]></code>
/// Waves: sine, warm, reed, bell, glass, pluck, strings. </summary>
sealed class Tone
{
    static readonly Dictionary<string, (float Ratio, float Volume, float Decay)[]> partials = new()
    {
        ["sine"] = [(1, 1, 1)],
        ["warm"] = [(1, 1, 1), (2, 0.32f, 0.8f), (3, 0.12f, 0.6f), (4, 0.04f, 0.5f)],
        ["reed"] = [(1, 1, 1), (3, 0.28f, 1), (5, 0.1f, 1), (2, 0.06f, 1), (7, 0.04f, 1)],
        ["bell"] =
        [
            (1, 1, 1), (2.0f, 0.42f, 0.7f), (3.01f, 0.22f, 0.5f), (4.17f, 0.16f, 0.36f), (5.43f, 0.09f, 0.26f),
            (6.8f, 0.05f, 0.18f)
        ],
        ["glass"] = [(1, 1, 1), (3.98f, 0.24f, 0.35f), (9.1f, 0.07f, 0.14f)],
    };

    readonly string wave;
    readonly string[] pitches;
    readonly float at, glide, attack, hold, decay, volume, pan, vibrato, spread;

    public Tone(Node node)
    {
        node.AllowOnly("wave", "pitch", "at", "glide", "attack", "hold", "decay", "volume", "pan", "vibrato", "spread");
        wave = node.Text("wave", "sine");
        if (wave is not ("pluck" or "strings") && !partials.ContainsKey(wave))
            throw node.Error($"There is no wave {wave}; there are {string.Join(", ", partials.Keys)}, pluck and strings");
        pitches = node.Text("pitch").Split(' ', StringSplitOptions.RemoveEmptyEntries);
        (at, glide, attack) = (node.Number("at", 0), node.Number("glide", 0.1f), node.Number("attack", 0.002f));
        (hold, decay, volume) = (node.Number("hold", 0), node.Number("decay", 0.3f), node.Number("volume", 1));
        (pan, vibrato, spread) = (node.Number("pan", 0), node.Number("vibrato", 0), node.Number("spread", 0));
    }

    /// <summary>Returns the seconds until the tone is silent. `held` extends its hold time.</summary>
    public float Length(float held) => at + attack + hold + held + decay;

    /// <summary>Adds the tone to a track. Relative pitches such as "x2" are multiples of `note`, a frequency in hertz.
    /// `held` is added to the tone's hold time in seconds, and `aside` to its pan.</summary>
    public void AddTo(Track track, Random chance, float start = 0, float note = 440, float held = 0, float loudness = 1,
        float aside = 0)
    {
        var (from, to) = (Frequency(pitches[0], note), Frequency(pitches[^1], note));
        var first = (int)((start + at) * Track.Rate);
        var envelope = new Envelope(attack, hold + held, decay);
        var side = Math.Clamp(pan + aside, -1, 1);
        if (wave == "pluck")
            AddPluck(track, chance, first, from, envelope, loudness * volume, side);
        else if (wave == "strings")
            // Simulates four musicians who are slightly out of tune with each other.
            foreach (var detune in (float[])[-1, -0.35f, 0.3f, 1])
                AddStrings(track, first, from * (1 + detune * 0.0026f), envelope, loudness * volume * 0.3f,
                    Math.Clamp(side + detune * 0.5f, -1, 1), chance.NextSingle());
        else
            foreach (var (ratio, part, fade) in partials[wave])
                if (Math.Max(from, to) * ratio < Track.Rate / 2.2f)
                    AddPartial(track, first, from * ratio, to * ratio, envelope with { Decay = decay * fade },
                        loudness * volume * part, side);
    }

    float Frequency(string pitch, float note) => pitch.StartsWith('x') ? note * Pitch.Parse(pitch[1..]) : Pitch.Parse(pitch);

    void AddPartial(Track track, int first, float from, float to, Envelope envelope, float loudness, float side)
    {
        if (from == to && vibrato == 0)
        {
            AddSteady(track, first, from, envelope, loudness, side);
            return;
        }
        var phase = 0.0;
        for (var i = 0; i < envelope.Samples; i++)
        {
            var time = i / (float)Track.Rate;
            var frequency = from == to ? from : from * MathF.Pow(to / from, Math.Min(1, time / glide));
            if (vibrato > 0)
                frequency *= 1 + vibrato * 0.01f * MathF.Sin(2 * MathF.PI * 5.2f * time) * Math.Min(1, time * 3);
            phase += frequency / Track.Rate;
            track.Add(first + i, (float)Math.Sin(2 * Math.PI * phase) * envelope.At(time) * loudness, side);
        }
    }

    // Adds a sine wave of constant pitch. Computes it by rotating a vector, which is much faster than calling `Sin` for
    // each sample.
    static void AddSteady(Track track, int first, float frequency, Envelope envelope, float loudness, float side)
    {
        var (stepSin, stepCos) = Math.SinCos(2 * Math.PI * frequency / Track.Rate);
        var (sin, cos) = (0.0, 1.0);
        for (var i = 0; i < envelope.Samples; i++)
        {
            (sin, cos) = (sin * stepCos + cos * stepSin, cos * stepCos - sin * stepSin);
            track.Add(first + i, (float)sin * envelope.At(i / (float)Track.Rate) * loudness, side);
        }
    }

    // Adds a plucked string: a short noise that runs repeatedly through a delay line and loses high frequencies each
    // time.
    void AddPluck(Track track, Random chance, int first, float frequency, Envelope envelope, float loudness, float side)
    {
        // The averaging filter below delays the signal by half a sample, so shorten the delay line by that.
        var period = Track.Rate / frequency - 0.5f;
        var line = new float[(int)period + 2];
        var before = 0f;
        for (var i = 0; i < line.Length; i++)
            // Smooth the noise, so that the string sounds as if plucked with a finger.
            line[i] = before += ((chance.NextSingle() * 2 - 1) - before) * 0.45f;
        var mean = line.Average();
        for (var i = 0; i < line.Length; i++)
            line[i] -= mean;
        var (at, last, part) = (0, 0f, period - (int)period);
        var loss = MathF.Pow(0.001f, 1 / (frequency * Math.Max(0.1f, decay)));
        for (var i = 0; i < envelope.Samples; i++)
        {
            var a = line[at % line.Length];
            var b = line[(at + 1) % line.Length];
            // Interpolate between two samples, because the period isn't a whole number of samples.
            var now = a * part + b * (1 - part);
            var next = (now + last) * 0.5f * loss;
            last = now;
            line[(at + (int)period + 1) % line.Length] = next;
            at++;
            track.Add(first + i, now * envelope.At(i / (float)Track.Rate, fades: false) * loudness * 1.6f, side);
        }
    }

    // Adds a bowed string: a sawtooth wave with smoothed jumps and reduced high frequencies.
    void AddStrings(Track track, int first, float frequency, Envelope envelope, float loudness, float side, float phase)
    {
        var step = frequency / Track.Rate;
        var (one, two) = (0f, 0f);
        var dark = 1 - MathF.Exp(-2 * MathF.PI * Math.Min(2600, frequency * 3.5f) / Track.Rate);
        for (var i = 0; i < envelope.Samples; i++)
        {
            phase += step;
            phase -= (int)phase;
            var saw = 2 * phase - 1 - Corner(phase, step);
            one += (saw - one) * dark;
            two += (one - two) * dark;
            track.Add(first + i, two * envelope.At(i / (float)Track.Rate) * loudness, side);
        }

        // Returns the value to subtract from the sawtooth wave near its jump, which would otherwise sound harsh.
        static float Corner(float phase, float step)
        {
            if (phase < step)
            {
                var after = phase / step;
                return after + after - after * after - 1;
            }
            if (phase > 1 - step)
            {
                var before = (phase - 1) / step;
                return before * before + before + before + 1;
            }
            return 0;
        }
    }
}

/// <summary>The volume of a sound over time. All fields are in seconds.</summary>
readonly record struct Envelope(float Attack, float Hold, float Decay)
{
    public int Samples => (int)((Attack + Hold + Decay) * Track.Rate);

    public float At(float time, bool fades = true)
    {
        if (time < Attack)
            return 0.5f - 0.5f * MathF.Cos(MathF.PI * time / Attack);
        if (!fades)
            return Math.Min(1, (Attack + Hold + Decay - time) * 50);
        var after = (time - Attack - Hold) / Decay;
        return after <= 0 ? 1 : after >= 1 ? 0 : MathF.Exp(-5.5f * after) * (1 - after);
    }
}
