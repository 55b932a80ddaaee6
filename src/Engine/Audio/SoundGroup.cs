using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Several clips for the same sound. Code plays it by the name of this object, each time with another
/// clip.</summary>
public sealed class SoundGroup : Component
{
    internal const float Near = 4, Far = 40;

    static readonly Dictionary<string, List<SoundGroup>> groups = new(StringComparer.Ordinal);

    public List<SoundClip> clips = [];
    public float volume = 1;

    /// <summary>The playback speed, and the maximum random deviation from it. A deviation of 0.05 makes footsteps vary
    /// slightly.</summary>
    public float pitch = 1, pitchSpread;

    /// <summary>The name of the mixer bus for these sounds.</summary>
    public string bus = "Effects";

    /// <summary>Whether the sound repeats until it is stopped. If so, playing it again doesn't start a second
    /// one.</summary>
    public bool loop;

    /// <summary>The maximum number of simultaneous sounds. Starting another one stops the oldest.</summary>
    public int mostAtOnce = 6;

    /// <summary>Distances in metres: up to `near` the sound has full volume, from `far` on it is silent.</summary>
    public float near = Near, far = Far;

    int last = -1;

    internal static SoundGroup? Find(string name) => groups.TryGetValue(name, out var same) ? same[^1] : null;

    protected override void OnCreated()
    {
        if (!groups.TryGetValue(Object.Name, out var same))
            groups[Object.Name] = same = [];
        same.Add(this);
        SoundGroups.WarmUpLater(clips);
    }

    protected override void OnDestroyed()
    {
        foreach (var (name, same) in groups)
            if (same.Remove(this))
            {
                if (same.Count == 0)
                    groups.Remove(name);
                break;
            }
        foreach (var sound in SoundOutput.Sounds)
            if (ReferenceEquals(sound.group, this) && loop)
                sound.Stop(0.2f);   // Only loops need to be stopped. Other sounds play to their end.
    }

    internal PlayingSound? Play(Transform? emitter, Vector3? point, float loudness, float? pitch, float delay, string? variation,
        bool isHeld = true)
    {
        if (loop && FindPlaying() is { } going)
        {
            going.IsPaused = false;
            going.volume = loudness;
            return going;
        }
        if (Choose(variation) is not { } clip)
            return null;
        EndOldest();
        var sound = isHeld || loop ? new(clip, loop, delay) : SoundOutput.TakeReusable(clip, loop, delay);
        (sound.group, sound.bus, sound.volume) = (this, bus, loudness);
        (sound.emitter, sound.position, sound.isInWorld) = (emitter, point ?? default, emitter.Alive() || point != null);
        sound.speed = Math.Clamp((pitch ?? this.pitch) * (1 + pitchSpread * (Random.Shared.NextSingle() * 2 - 1)), 0.05f, 8);
        return SoundOutput.Add(sound);
    }

    PlayingSound? FindPlaying()
    {
        foreach (var sound in SoundOutput.Sounds)
            if (ReferenceEquals(sound.group, this) && sound.IsPlaying)
                return sound;
        return null;
    }

    // Returns the clip named `variation`, or a random one that differs from the last. Null if there is none.
    SoundClip? Choose(string? variation)
    {
        if (clips.Count == 0)
            return null;
        if (!string.IsNullOrEmpty(variation))
            return FindClip(variation);
        var skipsLast = last >= 0 && clips.Count > 1;
        var next = Random.Shared.Next(skipsLast ? clips.Count - 1 : clips.Count);
        last = skipsLast && next >= last ? next + 1 : next;
        return clips[last];
    }

    SoundClip? FindClip(string name) => clips.Find(c => c.Name == name);

    void EndOldest()
    {
        var playing = 0;
        PlayingSound? oldest = null;
        foreach (var sound in SoundOutput.Sounds)
            if (ReferenceEquals(sound.group, this) && sound.IsPlaying)
            {
                oldest ??= sound;
                playing++;
            }
        if (playing >= mostAtOnce)
            oldest?.Stop();
    }

    internal static void Reset() => groups.Clear();
}

/// <summary>Plays sounds by the names of their groups. An unknown name is ignored, because its group may not be loaded
/// yet.</summary>
public static class SoundGroups
{
    static readonly Queue<SoundClip> toWarmUp = [];

    /// <summary>For tests: called with the name of each sound group that the game asks to play.</summary>
    internal static Action<string>? Asked;

    /// <summary>Plays a sound without a position, equally loud on both sides. `pitch` overrides the group's value.
    /// `variation` selects a clip by name.</summary>
    public static PlayingSound? Play(string group, float volume = 1, float? pitch = null, float delay = 0,
        string? variation = null)
        => Start(null, null, group, volume, pitch, delay, variation);

    /// <summary>Plays a sound that comes from an object and follows its movement.</summary>
    public static PlayingSound? PlayAt(Transform emitter, string group, float volume = 1, float? pitch = null,
        float delay = 0, string? variation = null)
        => Start(emitter, null, group, volume, pitch, delay, variation);

    /// <summary>Plays a sound that comes from a fixed point in the world.</summary>
    public static PlayingSound? PlayAt(Vector3 point, string group, float volume = 1, float? pitch = null, float delay = 0,
        string? variation = null)
        => Start(null, point, group, volume, pitch, delay, variation);

    /// <summary>Works like `PlayAt`, but returns no reference to the sound and allocates nothing. For frequent sounds
    /// such as footsteps.</summary>
    public static void PlayAndForget(Transform emitter, string group)
    {
        MainThread.Check();
        Asked?.Invoke(group);
        SoundGroup.Find(group).OrNull()?.Play(emitter, null, 1, null, 0, null, isHeld: false);
    }

    static PlayingSound? Start(Transform? emitter, Vector3? point, string group, float volume, float? pitch, float delay,
        string? variation)
    {
        MainThread.Check();
        Asked?.Invoke(group);
        return SoundGroup.Find(group) is { } found ? found.Play(emitter, point, volume, pitch, delay, variation) : null;
    }

    public static bool Exists(string group) => SoundGroup.Find(group).Alive();

    public static void Stop(string group, float fadeSeconds = 0)
    {
        foreach (var sound in Of(group))
            sound.Stop(fadeSeconds);
    }

    /// <summary>Pauses all sounds of a group. Playing a looping group again resumes it.</summary>
    public static void Pause(string group)
    {
        foreach (var sound in Of(group))
            sound.IsPaused = true;
    }

    public static float GetVolume(string group) => SoundGroup.Find(group) is { } found ? found.volume : 0;

    public static void SetVolume(string group, float volume)
    {
        if (SoundGroup.Find(group) is { } found)
            found.volume = Math.Clamp(volume, 0, 1);
    }

    static IEnumerable<PlayingSound> Of(string group)
        => SoundGroup.Find(group) is { } found ? SoundOutput.Sounds.Where(s => ReferenceEquals(s.group, found)) : [];

    internal static void WarmUpLater(List<SoundClip> clips)
    {
        foreach (var clip in clips)
            if (clip.Alive() && !clip.IsReady)
                toWarmUp.Enqueue(clip);
    }

    /// <summary>Decodes the next clip of the loaded groups in advance, so that it can start without delay. Returns
    /// false if none is left.</summary>
    public static bool WarmUpNext()
    {
        if (!toWarmUp.TryDequeue(out var clip))
            return false;
        if (clip.Alive())
            clip.Prepare();
        return true;
    }

    internal static void Reset()
    {
        toWarmUp.Clear();
        SoundGroup.Reset();
    }
}
