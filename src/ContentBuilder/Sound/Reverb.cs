namespace Larkfield.ContentBuilder;

/// <summary>
/// Adds the reverberation of a room: eight echoes that feed each other, and lose high frequencies each time.
/// <code><![CDATA[
///     <Reverb seconds="1.2" mix="0.2" dark="0.4" />
/// ]]></code>
/// </summary>
static class Reverb
{
    // How late each echo is, in samples. The numbers have no common factors, so the echoes never sound at the same
    // time.
    static readonly int[] delays = [1427, 1759, 2017, 2411, 2851, 3181, 3659, 4093];

    public static void AddTo(Track track, Node node)
    {
        node.AllowOnly("seconds", "mix", "dark");
        AddTo(track, node.Number("seconds", 1), node.Number("mix", 0.2f), node.Number("dark", 0.4f));
    }

    public static void AddTo(Track track, float seconds, float mix, float dark)
    {
        // Shorten the delays for small rooms, where echoes return sooner.
        var size = Math.Clamp(0.35f + seconds * 0.4f, 0.4f, 1);
        var lines = delays.Select(d => new float[(int)(d * size)]).ToArray();
        var feedback = lines.Select(l => MathF.Pow(0.001f, l.Length / (seconds * Track.Rate))).ToArray();
        var (smooth, outs) = (new float[8], new float[8]);
        for (var i = 0; i < track.Length; i++)
        {
            float sum = 0, left = 0, right = 0;
            for (var k = 0; k < 8; k++)
            {
                var heard = lines[k][i % lines[k].Length];
                smooth[k] += (heard - smooth[k]) * (1 - dark);
                outs[k] = smooth[k] * feedback[k];
                sum += outs[k];
                if (k % 2 == 0)
                    left += heard;
                else
                    right += heard;
            }
            var (inLeft, inRight) = (track.Left[i], track.Right[i]);
            for (var k = 0; k < 8; k++)
                lines[k][i % lines[k].Length] = outs[k] - sum / 4 + (k % 2 == 0 ? inLeft : inRight) * 0.5f;
            track.Left[i] = inLeft * (1 - mix * 0.3f) + left * mix;
            track.Right[i] = inRight * (1 - mix * 0.3f) + right * mix;
        }
    }
}
