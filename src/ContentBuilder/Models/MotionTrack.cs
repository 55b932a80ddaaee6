namespace Larkfield.ContentBuilder;

/// <summary>Interpolates numbers between keys over time. The values change smoothly and never go beyond those of the
/// two keys. In a loop, the last key is followed by the first.</summary>
sealed class MotionTrack(int size, float length, bool loops)
{
    readonly List<(float Time, float[] Values)> keys = [];

    public void Add(float time, float[] values)
    {
        var all = new float[size];
        values.CopyTo(all, 0);   // missing values are 0
        keys.RemoveAll(k => k.Time == time);
        keys.Insert(keys.Count(k => k.Time < time), (time, all));
    }

    (float Time, float[] Values) At(int i)
    {
        var round = (int)MathF.Floor(i / (float)keys.Count);
        var key = keys[i - round * keys.Count];
        return (key.Time + round * length, key.Values);
    }

    public float[] Evaluate(float time)
    {
        if (loops)
            time -= MathF.Floor(time / length) * length;
        var next = keys.FindIndex(k => k.Time > time);
        if (next < 0)
            next = keys.Count;
        if (keys.Count == 1 || !loops && next == 0)
            return keys[0].Values;
        if (!loops && next == keys.Count)
            return keys[^1].Values;
        var (from, to) = (At(next - 1), At(next));
        var (before, after) = (loops || next > 1 ? At(next - 2) : from, loops || next < keys.Count - 1 ? At(next + 1) : to);
        var t = (time - from.Time) / (to.Time - from.Time);
        var result = new float[size];
        for (var i = 0; i < size; i++)
            result[i] = Between(i, before, from, to, after, t);
        return result;
    }

    static float Between(int i, (float Time, float[] Values) before, (float Time, float[] Values) from,
        (float Time, float[] Values) to, (float Time, float[] Values) after, float t)
    {
        var (s0, s1, s2) = (Slope(before, from, i), Slope(from, to, i), Slope(to, after, i));
        var length = to.Time - from.Time;
        var (t2, t3) = (t * t, t * t * t);
        return from.Values[i] * (2 * t3 - 3 * t2 + 1) + Joined(s0, s1) * length * (t3 - 2 * t2 + t)
            + to.Values[i] * (3 * t2 - 2 * t3) + Joined(s1, s2) * length * (t3 - t2);
    }

    static float Slope((float Time, float[] Values) a, (float Time, float[] Values) b, int i)
        => b.Time > a.Time ? (b.Values[i] - a.Values[i]) / (b.Time - a.Time) : 0;

    static float Joined(float before, float after) => before * after > 0 ? 2 * before * after / (before + after) : 0;
}
