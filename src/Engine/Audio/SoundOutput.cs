using System.Numerics;

namespace Larkfield.Engine;

/// <summary>All playing sounds, mixed for the speakers. Without a sound device they advance with the frames.</summary>
public static class SoundOutput
{
    // How many sounds can play at once.
    const int MostSounds = 48;

    // When many sounds add up, all are turned down so that no sample exceeds `Loudest`. That takes
    // `AttackSamples`; going back from silence to full volume would take `ReleaseSamples`.
    const float Loudest = 0.9f;
    const int AttackSamples = 64, ReleaseSamples = SoundDevice.Rate / 2;

    static readonly List<PlayingSound> sounds = [];

    // The playing sounds for the sound thread; null is a free slot. A sound never changes its slot, so none is mixed
    // twice. A reusable one keeps its slot when it is over.
    static volatile PlayingSound?[] heard = [];
    static readonly Stack<PlayingSound> spare = [];
    static bool isOpen;

    // The factor by which all sounds are turned down now. Used by the sound thread only.
    static float limit = 1;

    static SoundOutput() => Frame.Every(FramePhase.Layout, Step);

    /// <summary>Plays the game's sounds on the speakers until the device is disposed.</summary>
    public static SoundDevice Open(string? driver = null)
    {
        Listen();
        return new(Mix, driver);
    }

    /// <summary>Leaves it to the callers of `Mix` to advance the sounds. Otherwise each frame does.</summary>
    internal static void Listen() => isOpen = true;

    internal static List<PlayingSound> Sounds => sounds;

    /// <summary>Starts a sound. Null when too many louder ones play; a looping one is always started, because it is
    /// only asked for once.</summary>
    internal static PlayingSound? Add(PlayingSound sound)
    {
        Update(sound);
        if (!MakeRoomFor(sound) && !sound.Loops)
        {
            if (sound.isReusable)
                Release(sound);
            return null;
        }
        sounds.Add(sound);
        sound.Begin();
        if (Array.IndexOf(heard, sound) >= 0)
            return sound;
        if (Array.IndexOf(heard, null) is >= 0 and var free)
            Volatile.Write(ref heard[free], sound);
        else
            heard = [.. heard, sound];
        return sound;
    }

    /// <summary>Takes a used sound from the pool, or a new one, for callers that keep no reference: frequent sounds
    /// must not allocate.</summary>
    internal static PlayingSound TakeReusable(SoundClip clip, bool loop, float delay)
    {
        if (!spare.TryPop(out var sound))
            return new(clip, loop, delay) { isReusable = true };
        sound.Rewind(clip, loop, delay);
        return sound;
    }

    static void Release(PlayingSound sound)
    {
        if (!sound.isReusable)
        {
            heard[Array.IndexOf(heard, sound)] = null;
            return;
        }
        sound.emitter = null;
        sound.group = null;
        spare.Push(sound);
    }

    // Ends the softest sound when too many play, for distant steps must not drown the player's own blow. False when the
    // new sound is the softest.
    static bool MakeRoomFor(PlayingSound sound)
    {
        var (playing, softest) = (0, sound);
        foreach (var other in sounds)
        {
            if (!other.IsPlaying)
                continue;
            playing++;
            if (!other.Loops && other.group.Alive() && other.left + other.right < softest.left + softest.right)
                softest = other;
        }
        if (playing < MostSounds)
            return true;
        if (softest != sound)
            softest.Stop();
        return softest != sound;
    }

    // Updates all sounds in each frame, for the listener and their objects may have moved.
    static void Step()
    {
        AudioMixer.Default.OrNull()?.Step(Clock.RealDelta);
        if (sounds.Count == 0)
            return;
        foreach (var sound in sounds)
        {
            Update(sound);
            if (!isOpen)
                sound.Skip(Clock.RealDelta);
        }
        for (var i = sounds.Count - 1; i >= 0; i--)
            if (sounds[i].IsOver)
            {
                Release(sounds[i]);
                sounds.RemoveAt(i);
            }
    }

    // Sets how loud a sound is on the left and on the right.
    static void Update(PlayingSound sound)
    {
        var (volume, damping) = AudioMixer.Default.OrNull()?.Effect(sound.bus) ?? (1, 1);
        volume *= sound.volume * (sound.group.OrNull()?.volume ?? 1);
        sound.damping = damping;
        if (!sound.isInWorld)
        {
            sound.left = sound.right = volume;
            return;
        }
        if (sound.emitter.Alive())
            sound.position = sound.emitter.Position;
        var (near, far) = sound.group.Alive() ? (sound.group.near, sound.group.far) : (SoundGroup.Near, SoundGroup.Far);
        var (left, right) = AudioListener.Hear(sound.position, near, far);
        sound.left = volume * left;
        sound.right = volume * right;
    }

    internal static bool HasLoopingGroup(string bus)
    {
        foreach (var sound in sounds)
            if (sound is { IsPlaying: true, IsPaused: false } && sound.bus == bus && sound.group.OrNull() is { loop: true })
                return true;
        return false;
    }

    /// <summary>Mixes all sounds into the next samples. Runs on the sound thread.</summary>
    internal static void Mix(Span<float> samples)
    {
        foreach (var sound in heard)
            sound?.AddTo(samples);
        var peak = Loudest;
        foreach (var sample in samples)
            peak = Math.Max(peak, MathF.Abs(sample));
        if (!float.IsFinite(peak))
        {
            samples.Clear();   // one sample that isn't a number would silence all that follow
            return;
        }
        var need = Loudest / peak;
        if (need == 1 && limit == 1)
            return;
        var frames = samples.Length / 2;
        var (from, to) = (limit, Math.Min(need, limit + (float)frames / ReleaseSamples));
        for (var i = 0; i < samples.Length; i++)
        {
            var gain = to < from ? from + (to - from) * Math.Min(1, i / 2f / AttackSamples) : from + (to - from) * (i / 2) / frames;
            samples[i] = Math.Clamp(samples[i] * gain, -1, 1);
        }
        limit = to;
    }

    internal static void Reset()
    {
        sounds.Clear();
        spare.Clear();
        heard = [];
        isOpen = false;
    }
}

/// <summary>Where sounds in the world are heard from. Only the one that was enabled last counts; without any, it is the
/// world's origin.</summary>
public sealed class AudioListener : Component
{
    static readonly List<AudioListener> all = [];

    public static AudioListener? Current => all.Count > 0 ? all[^1] : null;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>How loud a sound is on the left and on the right, from 0 to 1 each: full up to `near`, silent from
    /// `far` on.</summary>
    internal static (float Left, float Right) Hear(Vector3 source, float near, float far)
    {
        var offset = Current is { } ear
            ? Vector3.Transform(source - ear.Transform.Position, Quaternion.Inverse(ear.Transform.Rotation)) : source;
        var distance = offset.Length();
        if (distance >= far)
            return default;
        var loudness = distance <= near ? 1 : near / distance * (far - distance) / (far - near);
        // Close sounds are heard on both sides.
        var side = distance < 0.01f ? 0 : offset.X / distance * Math.Min(1, distance / Math.Max(near, 0.01f));
        return (loudness * MathF.Sqrt(1 - side * 0.85f), loudness * MathF.Sqrt(1 + side * 0.85f));
    }

    internal static void Reset() => all.Clear();
}
