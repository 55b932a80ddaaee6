using System.Globalization;

namespace Larkfield.Engine;

/// <summary>A point of a curve. The slopes before and after it are in units of the value per second.</summary>
public struct CurveKey(float time, float value, float slopeIn = 0, float slopeOut = 0)
{
    public float Time = time, Value = value, SlopeIn = slopeIn, SlopeOut = slopeOut;
}

/// <summary>A value that changes over time. Its text form lists the keys as time:value, "0:0 0.3:1 1:0". The curve
/// between them is smooth and never exceeds their values. "linear 0:0 1:1" connects the keys by straight lines, and
/// "step 0:0 1:1" keeps each value until the next key.</summary>
[LayoutData]
public sealed class Curve
{
    public CurveKey[] keys = [];

    public Curve() { }
    public Curve(params CurveKey[] keys) => this.keys = keys;

    public static Curve Parse(string text)
    {
        var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var kind = words.Length > 0 && char.IsLetter(words[0][0]) ? words[0] : "smooth";
        var keys = words.Skip(kind == "smooth" && words.FirstOrDefault() != "smooth" ? 0 : 1).Select(ParseKey).ToArray();
        for (var i = 1; i < keys.Length; i++)
            if (keys[i].Time < keys[i - 1].Time)
                throw new FormatException($"The key at {keys[i].Time} should stand before the one at {keys[i - 1].Time}");
        switch (kind)
        {
            case "smooth": Smooth(keys); break;
            case "linear": Straighten(keys); break;
            case "step":
                Array.ForEach(Enumerable.Range(0, keys.Length).ToArray(), i => keys[i].SlopeOut = float.PositiveInfinity);
                break;
            default: throw new FormatException($"A curve is smooth, linear or step, not {kind}");
        }
        return new(keys);
    }

    static CurveKey ParseKey(string text)
        => text.Split(':') is [var time, var value] ? new(Number(time), Number(value))
            : throw new FormatException($"\"{text}\" should be time:value");

    static float Number(string text) => text switch
    {
        "true" => 1,
        "false" => 0,
        _ => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture),
    };

    static void Straighten(CurveKey[] keys)
    {
        for (var i = 1; i < keys.Length; i++)
            keys[i - 1].SlopeOut = keys[i].SlopeIn = Slope(keys, i);
    }

    // Sets the slopes of the keys so that the curve never overshoots them.
    static void Smooth(CurveKey[] keys)
    {
        for (var i = 1; i < keys.Length - 1; i++)
        {
            var (before, after) = (Slope(keys, i), Slope(keys, i + 1));
            if (before * after > 0)
                keys[i].SlopeIn = keys[i].SlopeOut = 2 * before * after / (before + after);
        }
    }

    static float Slope(CurveKey[] keys, int i)
        => keys[i].Time > keys[i - 1].Time ? (keys[i].Value - keys[i - 1].Value) / (keys[i].Time - keys[i - 1].Time) : 0;

    public float Length => keys.Length > 0 ? keys[^1].Time : 0;

    /// <summary>Returns the value at a time. Before the first key and after the last one, returns the value of that
    /// key.</summary>
    public float Evaluate(float time)
    {
        if (keys.Length == 0)
            return 0;
        if (time <= keys[0].Time)
            return keys[0].Value;
        for (var i = 1; i < keys.Length; i++)
            if (time < keys[i].Time)
                return Between(keys[i - 1], keys[i], time);
        return keys[^1].Value;
    }

    static float Between(in CurveKey a, in CurveKey b, float time)
    {
        if (float.IsInfinity(a.SlopeOut) || float.IsInfinity(b.SlopeIn))
            return a.Value;
        var length = b.Time - a.Time;
        var t = (time - a.Time) / length;
        var (t2, t3) = (t * t, t * t * t);
        return a.Value * (2 * t3 - 3 * t2 + 1) + a.SlopeOut * length * (t3 - 2 * t2 + t)
            + b.Value * (3 * t2 - 2 * t3) + b.SlopeIn * length * (t3 - t2);
    }
}
