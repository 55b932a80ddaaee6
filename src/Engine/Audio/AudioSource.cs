namespace Larkfield.Engine;

/// <summary>Plays a sound, by default each time its object is enabled.</summary>
public sealed class AudioSource : Component
{
    public SoundClip? clip;
    public bool playWhenShown = true, loop;

    /// <summary>Whether the sound comes from the object's position. Otherwise it is equally loud everywhere.</summary>
    public bool inWorld;

    /// <summary>The fade-out in seconds when the sound is stopped or its object is disabled.</summary>
    public float fade;

    /// <summary>The name of the mixer bus for this sound.</summary>
    public string bus = "Effects";

    [Kept] float ownVolume = 1;
    PlayingSound? playing;

    public float volume
    {
        get => ownVolume;
        set
        {
            ownVolume = value;
            if (playing != null)
                playing.volume = value;
        }
    }

    public bool IsPlaying => playing is { IsPlaying: true };

    protected override void OnEnabled()
    {
        if (playWhenShown)
            Play();
    }

    protected override void OnDisabled() => Stop();

    public void Play()
    {
        Stop();
        if (clip.Alive())
            playing = SoundOutput.Add(new(clip, loop, 0)
            {
                bus = bus, volume = ownVolume, emitter = Transform, isInWorld = inWorld
            });
    }

    public void Stop()
    {
        playing?.Stop(fade);
        playing = null;
    }
}

/// <summary>Plays music clips one after the other. Fades out while a looping `SoundGroup` plays on the same bus, such
/// as the music of a particular place, and stays silent while that is paused, for example by a movie.</summary>
public sealed class Playlist : Component
{
    public List<SoundClip> clips = [];
    public string bus = "Music";
    public float volume = 1;

    /// <summary>`pause`: seconds of silence between two clips. `fade`: seconds to fade out and in when a looping group
    /// plays.</summary>
    public float pause = 4, fade = 2;
    public bool shuffle;

    PlayingSound? playing;
    int next;
    double silentUntil;
    float fadeFactor = 1;

    /// <summary>The clip that is playing now. Null during pauses.</summary>
    public SoundClip? Current => playing is { IsPlaying: true, IsPaused: false } ? playing.Clip : null;

    protected override void OnDisabled()
    {
        playing?.Stop(fade);
        playing = null;
    }

    protected override void OnUpdate()
    {
        var yields = SoundOutput.HasLoopingGroup(bus);
        fadeFactor = Math.Clamp(fadeFactor + (yields ? -1 : 1) * Clock.RealDelta / Math.Max(fade, 0.01f), 0, 1);
        if (playing is { IsPlaying: true })
        {
            playing.volume = volume * fadeFactor;
            playing.IsPaused = fadeFactor == 0;
            return;
        }
        if (playing != null)
            silentUntil = Clock.RealTime + pause;
        playing = null;
        if (!yields && clips.Count > 0 && Clock.RealTime >= silentUntil)
            playing = SoundOutput.Add(new(Next(), false, 0) { bus = bus, volume = volume * fadeFactor });
    }

    SoundClip Next()
    {
        if (shuffle && clips.Count > 1)
            next = (next + Random.Shared.Next(clips.Count - 1)) % clips.Count;
        var clip = clips[next % clips.Count];
        next = (next + 1) % clips.Count;
        return clip;
    }
}
