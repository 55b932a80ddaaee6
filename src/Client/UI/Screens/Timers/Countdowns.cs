/*
 * Drives the display and sounds of a countdown. `TimerController` passes its current second to
 * `SetCount`, which writes the digits, has the sound controller play the sound for that number and
 * restarts the tweens; `SetWave` only restarts the tweens. Separately, the sound controller
 * registers with the timer above it and plays up to two sounds in a row when that timer ends.
 */
using System.Collections;
using System.Globalization;

namespace Larkfield;

/// <summary>Shows the large digits of a countdown.</summary>
public class CountdownEffController : Component
{
    [State] public List<Label> labels = [];
    [State] public List<Tween> tweeners = [];
    [State] public CountdownSoundController? soundCtrl;

    protected override void OnCreated()
    {
        labels = Object.GetComponentsBelow<Label>(includeInactive: true);
        tweeners = Object.GetComponentsBelow<Tween>(includeInactive: true);
        soundCtrl = Object.Parent.OrNull()?.GetComponentBelow<CountdownSoundController>(includeInactive: true);
    }

    public void SetCount(int count)
    {
        Object.SetActive(true);   // activate the object first, because `OnCreated` finds the labels
        // The timer passes seconds rounded down: with 2.4 left, `count` is 2 and the digits show
        // 3. Entries in `OnTimeEventSound` must match this raised number.
        var n = soundCtrl.Alive() ? count + 1 : count;
        foreach (var label in labels)
            label.text = n.ToString(CultureInfo.InvariantCulture);
        if (soundCtrl.Alive())
            soundCtrl.PlayOnTimeEventSound(n);
        Play();
    }

    public void SetWave()
    {
        Object.SetActive(true);
        Play();
    }

    void Play()
    {
        foreach (var tween in tweeners)
        {
            tween.Enabled = true;
            tween.ResetToBeginning();
            tween.PlayForward();
        }
    }

    public void OffObject() => Object.SetActive(false);
}

/// <summary>Plays sounds in the last seconds of a timer and at its end.</summary>
public class CountdownSoundController : Component
{
    [LayoutData]
    public class CountdownSound
    {
        public int second;
        public string soundName = "";
    }

    public List<CountdownSound> OnTimeEventSound = [];

    /// <summary>The sounds played when the timer ends, one after the other.</summary>
    public string OnTimerEndSoundName = "", OnTimerEndNextSoundName = "";

    [State] public TimerController? tc;
    PlayingSound? psr;
    Routine? co;

    protected override void OnCreated() => tc = GetComponentAbove<TimerController>();

    protected override void OnEnabled()
    {
        // The timer drops an instant action after running it, so each enabling registers it again.
        if (tc.Alive())
            tc.AddOnTimerEnd(PlayOnTimerEndSound, isInstant: true);
    }

    public void PlayOnTimeEventSound(int second)
    {
        // Only the first entry for a second counts; if its name is empty, nothing plays.
        if (OnTimeEventSound.Find(s => s.second == second) is { soundName: not "" } sound)
            SoundGroups.Play(sound.soundName);
    }

    public void PlayOnTimerEndSound()
    {
        if (OnTimerEndSoundName == "")
            return;
        psr = SoundGroups.Play(OnTimerEndSoundName);
        // A routine still waiting reads `psr` on each pass, so it waits for the new sound too.
        if (co is not { IsRunning: true } && Object.ActiveInHierarchy)
            co = StartRoutine(PlayNextAfterwards());
    }

    IEnumerator PlayNextAfterwards()
    {
        // Checks once a second, so the next sound may follow after a short gap.
        while (psr is { IsPlaying: true })
            yield return new WaitSeconds(1);
        if (OnTimerEndNextSoundName != "")
            SoundGroups.Play(OnTimerEndNextSoundName);
        psr = null;
    }
}
