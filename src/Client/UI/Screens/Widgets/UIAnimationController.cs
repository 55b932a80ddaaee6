namespace Larkfield;

/// <summary>Plays all tweens of its object together.</summary>
public class UIAnimationController : Component
{
    public bool isPlayOnEnable, isReverseOnDisable, isReset;
    public Tween? tweener;

    protected override void OnEnabled()
    {
        if (isPlayOnEnable)
            UITweenerON();
    }

    protected override void OnDisabled()
    {
        if (isReverseOnDisable)
            UITweenerON_Reverse();
        if (isReset)
            UITweenerON_ResetPositionOnly();
    }

    void ForEach(Action<Tween> action) => Object.GetComponents<Tween>().ForEach(action);

    /// <summary>Plays all tweens on this object from the beginning.</summary>
    public void UITweenerON() => ForEach(tween =>
    {
        tween.Enabled = true;
        tween.ResetToBeginning();
        tween.PlayForward();
    });

    /// <summary>Plays all tweens backwards from their present values.</summary>
    public void UITweenerON_Reverse() => ForEach(tween => tween.PlayReverse());

    /// <summary>Plays all tweens forward from their current values.</summary>
    public void UITweenerON_Foward() => ForEach(tween => tween.PlayForward());

    public void UITweenerON_ResetPositionOnly()
    {
        if (GetComponent<TweenPosition>() is { } position)
            Transform.LocalPosition = position.from;
    }

    public void UITweenerOff() => ForEach(tween =>
    {
        if (GetComponent<Sprite>() is { } sprite)
            sprite.alpha = 1;
        tween.Enabled = false;
    });
}

/// <summary>Destroys its object `DelayTime` seconds after its first frame.</summary>
public class VLDelayDestory : Component
{
    public float DelayTime = 1;

    protected override void OnStarted() => BeginTime();

    internal void BeginTime()
    {
        CancelCalls();
        CallLater(nameof(destory), DelayTime);
    }

    public void destory() => Object.Destroy();
}
