namespace Larkfield;

// The animator's state and parameters are cached here, so that they survive hiding and a new model.
public abstract partial class ZManagedGameObjectBase
{
    public enum IdleAnimState { SITTING, WAKING_UP, OTHERS, SAME }

    // A float parameter on its way to `target`.
    record struct AFX(int id, float start, float target, double startTime, float duration);

    // Seconds by which a restored state is advanced once `frame` is over.
    readonly record struct AnimatorReanbler(int frame, Animator animator, float delta);

    const float DefaultTransition = 0.07f;

    public Animator? animator;
    public int lastAnimState;
    public double lastAnimStateAt;

    /// <summary>Whether changes of state are kept from the animator, as while the unit rides.</summary>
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

    /// <summary>Puts a new or re-shown animator into the cached state, and into the phase that it would have reached by
    /// now.</summary>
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

    /// <summary>Whether a screen has switched the model's levels of detail off on purpose.</summary>
    public bool KeepsFinestLevel { get; set; }

    public virtual void SetAnimLocomotionInstant()
    {
        if (blockStateChange || disableAnimation)
            return;
        RememberState(MotiveConst.ANIM_STATE_LOCOMOTION);
        RunningAnimator.OrNull()?.Play(MotiveConst.ANIM_STATE_LOCOMOTION);
    }

    /// <summary>Sets the animation state; 0 means "Locomotion". Every other state restarts when it is set
    /// again.</summary>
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
        reenabler = null;   // it was meant for the old state and would skip the start of this one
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

    /// <summary>Changes a number of the animator. After `delay` seconds it goes from its previous target to `value`
    /// within `damp` seconds.</summary>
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

    /// <summary>The value that the parameter was last set to, even if it is still on the way there; the animator's own
    /// if it was never set.</summary>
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

    /// <summary>Fires a trigger of the animator: it is set at the next update and reset at the one after it.</summary>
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

    /// <summary>Sets a bool of the animator. Unlike a float, one that is set before there is a model is lost.</summary>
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
