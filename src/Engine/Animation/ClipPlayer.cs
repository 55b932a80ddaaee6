namespace Larkfield.Engine;

/// <summary>Plays one clip at a time on its object and its descendants, such as a fade, the camera of a cut scene or a
/// turning mill. Restarts whenever the object is shown.</summary>
public sealed class ClipPlayer : Component
{
    static readonly Players<ClipPlayer> all = new(p => p.Step(Clock.GameDelta));
    static readonly PoseMixer mixer = new();

    /// <summary>The clip that plays when the object is shown, or when `Play` is called without a name.</summary>
    public AnimationClip? clip;
    public AnimationClip?[] clips = [];
    public bool playsWhenShown = true;
    public float speed = 1;

    /// <summary>Raised at the end of a clip that doesn't loop.</summary>
    public EventList onFinished = new();

    AnimationClip? playing;
    (Curve Curve, Action<float> Set)[] tracks = [];
    Transform?[] bones = [];
    BonePose[] rest = [];
    BoneMap? map;
    float time, lastTime;

    public bool IsPlaying => playing.Alive();

    /// <summary>The seconds since the clip began. Setting it jumps to that time.</summary>
    public float Time
    {
        get => time;
        set
        {
            time = lastTime = value;
            Show();
        }
    }

    public void Play() => Play(clip);

    /// <summary>Plays `clip` or one of `clips` by name. Ignores and logs an unknown name.</summary>
    public void Play(string name)
    {
        if (name.Length == 0)
            Play(clip);
        else if (clip.Alive() && clip.Name == name)
            Play(clip);
        else if (Array.Find(clips, c => c.Alive() && c.Name == name) is { } found)
            Play(found);
        else
            Log.Warning($"{Object.Path} has no clip {name}");
    }

    public void Play(AnimationClip? next)
    {
        if (!next.Alive())
            return;
        if (!ReferenceEquals(playing, next))
            Bind(next);
        playing = next;
        time = 0;
        lastTime = -1e-4f;
        Show();
    }

    /// <summary>Stops the clip. Everything that it moved stays where it is.</summary>
    public void Stop() => playing = null;

    void Bind(AnimationClip next)
    {
        var binding = new TrackBinding(Object);
        tracks = [.. next.tracks.Select(t => (t.curve, binding.Find(t)!)).Where(t => t.Item2 != null)];
        if (tracks.Length < next.tracks.Length)
            Log.Warning(
                $"{Object.Path}: the clip {next.Name} moves things that aren't there: {string.Join(", ", next.tracks.Where(t => binding.Find(t) == null).Select(t => $"{t.path} {t.member}"))}");
        var names = new List<string>();
        map = next.MovesBones ? new(next, SlotOf) : null;
        bones = [.. names.Select(n => Object.FindBone(n) is { } bone ? bone.Transform : null)];
        rest = [.. bones.Select(b => b.Alive()
            ? new BonePose { Position = b.LocalPosition, Rotation = b.LocalRotation, Scale = b.LocalScale } : default)];

        int SlotOf(string name)
        {
            if (!names.Contains(name))
                names.Add(name);
            return names.IndexOf(name);
        }
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        playing = null;
        if (playsWhenShown)
            Play();
    }

    protected override void OnDisabled() => all.Remove(this);

    /// <summary>Advances the clip by `seconds`, multiplied by its speed, and raises the events in between.</summary>
    public void Step(float seconds)
    {
        if (playing is not { IsDestroyed: false } now)
            return;
        time += seconds * speed;
        Show();
        var (from, to) = (lastTime, time);
        lastTime = time;
        now.RaiseEvents(Object, from, to);
        if (now.loop || time < now.length || !ReferenceEquals(playing, now))
            return;
        playing = null;
        onFinished.Run();
    }

    void Show()
    {
        if (playing is not { IsDestroyed: false } now)
            return;
        var moment = now.Wrap(time);
        for (var i = 0; i < tracks.Length; i++)
            tracks[i].Set(tracks[i].Curve.Evaluate(moment));
        if (map == null)
            return;
        mixer.Begin(rest);
        mixer.Add(now, map, moment, 1);
        mixer.Flush();
        mixer.Apply(bones);
    }
}
