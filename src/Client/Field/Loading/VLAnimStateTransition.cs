namespace Larkfield;

/// <summary>Attached to the locomotion state of an animation controller. Tells the unit when the state is entered or
/// left.</summary>
public sealed class VLAnimStateTransition : AnimationMark
{
    AnimEvent? animEvent;

    public override void OnEnter(Animator animator) => Report(animator, true);
    public override void OnLeave(Animator animator) => Report(animator, false);

    // Tells the unit that its animator has entered or left the locomotion state.
    void Report(Animator animator, bool entered)
    {
        if (animEvent.Alive())
            animEvent.onLocomition?.Invoke(entered);
        else
            animEvent = animator.Object.GetOrAddComponent<AnimEvent>();
    }
}
