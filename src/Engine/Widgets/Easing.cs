namespace Larkfield.Engine;

public enum Easing { Linear, EaseIn, EaseOut, EaseInOut, BackOut, BounceOut, ElasticOut }

static class Easings
{
    /// <summary>Applies the easing curve to `t`. Maps 0 to 0 and 1 to 1; some curves temporarily exceed 1.</summary>
    public static float Ease(this Easing easing, float t) => easing switch
    {
        Easing.EaseIn => t * t * t,
        Easing.EaseOut => 1 - Cube(1 - t),
        Easing.EaseInOut => t < 0.5f ? 4 * t * t * t : 1 - 4 * Cube(1 - t),
        Easing.BackOut => 1 - Cube(1 - t) * 2.7f + (1 - t) * (1 - t) * 1.7f,
        Easing.BounceOut => Bounce(t),
        Easing.ElasticOut => t is 0 or 1 ? t : MathF.Pow(2, -10 * t) * MathF.Sin((t * 10 - 0.75f) * MathF.Tau / 3) + 1,
        _ => t,
    };

    static float Cube(float t) => t * t * t;

    static float Bounce(float t)
    {
        ReadOnlySpan<(float End, float Middle, float Floor)> bounces =
        [
            (1 / 2.75f, 0, 0), (2 / 2.75f, 1.5f / 2.75f, 0.75f), (2.5f / 2.75f, 2.25f / 2.75f, 0.9375f)
        ];
        foreach (var (end, middle, floor) in bounces)
            if (t < end)
                return 7.5625f * (t - middle) * (t - middle) + floor;
        return 7.5625f * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
    }

    /// <summary>Returns the value at `t` on a smooth curve through the given points. `points` alternates between times
    /// and values.</summary>
    public static float Follow(float[] points, float t)
    {
        var last = points.Length / 2 - 1;
        if (last < 0)
            return t;
        var i = 0;
        while (i < last && t > points[2 * i + 2])
            i++;
        if (i == last || t <= points[2 * i])
            return points[2 * i + 1];
        var (from, to) = (points[2 * i], points[2 * i + 2]);
        var length = to - from;
        var s = (t - from) / length;
        var (a, b) = (Slope(points, i, last) * length, Slope(points, i + 1, last) * length);
        var (start, end) = (points[2 * i + 1], points[2 * i + 3]);
        return start + s * (a + s * (3 * (end - start) - 2 * a - b + s * (a + b - 2 * (end - start))));
    }

    static float Slope(float[] points, int i, int last)
    {
        var (before, after) = (Math.Max(0, i - 1), Math.Min(last, i + 1));
        var time = points[2 * after] - points[2 * before];
        return time > 0 ? (points[2 * after + 1] - points[2 * before + 1]) / time : 0;
    }
}
