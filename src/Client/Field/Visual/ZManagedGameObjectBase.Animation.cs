namespace Larkfield;

// The animation of the model. State and parameters are stored here, so that they can be restored after hiding or
// replacing the model.
public abstract partial class ZManagedGameObjectBase
{
    public enum IdleAnimState { SITTING, WAKING_UP, OTHERS, SAME }

    // A float parameter of the animator that is changing towards `target`.
    record struct AFX(int id, float start, float target, double startTime, float duration);

    // An animator that was disabled for `delta` seconds, and catches up on this time after the frame `frame`.
    readonly record struct AnimatorReanbler(int frame, Animator animator, float delta);

    const float DefaultTransition = 0.07f;

    public Animator? animator;
    public int lastAnimState;
    public double lastAnimStateAt;

    /// <summary>Whether changes of the animation state are ignored, for example while the unit rides.</summary>
    protected bool blockStateChange;
    protected bool disableAnimation;
    protected readonly Dictionary<int, bool> allBools = [];

    readonly Dictionary<int, float> xxAnimFloats = [];
    readonly List<AFX> xxAnimFloatUpdates = [];
    HashSet<int>? setTriggers, resetTriggers;
    AnimatorReanbler? reenabler;

    Animator? RunningAnimator => animator.Alive() && animator.IsActiveAndEnabled ? animator : null;

    static float TransitionOf(int state)
        => MainDataProvider.instance.OrNull()?.battleProv?.GetAnimStateTransition(state) ?? DefaultTransition;

    /// <summary>Continues the stored animation in an animator that is new or visible again, as if it had never
    /// stopped.</summary>
    public void RevertAnimState()
    {
        if (disableAnimation || !animator.Alive())
            return;
        if (lastAnimState != 0)
        {
            animator.Play(lastAnimState, TransitionOf(lastAnimState));
            reenabler = new(Clock.Frame + 1, animator, (float)(Clock.GameTime - lastAnimStateAt));
        }
        foreach (var (key, value) in xxAnimFloats)
            animator.SetFloat(key, value);
        foreach (var (key, value) in allBools)
            animator.SetBool(key, value);
        RequestUpdates();
    }

    bool StepCatchUp()
    {
        if (reenabler is not { } pending)
            return false;
        if (pending.frame >= Clock.Frame)
            return true;
        reenabler = null;
        if (!pending.animator.Alive())
            return false;
        pending.animator.Step(pending.delta);
        if (pending.animator.GetComponent<LODGroup>() is { } levels && !KeepsFinestLevel)
            levels.Enabled = true;
        return false;
    }

    /// <summary>Whether a screen has deliberately disabled the model's levels of detail, so that it always uses the
    /// finest one.</summary>
    public bool KeepsFinestLevel { get; set; }

    public virtual void SetAnimLocomotionInstant()
    {
        if (blockStateChange || disableAnimation)
            return;
        RememberState(MotiveConst.ANIM_STATE_LOCOMOTION);
        RunningAnimator.OrNull()?.Play(MotiveConst.ANIM_STATE_LOCOMOTION);
    }

    /// <summary>Sets the animation state; 0 means "Locomotion". Setting the same state again restarts it, except for
    /// "Locomotion".</summary>
    public virtual void SetAnimState(int state)
    {
        if (blockStateChange || disableAnimation)
            return;
        if (state == 0)
            state = MotiveConst.ANIM_STATE_LOCOMOTION;
        if (state == lastAnimState && state == MotiveConst.ANIM_STATE_LOCOMOTION)
            return;
        RememberState(state);
        RunningAnimator.OrNull()?.Play(state, TransitionOf(state), from: 0);
    }

    void RememberState(int state)
    {
        (lastAnimState, lastAnimStateAt) = (state, Clock.GameTime);
        // The new animation must start at its beginning, so cancel a planned skip to a later point.
        reenabler = null;
    }

    public IdleAnimState GetIdleAnimState(int hash)
    {
        var state = animator.Alive() ? animator.CurrentState() : MotiveConst.ANIM_STATE_LOCOMOTION;
        if (state == MotiveConst.ANIM_STATE_LOCOMOTION)
            return IdleAnimState.OTHERS;
        if (state == MotiveConst.ANIM_STATE_SIT_LOOP || state == MotiveConst.ANIM_STATE_SIT_START)
            return IdleAnimState.SITTING;
        if (state == MotiveConst.ANIM_STATE_SIT_END)
            return IdleAnimState.WAKING_UP;
        return state == hash ? IdleAnimState.SAME : IdleAnimState.OTHERS;
    }

    public virtual void SetAnimFloat(int key, float value, float damp) => SetAnimFloat(key, value, damp, 0);
    public virtual void SetAnimFloatDelay(int key, float value, float delay) => SetAnimFloat(key, value, 0, delay);

    /// <summary>Changes a float parameter of the animator, starting after `delay` seconds and taking `damp`
    /// seconds.</summary>
    public virtual void SetAnimFloat(int key, float value, float damp, float delay)
    {
        if (disableAnimation)
            return;
        RequestUpdates();
        for (var i = xxAnimFloatUpdates.Count - 1; i >= 0; i--)
            if (xxAnimFloatUpdates[i].id == key)
                xxAnimFloatUpdates.RemoveAt(i);
        if (damp > 0 || delay > 0)
            xxAnimFloatUpdates.Add(new(key, GetAnimFloatXX(key), value, Clock.GameTime + delay - Clock.GameDelta, damp));
        else
            RunningAnimator.OrNull()?.SetFloat(key, value);
        xxAnimFloats[key] = value;
    }

    /// <summary>Returns the value to which the parameter was last set, even if the animator is still moving towards it.
    /// If it was never set, returns the animator's current value.</summary>
    public float GetAnimFloatXX(int id)
        => xxAnimFloats.TryGetValue(id, out var target) ? target : RunningAnimator.OrNull()?.GetFloat(id) ?? 0;

    public void UpdateFloats()
    {
        if (RunningAnimator is { } running)
            StepFloats(running);
    }

    bool StepFloats(Animator running)
    {
        for (var i = xxAnimFloatUpdates.Count - 1; i >= 0; i--)
        {
            var change = xxAnimFloatUpdates[i];
            var elapsed = (float)(Clock.GameTime - change.startTime);
            if (elapsed < 0)
                continue;
            var isOver = elapsed >= change.duration;
            running.SetFloat(change.id,
                isOver ? change.target : float.Lerp(change.start, change.target, elapsed / change.duration));
            if (isOver)
                xxAnimFloatUpdates.RemoveAt(i);
        }
        return xxAnimFloatUpdates.Count > 0;
    }

    /// <summary>Fires a trigger of the animator. It is set in the next update and reset in the one after
    /// that.</summary>
    public void SetAnimTrigger(int key)
    {
        RequestUpdates();
        (setTriggers ??= OPool.s_hashInt.Get()).Add(key);
        if (resetTriggers != null && resetTriggers.Remove(key) && resetTriggers.Count == 0)
            FreeResetTriggers(resetTriggers);
    }

    bool StepTriggers(Animator running)
    {
        var busy = resetTriggers != null || setTriggers != null;
        if (resetTriggers != null)
        {
            foreach (var key in resetTriggers)
                running.ResetTrigger(key);
            FreeResetTriggers(resetTriggers);
        }
        if (setTriggers != null)
        {
            foreach (var key in setTriggers)
                running.SetTrigger(key);
            (resetTriggers, setTriggers) = (setTriggers, null);
        }
        return busy;
    }

    void FreeResetTriggers(HashSet<int> triggers)
    {
        triggers.Clear();
        OPool.s_hashInt.Free(triggers);
        resetTriggers = null;
    }

    /// <summary>Sets a bool parameter of the animator. Unlike a float, the value is lost if there is no model
    /// yet.</summary>
    public void SetAnimBool(int key, bool value)
    {
        if (!animator.Alive())
            return;
        allBools[key] = value;
        RunningAnimator.OrNull()?.SetBool(key, value);
    }

    public void StopAnimation() => SetAnimSpeed(0);
    public void PlayAnimation() => SetAnimSpeed(1);

    void SetAnimSpeed(float speed)
    {
        if (animator.Alive())
            animator.Speed = speed;
    }
}
