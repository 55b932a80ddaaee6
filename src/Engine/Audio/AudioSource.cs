namespace Larkfield.Engine;

/// <summary>Plays a sound of its object, by default when the object is shown.</summary>
public sealed class AudioSource : Component
{
    public SoundClip? clip;
    public bool playWhenShown = true, loop;

    /// <summary>Whether it is heard from the object's position. Otherwise it is equally loud everywhere.</summary>
    public bool inWorld;

    /// <summary>Seconds to fade out when it is stopped or its object is hidden.</summary>
    public float fade;

    /// <summary>The bus of the mixer that it goes through.</summary>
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

/// <summary>Plays music, one piece after the other. It fades out while a looping `SoundGroup` plays on the same bus,
/// such as a place's own music.</summary>
public sealed class Playlist : Component
{
    public List<SoundClip> clips = [];
    public string bus = "Music";
    public float volume = 1;

    /// <summary>Seconds of silence between two pieces, and seconds to fade out and in for a looping group.</summary>
    public float pause = 4, fade = 2;
    public bool shuffle;

    PlayingSound? playing;
    int next;
    double silentUntil;
    float fadeFactor = 1;

    /// <summary>The piece that is heard; null between two pieces, and while a looping group has silenced it.</summary>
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
