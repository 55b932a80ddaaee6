using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Manages all playing sounds and mixes them for the speakers. Without a sound device, the sounds advance with
/// each frame.</summary>
public static class SoundOutput
{
    // The maximum number of simultaneous sounds.
    const int MostSounds = 48;

    // Limits the total volume, so that no sample exceeds `Loudest` when many sounds play at once. Turning down takes
    // `AttackSamples`, or less if a sample before would be too loud. Going from silence back to full volume takes
    // `ReleaseSamples`.
    const float Loudest = 0.9f;
    const int AttackSamples = 64, ReleaseSamples = SoundDevice.Rate / 2;

    static readonly List<PlayingSound> sounds = [];

    // The playing sounds, as the sound thread sees them. Null is a free slot.
    static volatile PlayingSound?[] heard = [];
    static readonly Stack<PlayingSound> spare = [];
    static bool isOpen;

    // The limiter's current volume factor. Only used by the sound thread.
    static float limit = 1;

    static SoundOutput() => Frame.Every(FramePhase.Layout, Step);

    /// <summary>Opens the sound device and plays the game's sounds on it until it is disposed.</summary>
    public static SoundDevice Open(string? driver = null)
    {
        Listen();
        return new(Mix, driver);
    }

    /// <summary>Called when a sound device is opened. The device then advances the sounds by calling `Mix`.</summary>
    internal static void Listen() => isOpen = true;

    internal static List<PlayingSound> Sounds => sounds;

    /// <summary>Starts a sound. Returns null if too many louder sounds are playing. A looping sound always starts,
    /// because it is only requested once.</summary>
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

    /// <summary>Returns a reusable sound from the pool, or a new one. For callers that keep no reference, so that
    /// frequent sounds don't allocate.</summary>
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

    // Stops the quietest sound if too many are playing, so that distant footsteps don't displace the player's own
    // attack. Returns false if the new sound is the quietest.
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

    // Updates all sounds in each frame, because the listener and the objects may have moved.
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

    // Computes a sound's volume for the left and the right channel.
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
            if (sound.IsPlaying && sound.bus == bus && sound.group.OrNull() is { loop: true })
                return true;
        return false;
    }

    /// <summary>Mixes all sounds into the next block of samples. Runs on the sound thread.</summary>
    internal static void Mix(Span<float> samples)
    {
        foreach (var sound in heard)
            sound?.AddTo(samples);
        var peak = Loudest;
        foreach (var sample in samples)
            peak = Math.Max(peak, MathF.Abs(sample));
        if (!float.IsFinite(peak))
        {
            // Drop the block: a single NaN would set the limiter to NaN and silence everything after it.
            samples.Clear();
            return;
        }
        var need = Loudest / peak;
        if (need == 1 && limit == 1)
            return;
        var frames = samples.Length / 2;
        var (from, to) = (limit, Math.Min(need, limit + (float)frames / ReleaseSamples));
        var change = to < from ? Math.Min(AttackSamples, FramesWithin(samples, Loudest / from) + 1) : frames;
        for (var i = 0; i < samples.Length; i++)
            samples[i] *= from + (to - from) * Math.Min(1, (i / 2 + 1f) / change);
        limit = to;
    }

    // Returns how many frames come before the first one that is louder than `most`.
    static int FramesWithin(Span<float> samples, float most)
    {
        var i = 0;
        while (i < samples.Length && MathF.Abs(samples[i]) <= most)
            i++;
        return i / 2;
    }

    internal static void Reset()
    {
        sounds.Clear();
        spare.Clear();
        heard = [];
        isOpen = false;
    }
}

/// <summary>The position from which the player hears sounds in the world. If there are several, the one enabled last
/// counts. If there is none, it is the world's origin.</summary>
public sealed class AudioListener : Component
{
    static readonly List<AudioListener> all = [];

    public static AudioListener? Current => all.Count > 0 ? all[^1] : null;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>Returns the volume of a sound in the left and right channel, from 0 to 1. It is full up to the distance
    /// `near` and 0 from `far` on.</summary>
    internal static (float Left, float Right) Hear(Vector3 source, float near, float far)
    {
        var offset = Current is { } ear
            ? Vector3.Transform(source - ear.Transform.Position, Quaternion.Inverse(ear.Transform.Rotation)) : source;
        var distance = offset.Length();
        if (distance >= far)
            return default;
        var loudness = distance <= near ? 1 : near / distance * (far - distance) / (far - near);
        // Reduce the stereo effect for close sounds, which are heard on both sides.
        var side = distance < 0.01f ? 0 : offset.X / distance * Math.Min(1, distance / Math.Max(near, 0.01f));
        return (loudness * MathF.Sqrt(1 - side * 0.85f), loudness * MathF.Sqrt(1 + side * 0.85f));
    }

    internal static void Reset() => all.Clear();
}
