namespace Larkfield;

/// <summary>Counts down to the next mission reset of the displayed category, and then loads the new missions.</summary>
public class ResetTimer : Component
{
    public TimerController? timer;
    public CategoryGridController? missions;

    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is not { } mapper)
            return;
        mapper.onDataChanged += Begin;
        Begin();
    }

    protected override void OnDisabled()
    {
        if (GetComponent<DataMapper>() is { } mapper)
            mapper.onDataChanged -= Begin;
    }

    void Begin()
    {
        if (!timer.Alive() || this.Bound<rk.UserAchievement>() is not { RESET_AT: > 0 } record)
            return;
        var seconds = TimerUtil.getLeftToResetTime(record.RESET_AT).TotalSeconds;
        timer.ClearOnTimeEnd(all: true);
        timer.AddOnTimerEnd(() =>
        {
            if (missions.Alive())
                missions.initList();
        }, isInstant: true);
        if (seconds > 0)
            timer.startTimer(seconds);
    }
}
