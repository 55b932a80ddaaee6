using System.Diagnostics.CodeAnalysis;

namespace Larkfield.Engine;

/// <summary>A sound that has been started. The main thread sets its volume and speed, and the sound thread plays
/// it.</summary>
public sealed class PlayingSound
{
    // Seconds. A shorter fade would be audible as a click.
    const float ShortFade = 0.015f;

    // The fade in seconds when a sound is paused or goes on.
    const float PauseFade = 0.4f;

    SoundClip clip;
    bool loop;

    /// <summary>Whether this object can be reused for another sound after it has ended. Only possible if no caller has
    /// a reference to it.</summary>
    internal bool isReusable;

    // The settings of the sound, which the main thread writes.
    internal float volume = 1;
    internal Transform? emitter;
    internal bool isInWorld;
    internal System.Numerics.Vector3 position;
    internal SoundGroup? group;
    internal string bus = "";
    internal volatile float left, right, speed = 1, damping = 1;
    volatile float fade;
    volatile bool stopping, paused, ended;

    // The state of the playback. Once the sound has begun, only the sound thread may use these fields. `at` is the
    // position in the clip, in samples.
    double at;
    float nowLeft, nowRight, dampedLeft, dampedRight, level = 1;
    float presence;   // 0 while paused, otherwise 1, or between them during the fade
    bool began;

    internal PlayingSound(SoundClip clip, bool loop, float delay) => Rewind(clip, loop, delay);

    /// <summary>Prepares this object to play a clip from the start. Only call it on a new or ended sound, because the
    /// sound thread uses all others.</summary>
    [MemberNotNull(nameof(clip))]
    internal void Rewind(SoundClip clip, bool loop, float delay)
    {
        (this.clip, this.loop) = (clip, loop);
        at = -delay * clip.Rate;
        dampedLeft = dampedRight = 0;
        level = 1;
        stopping = paused = began = false;
        clip.Prepare();
    }

    internal void Begin() => ended = false;

    public SoundClip Clip => clip;
    public bool IsPlaying => !ended && !stopping;
    internal bool Loops => loop;
    internal bool IsOver => ended;
    internal bool IsPaused { get => paused; set => paused = value; }

    /// <summary>Stops the sound with a fade-out of `seconds`. There is always a very short fade to prevent a
    /// click.</summary>
    public void Stop(float seconds = 0)
    {
        fade = Math.Max(seconds, ShortFade);
        stopping = true;
    }

    /// <summary>Advances the position without producing samples. Used if there is no sound device.</summary>
    internal void Skip(double seconds)
    {
        if (stopping)
            ended = true;
        if (paused || ended || !clip.IsReady)
            return;
        at += seconds * clip.Rate * speed;
        if (at >= clip.Frames)
            Wrap();
    }

    // Handles the end of the clip: restarts a looping sound and ends any other. Returns false if the sound has ended.
    bool Wrap()
    {
        var goesOn = loop && clip.Frames > 0;
        if (goesOn)
            at %= clip.Frames;
        else
            ended = true;
        return goesOn;
    }

    /// <summary>Adds the sound to a block of stereo samples. After setting `ended`, it must not access any field,
    /// because the main thread may reuse the object.</summary>
    internal void AddTo(Span<float> samples)
    {
        if (ended || !clip.IsReady)
            return;
        if (clip.Frames == 0)
        {
            Log.Error($"The sound {clip.Name} can't be heard: {clip.Fault ?? "it is empty"}");
            ended = true;
            return;
        }
        var step = samples.Length / 2 / (PauseFade * SoundDevice.Rate);
        presence = !began ? paused ? 0 : 1 : Math.Clamp(presence + (paused ? -step : step), 0, 1);
        var (toLeft, toRight) = (left * presence, right * presence);
        if (!began)
            (nowLeft, nowRight, began) = (toLeft, toRight, true);
        var isSilent = paused && nowLeft == 0 && nowRight == 0;
        if (stopping && (at < 0 || isSilent))
            ended = true;   // The sound can't be heard at the moment, so it can end without a fade.
        else if (!isSilent)
            Mix(samples, toLeft, toRight);
    }

    // Adds the clip's samples. Changes the volume gradually to `toLeft` and `toRight`, because a jump would be audible.
    void Mix(Span<float> samples, float toLeft, float toRight)
    {
        var count = samples.Length / 2;
        var (stepLeft, stepRight) = ((toLeft - nowLeft) / count, (toRight - nowRight) / count);
        var fading = stopping ? 1 / (fade * SoundDevice.Rate) : 0;
        var step = speed * clip.Rate / (double)SoundDevice.Rate;
        var source = clip.Samples;
        var (stereo, frames, factor) = (clip.Channels > 1, clip.Frames, damping);
        for (var i = 0; i < samples.Length; i += 2)
        {
            nowLeft += stepLeft;
            nowRight += stepRight;
            if (at >= 0)
            {
                level -= fading;
                if (level <= 0)
                {
                    ended = true;
                    return;
                }
                var index = (int)at;
                var fraction = (float)(at - index);
                var next = index + 1 < frames ? index + 1 : loop ? 0 : index;
                float l, r;
                if (stereo)
                {
                    l = source[index * 2] + (source[next * 2] - source[index * 2]) * fraction;
                    r = source[index * 2 + 1] + (source[next * 2 + 1] - source[index * 2 + 1]) * fraction;
                }
                else
                {
                    l = r = source[index] + (source[next] - source[index]) * fraction;
                }
                dampedLeft += (l - dampedLeft) * factor;
                dampedRight += (r - dampedRight) * factor;
                samples[i] += dampedLeft * nowLeft * level;
                samples[i + 1] += dampedRight * nowRight * level;
            }
            at += step;
            if (at >= frames && !Wrap())
                return;
        }
        (nowLeft, nowRight) = (toLeft, toRight);
        if (!float.IsFinite(dampedLeft + dampedRight))
            dampedLeft = dampedRight = 0;   // Reset the filter, because it would keep a NaN value forever.
    }
}
