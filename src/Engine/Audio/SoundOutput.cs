using System.Numerics;

namespace Larkfield.Engine;

/// <summary>All sounds that play, mixed for the loudspeakers. Without loudspeakers they pass all the same, in the
/// frames' own time.</summary>
public static class SoundOutput
{
    // More than these nobody tells apart.
    const int MostSounds = 48;

    // A crowd is turned down so that its loudest sample is this, within a moment, and slowly up again.
    const float Loudest = 0.9f;
    const int Moment = 64, Recovery = SoundDevice.Rate / 2;

    static readonly List<PlayingSound> sounds = [];

    // The same for the thread that mixes, with gaps. A sound never moves to another slot, so none is mixed twice;
    // a reusable one keeps its slot when it is over.
    static volatile PlayingSound?[] heard = [];
    static readonly Stack<PlayingSound> spare = [];
    static bool isOpen;

    // Known to the thread that mixes only.
    static float turnedDown = 1;

    static SoundOutput() => Frame.Every(FramePhase.Layout, Step);

    /// <summary>Lets the game be heard until the device is disposed.</summary>
    public static SoundDevice Open(string? driver = null)
    {
        Listen();
        return new(Mix, driver);
    }

    /// <summary>Whoever mixes moves the sounds on.</summary>
    internal static void Listen() => isOpen = true;

    internal static List<PlayingSound> Sounds => sounds;

    /// <summary>None when there are too many that are louder. What loops is asked for only once, so it is always taken.</summary>
    internal static PlayingSound? Add(PlayingSound sound)
    {
        Place(sound);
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

    /// <summary>For a sound that nobody will hold: a crowd's footsteps must not allocate.</summary>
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
        sound.place = null;
        sound.group = null;
        spare.Push(sound);
    }

    // In a crowd the softest gives way: far steps must not keep the player's own blow from being heard.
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

    // Each frame: how each sound is to be heard from where the listener is now.
    static void Step()
    {
        AudioMixer.Default.OrNull()?.Step(Clock.RealDelta);
        if (sounds.Count == 0)
            return;
        foreach (var sound in sounds)
        {
            Place(sound);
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

    static void Place(PlayingSound sound)
    {
        var (volume, damping) = AudioMixer.Default.OrNull()?.Effect(sound.bus) ?? (1, 1);
        volume *= sound.volume * (sound.group.OrNull()?.volume ?? 1);
        sound.damping = damping;
        if (!sound.isInWorld)
        {
            sound.left = sound.right = volume;
            return;
        }
        if (sound.place.Alive())
            sound.position = sound.place.Position;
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

    /// <summary>Fills what is heard next. On the device's own thread.</summary>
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
        if (need == 1 && turnedDown == 1)
            return;
        var frames = samples.Length / 2;
        var (from, to) = (turnedDown, Math.Min(need, turnedDown + (float)frames / Recovery));
        for (var i = 0; i < samples.Length; i++)
        {
            var gain = to < from ? from + (to - from) * Math.Min(1, i / 2f / Moment) : from + (to - from) * (i / 2) / frames;
            samples[i] = Math.Clamp(samples[i] * gain, -1, 1);
        }
        turnedDown = to;
    }

    internal static void Reset()
    {
        sounds.Clear();
        spare.Clear();
        heard = [];
        isOpen = false;
    }
}

/// <summary>The ear of the player. The one that was enabled last hears; without any, sounds in the world are heard as
/// if one stood at its origin.</summary>
public sealed class AudioListener : Component
{
    static readonly List<AudioListener> all = [];

    public static AudioListener? Current => all.Count > 0 ? all[^1] : null;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>How loud a sound is at the left and the right ear. Full up to `near`; beyond, the farther the softer,
    /// up to nothing at `far`.</summary>
    internal static (float Left, float Right) Hear(Vector3 source, float near, float far)
    {
        var way = Current is { } ear
            ? Vector3.Transform(source - ear.Transform.Position, Quaternion.Inverse(ear.Transform.Rotation)) : source;
        var distance = way.Length();
        if (distance >= far)
            return default;
        var loudness = distance <= near ? 1 : near / distance * (far - distance) / (far - near);
        // What is close is heard with both.
        var side = distance < 0.01f ? 0 : way.X / distance * Math.Min(1, distance / Math.Max(near, 0.01f));
        return (loudness * MathF.Sqrt(1 - side * 0.85f), loudness * MathF.Sqrt(1 + side * 0.85f));
    }

    internal static void Reset() => all.Clear();
}
