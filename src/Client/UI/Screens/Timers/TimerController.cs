using System.Collections;

namespace Larkfield;

/// <summary>Shows a countdown or elapsed time in a label and a slider. It runs in real time, independent of the game
/// speed. Layouts can attach events to certain seconds and to the end.</summary>
public class TimerController : Component
{
    public enum Direction { FromZero, ToZero }
    public enum EventType { SAME, LESS }

    [LayoutData]
    public class TimeEvent
    {
        public int Second;

        /// <summary>SAME raises the event when the timer shows `Second`. LESS raises it in every second in which the
        /// timer shows `Second` or less.</summary>
        public EventType Type;
        public EventList Event = new();
    }

    public ProgressBar? slider;
    public Label? label;
    public string labelFormatDays = "{0}일 {1:D2}:{2:D2}:{3:D2}", labelFormatHours = "{0:D2}:{1:D2}:{2:D2}",
        labelFormatMinutes = "{0}:{1:D2}", labelFormatSec = "0:{0:D2}";

    /// <summary>How long the timer runs, in seconds.</summary>
    public float duration = 1;

    /// <summary>The text shown instead of the time during the last second.</summary>
    public string lastMessage = "";
    public Direction direc;
    public bool startOnEnable;
    public EventList OnTimerEnd = new();
    public List<TimeEvent> OnTimeEvent = [];

    /// <summary>An object that is activated when the timer starts. With `Target_Off_OnTimerEnd`, it is deactivated
    /// again at the end.</summary>
    public SceneObject? Target;
    public bool Target_Off_OnTimerEnd;

    /// <summary>Whether the timer ends when its object is hidden.</summary>
    public bool InitOnDisable = true;

    /// <summary>The last second for which the timer has raised its time events.</summary>
    [State] public int lastEventSec;

    List<Action> onTimerEndInstant = [];
    Routine? co;
    bool wasStarted;
    int shownSecond = -1;
    float init;
    double d;

    public void startTimer() => Start(duration, 0);
    public void startTimer(float d) => Start(d, 0);
    public void startTimer(double d) => Start((float)d, 0);
    public void startTimer(DateTime _begin, DateTime _fin) => Start((float)(_fin - _begin).TotalSeconds, 0);

    /// <summary>Starts the timer with `_addTime` seconds already elapsed.</summary>
    public void startTimer(double _d, double _addTime) => Start((float)_d, (float)_addTime);

    void Start(float seconds, float elapsed)
    {
        duration = seconds;
        init = elapsed;
        _startTimer();
    }

    /// <summary>Starts the timer. If it is already running, it continues with the new duration.</summary>
    internal void _startTimer()
    {
        d = init;
        if (co is { IsRunning: true } || !Object.ActiveInHierarchy)
            return;
        wasStarted = true;
        var run = StartRoutine(Run());
        // A very short timer ends before `StartRoutine` returns. `co` may then already contain the next one, which it
        // must keep.
        if (run.IsRunning)
            co = run;
    }

    IEnumerator Run()
    {
        if (Target.Alive())
            Target.SetActive(true);
        d = init;
        var slept = TimerUtil.SecondsSlept;
        while (d < duration)
        {
            var remaining = TimeSpan.FromMilliseconds(Math.Round((duration - d) * 1000));
            ShowBar(remaining);
            var isShown = label.Alive() && label.Object.ActiveInHierarchy;
            var told = isShown && direc == Direction.FromZero ? TimeSpan.FromMilliseconds(Math.Round(d * 1000)) : remaining;
            if (isShown)
                ShowText(told);
            checkOnTimeEvent(told);
            yield return null;
            d += Clock.RealDelta + TimerUtil.SecondsSlept - slept;
            slept = TimerUtil.SecondsSlept;
        }
        co = null;
        _afterCorountine();
    }

    void ShowBar(TimeSpan remaining)
    {
        if (!slider.Alive() || !slider.Object.ActiveInHierarchy)
            return;
        var share = (float)(remaining.TotalSeconds / duration);
        slider.value = direc == Direction.ToZero ? share : 1 - share;
    }

    // Updates the label only when the second changes, to avoid creating a text each frame.
    void ShowText(TimeSpan time)
    {
        var second = (int)time.TotalSeconds;
        if (second == shownSecond)
            return;
        shownSecond = second;
        if (Format(time) is { } text)
            label!.text = text;
    }

    string? Format(TimeSpan time)
    {
        if (time.TotalHours > 24 && labelFormatDays != "")
            return rk.Texts.Fill(labelFormatDays, time.Days, time.Hours, time.Minutes, time.Seconds);
        if (time.TotalMinutes >= 60 && labelFormatHours != "")
            return rk.Texts.Fill(labelFormatHours, time.Hours, time.Minutes, time.Seconds);
        if (time.TotalSeconds >= 60 && labelFormatMinutes != "")
            return rk.Texts.Fill(labelFormatMinutes, time.Minutes, time.Seconds);
        if (labelFormatSec == "")
            return null;
        return time.Seconds > 0 || lastMessage == "" ? rk.Texts.Fill(labelFormatSec, time.Seconds)
            : rk.Texts.Fill(labelFormatSec, lastMessage);
    }

    void checkOnTimeEvent(TimeSpan diff)
    {
        var sec = (int)diff.TotalSeconds;
        if (sec == lastEventSec)
            return;
        lastEventSec = sec;
        foreach (var e in OnTimeEvent)
            if (e.Type == EventType.LESS ? e.Second >= sec : e.Second == sec)
                e.Event.Run();
    }

    void _afterCorountine()
    {
        ClearText();
        lastEventSec = 0;
        TellEnd();
        if (Target.Alive() && Target_Off_OnTimerEnd)
            Target.SetActive(false);
    }

    void ClearText()
    {
        shownSecond = -1;
        if (label.Alive())
            label.text = "";
    }

    void TellEnd()
    {
        OnTimerEnd.Run();
        var once = onTimerEndInstant;
        onTimerEndInstant = [];
        foreach (var action in once)
            Guard.Run(action);
    }

    protected override void OnEnabled()
    {
        if (startOnEnable)
            init = 0;
        if (startOnEnable || wasStarted)
            _startTimer();
    }

    protected override void OnDisabled()
    {
        if (InitOnDisable)
            InitTimer();
        else if (!Object.ActiveInHierarchy)
            Stop();   // hiding the object has ended the timer's routine, so forget it
    }

    bool Stop()
    {
        var wasRunning = co is { IsRunning: true };
        co?.Stop();
        co = null;
        return wasRunning;
    }

    public void InitTimer()
    {
        Stop();
        wasStarted = false;
        ClearText();
        if (slider.Alive())
            slider.value = direc == Direction.ToZero ? 1 : 0;
        TellEnd();
    }

    /// <summary>Ends the timer early and raises its end events.</summary>
    public void stopTimer()
    {
        if (Stop())
            _afterCorountine();
    }

    /// <summary>Adds an action for the end of the timer. With `isInstant`, it is removed after it has run
    /// once.</summary>
    public void AddOnTimerEnd(Action todo, bool isInstant)
    {
        if (isInstant)
            onTimerEndInstant.Add(todo);
        else
            OnTimerEnd.Add(todo);
    }

    public void ClearOnTimeEnd(bool all)
    {
        onTimerEndInstant.Clear();
        if (all)
            OnTimerEnd.Clear();
    }

    // Layouts choose one of these methods to show a countdown.

    public void ShowRemainTimeToast()
        => PopupManager.ToastAlert(rk.Texts.Fill("{0}초", lastEventSec), "PVPCountPopup", 2, false, false);

    public void ShowLastCountDown(CountdownEffController? ctrl)
    {
        if (ctrl.Alive())
            ctrl.SetCount(lastEventSec);
    }

    public void ShowWaveReady(CountdownEffController? ctrl)
    {
        if (ctrl.Alive())
            ctrl.SetWave();
    }
}
