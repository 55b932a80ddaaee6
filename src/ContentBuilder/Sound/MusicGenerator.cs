using System.Globalization;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Renders music from notes. Each part has an instrument, which consists of tones. A note has a pitch, a
/// length in beats and an optional loudness, such as D4:2 or A4+F#5:1*0.6. "-" is a rest, and "|" ends a bar, which
/// must have the right number of beats. `loop="false"` lets the last notes fade out instead of mixing them into the
/// beginning.</summary>
sealed class MusicGenerator() : Generator("Music")
{
    const int Rate = 24000;   // The soft instruments have no frequencies above 12 kHz, so this sample rate is enough.

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        yield return new(source.Folder + source.Name + ".wav", "sound", Render(root, root.Text("loop", "true") == "true"));
    }

    /// <summary>Renders music to a WAV file. With `isLoop`, it can be repeated without a gap. Otherwise it ends when
    /// the last notes have faded out.</summary>
    public static byte[] Render(Node root, bool isLoop)
    {
        root.AllowOnly("name", "tempo", "beats", "level", "loop");
        var (beat, beats) = (60 / root.Number("tempo", 80), root.Number("beats", 4));
        var instruments = root.Children.Where(n => n.Kind == "Instrument").ToDictionary(n => n.Text("name"),
            n => n.Children.Select(t => new Tone(t)).ToArray());
        var parts = root.Children.Where(n => n.Kind == "Part").Select(n => (Node: n, Notes: Read(n, beats))).ToList();
        var length = parts.Max(p => p.Notes.Max(n => n.Start + n.Beats)) * beat;
        var track = new Track(length + 8);
        foreach (var (node, notes) in parts)
        {
            node.AllowOnly("instrument", "volume", "pan");
            if (!instruments.TryGetValue(node.Text("instrument"), out var tones))
                throw node.Error(
                    $"There is no instrument {node.Text("instrument")}; there are {string.Join(", ", instruments.Keys)}");
            Play(track, notes, tones, beat, node.Number("volume", 1), node.Number("pan", 0));
        }
        foreach (var room in root.Children.Where(n => n.Kind == "Reverb"))
            Reverb.AddTo(track, room);
        if (isLoop)
            track.Loop(length);
        track.Level(root.Number("level", -24));
        if (!isLoop)
            track.Trim();
        return track.ToWave(stereo: true, Rate);
    }

    readonly record struct Note(float Start, float Beats, float Pitch, float Loudness);

    static void Play(Track track, List<Note> notes, Tone[] tones, float beat, float volume, float pan)
    {
        var chance = new Random(notes.Count);
        foreach (var note in notes)
        {
            // Shifts each note by up to 8 ms, because musicians don't play exactly on time.
            var early = (chance.NextSingle() - 0.5f) * 0.016f;
            foreach (var tone in tones)
                tone.AddTo(track, chance, Math.Max(0, note.Start * beat + early), note.Pitch, note.Beats * beat * 0.9f,
                    volume * note.Loudness * (0.9f + 0.2f * chance.NextSingle()), pan);
        }
    }

    static List<Note> Read(Node part, float beats)
    {
        var notes = new List<Note>();
        var (at, bar) = (0f, 1);
        foreach (var word in part.Element.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
        {
            if (word == "|")
            {
                if (Math.Abs(at - bar * beats) > 0.001f)
                    throw part.Error($"Bar {bar} has {at - (bar - 1) * beats} beats and should have {beats}");
                bar++;
                continue;
            }
            var (pitches, length, loudness) = Split(part, word);
            if (pitches != "-")
                foreach (var pitch in pitches.Split('+'))
                    notes.Add(new(at, length, Pitch.Parse(pitch), loudness));
            at += length;
        }
        return notes;
    }

    static (string Pitches, float Beats, float Loudness) Split(Node part, string word)
    {
        var star = word.Split('*');
        var colon = star[0].Split(':');
        return (colon[0], Number(colon), Number(star));

        float Number(string[] pair)
            => pair.Length == 1
                ? 1 : float.TryParse(pair[1], NumberStyles.Float, CultureInfo.InvariantCulture, out var number) ? number
            : throw part.Error($"\"{word}\" is no note: write D4, D4:2 or D4+A4:2*0.5");
    }
}
