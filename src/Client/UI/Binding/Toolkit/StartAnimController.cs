using System.Collections;

namespace Larkfield;

/// <summary>Plays the animation on its object once and then destroys the object.</summary>
public class StartAnimController : Component
{
    /// <summary>The number of objects whose animation this component is playing now. The battle HUD hides the health
    /// bars until all have ended.</summary>
    public static int count { get; private set; }

    public Action? onAnimDone;
    ClipPlayer? anim;
    bool isCounted;

    protected override void OnEnabled()
    {
        Log.Info("StartAnimController " + Name);
        anim = Object.GetComponent<ClipPlayer>();
        if (!anim.Alive())
        {
            Object.Destroy();
            return;
        }
        if (!anim.playsWhenShown)
            anim.Play();
        isCounted = true;
        count++;
        StartRoutine(check());
    }

    IEnumerator check()
    {
        yield return null;
        while (anim.Alive() && anim.IsPlaying)
            yield return new WaitSeconds(1);
        onAnimDone?.Invoke();
        Object.Destroy();
    }

    protected override void OnDisabled()
    {
        if (isCounted)
            count--;
        isCounted = false;
    }
}
