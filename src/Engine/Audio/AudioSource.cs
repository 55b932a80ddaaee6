namespace Larkfield.Engine;

/// <summary>A sound of one object, heard when the object is shown.</summary>
public sealed class AudioSource : Component
{
    public SoundClip? clip;
    public bool playWhenShown = true, loop;

    /// <summary>Heard from where the object is.</summary>
    public bool inWorld;

    /// <summary>Seconds in which it dies away when it is stopped, or when its object goes.</summary>
    public float fade;

    /// <summary>Of the mixer.</summary>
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
                bus = bus, volume = ownVolume, place = Transform, isInWorld = inWorld
            });
    }

    public void Stop()
    {
        playing?.Stop(fade);
        playing = null;
    }
}

/// <summary>Music, one piece after the other. It steps back while a looping group of its bus is heard: a place's own
/// music goes first.</summary>
public sealed class Playlist : Component
{
    public List<SoundClip> clips = [];
    public string bus = "Music";
    public float volume = 1;

    /// <summary>Seconds of silence between two pieces, and for stepping back and coming again.</summary>
    public float pause = 4, fade = 2;
    public bool shuffle;

    PlayingSound? playing;
    int next;
    double silentUntil;
    float presence = 1;

    /// <summary>None while it steps back.</summary>
    public SoundClip? Current => playing is { IsPlaying: true, IsPaused: false } ? playing.Clip : null;

    protected override void OnDisabled()
    {
        playing?.Stop(fade);
        playing = null;
    }

    protected override void OnUpdate()
    {
        var yields = SoundOutput.HasLoopingGroup(bus);
        presence = Math.Clamp(presence + (yields ? -1 : 1) * Clock.RealDelta / Math.Max(fade, 0.01f), 0, 1);
        if (playing is { IsPlaying: true })
        {
            playing.volume = volume * presence;
            playing.IsPaused = presence == 0;
            return;
        }
        if (playing != null)
            silentUntil = Clock.RealTime + pause;
        playing = null;
        if (!yields && clips.Count > 0 && Clock.RealTime >= silentUntil)
            playing = SoundOutput.Add(new(Next(), false, 0) { bus = bus, volume = volume * presence });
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
