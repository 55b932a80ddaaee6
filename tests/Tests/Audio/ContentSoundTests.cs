using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Audio;

/// <summary>Tests the game's own sound and music files.</summary>
public sealed class ContentSoundTests : SoundTest
{
    static IEnumerable<SoundClip> All()
    {
        foreach (var bundle in (Bundle[])[Bundles.BuiltIn!, Bundles.Find("audio")!])
            foreach (var path in bundle.Paths.Where(p => p.EndsWith(".wav", StringComparison.Ordinal)))
                yield return bundle.Load<SoundClip>(Path.GetFileNameWithoutExtension(path))!;
    }

    // Names of looping sounds. Their end must continue smoothly at their beginning, while other sounds start and end in
    // silence.
    static readonly HashSet<string> loops =
    [
        .. from file in Directory.EnumerateFiles(Path.Combine(BuiltContent.Root, "content"), "*.xml", SearchOption.AllDirectories)
           let root = System.Xml.Linq.XDocument.Load(file).Root!
           where root.Name == "Music" && (string?)root.Attribute("loop") != "false"
               || root.Name == "Sound" && root.Attribute("loop") != null
           select Path.GetFileNameWithoutExtension(file),
    ];

    public ContentSoundTests() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    [Fact]
    public void All_are_clean()
    {
        var clips = All().ToList();
        Assert.True(clips.Count > 20);
        Assert.All(clips, clip =>
        {
            var peak = 20 * Math.Log10(Peak(clip.Samples));
            // How quiet a sound's loudest moment may be, in decibels. Looping background sounds may be quieter than
            // others.
            var softest = loops.Contains(clip.Name) ? -36 : -24;
            Assert.True(peak > softest && peak < -0.9, $"{clip.Name} has its peak at {peak:0.0} dB");
            Assert.InRange(clip.Samples.Average(), -0.002f, 0.002f);
            if (loops.Contains(clip.Name))
                Assert.True(Math.Abs(clip.Samples[0] - clip.Samples[^1]) <= Jump(clip.Samples),
                    $"{clip.Name} would click where it goes round");
            else
                Assert.True(Math.Abs(clip.Samples[0]) < 0.01 && Math.Abs(clip.Samples[^1]) < 0.001, $"{clip.Name} would click");
        });
    }

    [Fact]
    public void The_towns_theme_goes_round_without_a_seam()
    {
        var theme = Bundles.Find("audio")!.Load<SoundClip>("TownTheme")!;
        Assert.InRange(theme.Length, 30, 120);
        float[] left = [.. theme.Samples.Where((_, i) => i % 2 == 0)];
        Assert.InRange(Math.Abs(left[0] - left[^1]), 0, Jump(left));
        var (beginning, end) = (Loudness(left[..24000]), Loudness(left[^24000..]));
        Assert.InRange(beginning / end, 0.3, 3);
    }

    [Fact]
    public void No_movie_ends_before_its_music()
    {
        foreach (var (name, file) in VLAssetBundleManager.ResourceStreamFileInfo)
        {
            if (file.ext != MovieFile.Extension)
                continue;
            var (shots, music) = MovieFile.Read(name, File.ReadAllBytes(VLAssetBundleManager.GetAssetBundleStreamingPath(name)));
            var rest = music!.Samples.Skip((int)(shots.Sum(shot => shot.Seconds) * music.Rate) * music.Channels).ToArray();
            // The echo of the last notes may outlast the pictures, because the music then fades out for another second.
            Assert.True(rest.Length == 0 || Peak(rest) < 0.1, $"{name} cuts its music off");
        }
    }

    [Fact]
    public void Everything_that_code_plays_by_name_is_there()
    {
        VLAssetManager.Instantiate(VLAssetManager.POPUP, "Sound_UI_Total", true);
        foreach (var name in (string[])["Party_Invitation", "Party_Withdrawal", "Quest_Accept", "Quest_Complete",
            "Quest_Cancel", "Guild_Generate", "Guild_Join", "Guild_DropOut", "Guild_BreakUp"])
            Assert.True(SoundGroups.Play("Sound_UI_Total.UI_Alarm_" + name)?.IsPlaying, name);
    }
}
