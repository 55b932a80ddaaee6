using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Larkfield.Tests.Audio;

/// <summary>Tests the mixed audio output.</summary>
public sealed class MixingTests : SoundTest
{
    const string Mixer = """
        <Mixer>
          <Bus name="Music" volume="BGMvol" /><Bus name="Effects" volume="Effectvol" />
          <Snapshot name="Normal" /><Snapshot name="Deep"><Bus name="Effects" decibels="-6.0206" lowPass="100" /></Snapshot>
        </Mixer>
        """;

    [Fact]
    public void A_sound_is_heard_as_loud_as_its_group_its_call_and_the_options_say()
    {
        AudioMixer.Default = AudioMixer.Read("Main", Mixer);
        Group("tone", Tone("tone", 10)).volume = 0.5f;
        SoundGroups.Play("tone", 0.5f);
        Assert.Equal(0.125, Loudness(Hear(0.2).Left), 3);

        AudioMixer.Default.Set("Effectvol", -6.0206f);
        Step();
        Assert.Equal(0.0625, Loudness(Hear(0.2).Left), 3);
        AudioMixer.Default.Set("Effectvol", -80);
        Step();
        Assert.Equal(0, Loudness(Hear(0.2).Left), 6);
        Assert.Throws<ArgumentException>(() => AudioMixer.Default.Get("Efectvol"));
    }

    [Fact]
    public void A_sample_that_is_no_number_is_over_in_a_moment()
    {
        Group("tone", Tone("tone", 10));
        SoundGroups.Play("tone");
        Hear(0.1);
        SoundOutput.Sounds[0].left = float.NaN;
        Assert.Equal(0, Peak(Hear(0.02).Left));
        SoundOutput.Sounds[0].left = 1;
        Assert.Equal(0.5, Loudness(Hear(0.2).Left), 2);
    }

    [Fact]
    public void A_snapshot_changes_the_mix_over_its_time()
    {
        AudioMixer.Default = AudioMixer.Read("Main", Mixer);
        Group("low", Tone("low", 60, 50));
        Group("high", Tone("high", 60, 4000));
        SoundGroups.Play("low");
        AudioMixer.Default.FindSnapshot("Deep")!.TransitionTo(1);
        Step(5, 0.1);
        var halfway = Loudness(Hear(0.2).Left);
        Step(6, 0.1);
        // Half of the transition is over, so the volume is between those of the snapshots "Normal" and "Deep".
        Assert.InRange(halfway, 0.33, 0.37);
        Assert.InRange(Loudness(Hear(0.2).Left), 0.2, 0.25);

        SoundGroups.Stop("low");
        SoundGroups.Play("high");
        Hear(0.1);
        Assert.InRange(Loudness(Hear(0.2).Left), 0, 0.01);
        AudioMixer.Default.FindSnapshot("Normal")!.TransitionTo(0);
        Step();
        Assert.InRange(Loudness(Hear(0.2).Left), 0.49, 0.51);
        Assert.Null(AudioMixer.Default.FindSnapshot("Absent"));
    }

    [Fact]
    public void The_listener_hears_where_a_sound_is()
    {
        var ear = new SceneObject("Ear").AddComponent<AudioListener>();
        var bird = new SceneObject("Bird").Transform;
        Group("bird", Tone("bird", 60));
        SoundGroups.PlayAt(bird, "bird");

        bird.Position = new(10, 0, 0);
        var (left, right) = Listen();
        Assert.True(right > left * 2, $"{left} {right}");
        ear.Transform.LocalEuler = new(0, 180, 0);
        Assert.True(Listen() is var turned && turned.Left > turned.Right * 2);
        bird.Position = new(30, 0, 0);
        Assert.True(Listen().Left < turned.Left / 2);
        bird.Position = new(41, 0, 0);
        Assert.Equal((0, 0), Listen());
        bird.Position = new(0, 0, 2);
        Assert.Equal(Listen().Left, Listen().Right, 3);

        (double Left, double Right) Listen()
        {
            Step();
            var heard = Hear(0.1);
            return (Math.Round(Loudness(heard.Left), 4), Math.Round(Loudness(heard.Right), 4));
        }
    }

    [Fact]
    public void Nothing_clicks_and_a_crowd_is_not_cut()
    {
        Group("tone", Tone("tone", 10)).mostAtOnce = 30;
        var sound = SoundGroups.Play("tone")!;
        var whole = Jump(Hear(0.1).Left);
        sound.Stop();
        Assert.InRange(Jump(Hear(0.1).Left), 0, whole * 1.05);
        Step();
        Assert.Empty(SoundOutput.Sounds);

        for (var i = 0; i < 12; i++)
            SoundGroups.Play("tone");
        var crowd = Hear(0.2).Left[1000..];
        Assert.Equal(0.9, Peak(crowd), 2);
        // If the volume were limited by clipping, there would be larger jumps between samples.
        Assert.InRange(Jump(crowd), 0, whole * 1.9);

        foreach (var s in SoundOutput.Sounds)
            s.Stop();
        Hear(0.6);
        SoundGroups.Play("tone");
        Assert.Equal(0.5, Peak(Hear(0.1).Left), 2);
    }

    [Fact]
    public void A_higher_pitch_is_shorter_and_a_delay_is_kept()
    {
        Group("tone", Tone("tone", 0.4));
        SoundGroups.Play("tone", pitch: 2, delay: 0.1f);
        var heard = Hear(0.5).Left;
        var first = Array.FindIndex(heard, s => s != 0) / (double)Rate;
        var last = Array.FindLastIndex(heard, s => s != 0) / (double)Rate;
        // `pitch: 2` plays everything at double speed, so the delay of 0.1 s is halved too.
        Assert.Equal(0.05, first, 2);
        Assert.Equal(0.2, last - first, 2);
    }

    [Fact]
    public void Damaged_and_empty_sounds_end_at_once_and_leave_the_others_alone()
    {
        foreach (var clip in (SoundClip[])[new("empty", Wave(0, _ => 0)), new("damaged", "OggS and no more"u8.ToArray())])
        {
            Group(clip.Name, clip);
            _ = clip.Samples;
            Assert.True(SoundGroups.Play(clip.Name)!.IsPlaying);
        }
        Group("tone", Tone("tone", 10));
        SoundGroups.Play("tone");
        Assert.Equal(0.5, Peak(Hear(0.1).Left), 2);
        Step();
        Assert.Equal("tone", Assert.Single(SoundOutput.Sounds).Clip.Name);
        Assert.Equal(2, Errors.Count(e => e.Contains("can't be heard")));
    }

    [Fact]
    public void Loudspeakers_get_what_is_mixed()
    {
        var file = Path.GetTempFileName();
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, file);
        Group("tone", Tone("tone", 30));
        SoundGroups.Play("tone", 0.8f);
        using (SoundOutput.Open("disk"))
            Patience.Until(() => new FileInfo(file).Length > Rate);
        var heard = MemoryMarshal.Cast<byte, float>(File.ReadAllBytes(file)).ToArray();
        File.Delete(file);
        Assert.InRange(Peak(heard), 0.39, 0.41);
    }

    [Fact]
    public void In_a_crowd_far_sounds_give_way_to_near_ones_and_music_always_begins()
    {
        Group("step", Tone("step", 5)).mostAtOnce = 100;
        Group("music", Tone("music", 5)).loop = true;
        var crowd = Enumerable.Range(0, 60)
            .Select(_ => SoundGroups.PlayAt(new System.Numerics.Vector3(0, 0, 30), "step")).ToList();
        Assert.Null(crowd[^1]);
        Assert.NotNull(SoundGroups.PlayAt(new System.Numerics.Vector3(0, 0, 2), "step"));
        Assert.False(crowd[0]!.IsPlaying);
        Assert.NotNull(SoundGroups.Play("music", volume: 0));
    }
}
