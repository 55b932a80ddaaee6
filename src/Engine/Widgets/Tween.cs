namespace Larkfield.Engine;

/// <summary>Animates one property of its object between two values. Plays while it is enabled, and disables itself at
/// the end. In a layout, `enabled="false"` prevents it from playing immediately.</summary>
public abstract class Tween : Component
{
    public enum Style { Once, Loop, PingPong }

    public float duration = 1, delay;
    public Style style;
    public Easing easing = Easing.EaseInOut;

    /// <summary>A custom curve to use in place of `easing`: pairs of time and value, both from 0 to 1 ("0 0  0.6 1.1  1
    /// 1").</summary>
    public float[]? curve;
    public bool ignoreTimeScale = true;

    /// <summary>Raised at the end. A handler may change the tween and play it again.</summary>
    public EventList onFinished = new();

    float progress, waited;
    bool isReverse;

    /// <summary>The tween whose `onFinished` event is being raised.</summary>
    public static Tween? Current { get; private set; }

    /// <summary>The elapsed fraction of the duration, from 0 to 1, before easing is applied.</summary>
    public float Progress => progress;

    public void PlayForward() => Play(true);

    /// <summary>Plays backwards from the current position.</summary>
    public void PlayReverse() => Play(false);

    public void Play(bool forward)
    {
        isReverse = !forward;
        Enabled = true;
        if (duration <= 0)
            Sample();
    }

    /// <summary>Resets the property to its first value. The tween can then be played forward.</summary>
    public void ResetToBeginning()
    {
        (progress, waited, isReverse) = (0, 0, false);
        Sample();
    }

    public void Stop() => Enabled = false;

    void Sample()
    {
        var at = Math.Clamp(progress, 0, 1);
        Apply(curve is { Length: > 1 } ? Easings.Follow(curve, at) : easing.Ease(at));
    }

    /// <summary>Sets the animated property to a value between the two end values. `share` is 0 for the first one and 1
    /// for the second.</summary>
    private protected abstract void Apply(float share);

    /// <summary>Applies the tween's current value, so that the first frame already shows it.</summary>
    protected override void OnEnabled()
    {
        waited = 0;
        Sample();
    }

    protected override void OnUpdate()
    {
        var delta = Math.Min(ignoreTimeScale ? Clock.RealDelta : Clock.GameDelta, Clock.LongestTweenStep);
        if (waited < delay && (waited += delta) < delay)
            return;
        progress += (isReverse ? -1 : 1) * (duration > 0 ? delta / duration : 1);
        var isOver = isReverse ? progress <= 0 : progress >= 1;
        if (isOver && style != Style.Once)
            TurnRound();
        Sample();
        if (isOver && style == Style.Once)
            Finish();
    }

    void TurnRound()
    {
        if (style == Style.Loop)
            progress -= MathF.Floor(progress);
        else
            (progress, isReverse) = (Math.Clamp(progress, 0, 1), !isReverse);
    }

    void Finish()
    {
        progress = Math.Clamp(progress, 0, 1);
        Enabled = false;
        var before = Current;
        Current = this;
        onFinished.Run();
        Current = before;
    }
}
