/*
 * Turns an XML sound description into WAV files, one for each variant. `Make` reads the root node
 * and calls `Render`, which mixes the tones and noises into one `Track` and then processes that
 * track as a whole. The voices share one `Random`, so adding or reordering them changes later
 * draws.
 */
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Creates a sound from tones, noises and reverberation. `variants` creates several slightly different
/// versions and numbers their names. `loop` is the length of a loop in seconds; sound after its end is mixed into its
/// beginning.</summary>
sealed class SoundGenerator() : Generator("Sound")
{
    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "level", "stereo", "variants", "loop");
        var (variants, stereo) = ((int)root.Number("variants", 1), root.Text("stereo", "false") == "true");
        // The seed depends only on the variant's number, so rebuilding repeats the same draws.
        for (var i = 1; i <= variants; i++)
            yield return new($"{source.Folder}{source.Name}{(variants > 1 ? i : "")}.wav", "sound",
                Render(root, new Random(i * 7919)).ToWave(stereo));
    }

    static Track Render(Node root, Random chance)
    {
        var (tones, noises, rooms) = (new List<Tone>(), new List<Noise>(), new List<Node>());
        foreach (var node in root.Children)
            switch (node.Kind)
            {
                case "Tone": tones.Add(new(node)); break;
                case "Noise": noises.Add(new(node)); break;
                case "Reverb": rooms.Add(node); break;
                default: throw node.Error($"A sound has <Tone>, <Noise> and <Reverb>, not <{node.Kind}>");
            }
        var length = tones.Select(t => t.Length(0)).Concat(noises.Select(n => n.Length)).DefaultIfEmpty(0.1f).Max();
        // Leaves room for the echoes: voices ending at 0.6 s plus a 1.2 s reverb need 1.8 s.
        // `Loop` slices the track, so it can't be shorter than the loop.
        var track = new Track(Math.Max(root.Number("loop", 0), length + rooms.Sum(r => r.Number("seconds", 1))));
        foreach (var tone in tones)
            tone.AddTo(track, chance, loudness: 0.85f + 0.3f * chance.NextSingle());
        foreach (var noise in noises)
            noise.AddTo(track, chance);
        foreach (var room in rooms)
            Reverb.AddTo(track, room);
        if (root.Has("loop"))
            track.Loop(root.Number("loop", 1));
        // Follows `Loop`, so that the mixed-in tail counts towards loudness and peak.
        track.Level(root.Number("level", -20));
        // `Trim` compares with a fixed amplitude, so it needs the final level. In a loop, its cut
        // and fade would be heard at the seam.
        if (!root.Has("loop"))
            track.Trim();
        return track;
    }
}
