namespace Larkfield;

/// <summary>Marks the locomotion state of a controller: tells the unit when that state is entered and left.</summary>
public sealed class VLAnimStateTransition : AnimationMark
{
    AnimEvent? animEvent;

    public override void OnEnter(Animator animator) => Report(animator, true);
    public override void OnLeave(Animator animator) => Report(animator, false);

    // Tells the unit that the state was entered or left. The first call only finds the listener: a unit starts out in
    // locomotion and need not be told.
    void Report(Animator animator, bool entered)
    {
        if (animEvent.Alive())
            animEvent.onLocomition?.Invoke(entered);
        else
            animEvent = animator.Object.GetOrAddComponent<AnimEvent>();
    }
}
