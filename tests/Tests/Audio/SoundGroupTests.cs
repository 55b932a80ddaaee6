namespace Larkfield.Tests.Audio;

/// <summary>Tests playing sounds by name from code and layouts, without an audio device.</summary>
public sealed class SoundGroupTests : SoundTest
{
    [Fact]
    public void Sounds_pass_in_time_though_nobody_hears_them()
    {
        Group("bell", Tone("bell", 0.5));
        var sound = SoundGroups.Play("bell")!;
        Step(4, 0.1);
        Assert.True(sound.IsPlaying);
        Step(2, 0.1);
        Assert.False(sound.IsPlaying);
        Assert.Null(SoundGroups.Play("unknown"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_forgotten_sound_is_used_again_and_sounds_the_same_though_it_was_cut_off()
    {
        var group = Group("step", Tone("step", 0.1));
        float[] Play()
        {
            SoundGroups.PlayAndForget(group.Transform, "step");
            var heard = Hear(0.2).Left;
            Step();
            return heard;
        }
        var first = Play();
        Assert.InRange(Peak(first), 0.4, 0.6);

        SoundGroups.PlayAndForget(group.Transform, "step");
        var used = Assert.Single(SoundOutput.Sounds);
        Hear(0.02);
        SoundGroups.Stop("step");
        Hear(0.05);
        Step();

        Assert.Equal(first, Play());
        SoundGroups.PlayAndForget(group.Transform, "step");
        Assert.Same(used, Assert.Single(SoundOutput.Sounds));
    }

    [Fact]
    public void No_variation_comes_twice_in_a_row_and_one_can_be_chosen()
    {
        Group("step", Tone("a", 0.1), Tone("b", 0.1), Tone("c", 0.1));
        var played = Enumerable.Range(0, 60).Select(_ =>
        {
            Step(1, 0.2);
            return SoundGroups.Play("step")!.Clip.Name;
        }).ToList();
        Assert.All(played.Zip(played.Skip(1)), pair => Assert.NotEqual(pair.First, pair.Second));
        Assert.Equal(3, played.Distinct().Count());
        Assert.Equal("b", SoundGroups.Play("step", variation: "b")!.Clip.Name);
    }

    [Fact]
    public void Music_plays_once_pauses_and_goes_on()
    {
        var group = Group("town", Tone("town", 1));
        group.loop = true;
        var music = SoundGroups.Play("town")!;
        Assert.Same(music, SoundGroups.Play("town"));
        Step(30, 0.1);
        Assert.True(music.IsPlaying);

        Hear(0.1);
        SoundGroups.Pause("town");
        Assert.InRange(Loudness(Hear(0.1).Left), 0.3, 0.49);   // It fades out instead of breaking off.
        Hear(0.5);
        Assert.Equal(0, Peak(Hear(0.1).Left));
        SoundGroups.Play("town");
        Step();
        Assert.InRange(Loudness(Hear(0.1).Left), 0.01, 0.2);
        Hear(0.5);
        Assert.InRange(Loudness(Hear(0.1).Left), 0.49, 0.51);

        group.Object.Destroy();
        Hear(0.5);
        Step();
        Assert.False(music.IsPlaying);
        Assert.Null(SoundGroups.Play("town"));
    }

    [Fact]
    public void One_too_many_ends_the_oldest()
    {
        Group("hit", Tone("hit", 1)).mostAtOnce = 2;
        var sounds = Enumerable.Range(0, 3).Select(_ => SoundGroups.Play("hit")!).ToList();
        Assert.Equal([false, true, true], sounds.Select(s => s.IsPlaying));
    }

    [Fact]
    public void Two_of_one_name_stand_in_for_each_other()
    {
        Group("wolf", Tone("first", 0.1));
        var second = Group("wolf", Tone("second", 0.1));
        Assert.Equal("second", SoundGroups.Play("wolf")!.Clip.Name);
        second.Object.Destroy();
        Assert.Equal("first", SoundGroups.Play("wolf")!.Clip.Name);
    }

    [Fact]
    public void A_playlist_steps_back_for_the_music_of_a_place()
    {
        var town = Group("town", Tone("town", 60));
        (town.loop, town.bus) = (true, "Music");
        var playlist = new SceneObject("Playlist").AddComponent<Playlist>();
        playlist.clips = [Tone("evening", 1), Tone("night", 10)];
        playlist.pause = 0.5f;
        Assert.Equal("evening", After(0.1));
        Assert.Equal("", After(1.3));
        Assert.Equal("night", After(0.4));

        SoundGroups.Play("town");
        Assert.Equal("night", After(1));   // the playlist fades out before it pauses
        Assert.Equal("", After(1.2));
        SoundGroups.Pause("town");
        Assert.Equal("", After(0.2));
        SoundGroups.Stop("town");
        Assert.Equal("night", After(0.2));

        string After(double seconds)
        {
            Step((int)(seconds * 10), 0.1);
            return playlist.Current.Alive() ? playlist.Current.Name : "";
        }
    }

    [Fact]
    public void Loaded_sounds_wait_for_their_turn_to_be_warmed_up()
    {
        var clip = Tone("late", 0.1);
        var group = new SceneObject("later", active: false).AddComponent<SoundGroup>();
        group.clips = [clip];
        group.Object.SetActive(true);
        Assert.False(clip.IsReady);
        Assert.True(SoundGroups.WarmUpNext());
        Assert.True(clip.IsReady);
        Assert.False(SoundGroups.WarmUpNext());
    }
}
