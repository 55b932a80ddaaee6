using System.Globalization;

namespace Larkfield;

/// <summary>Starts a countdown to the next time at which a condition becomes true.</summary>
public class TimeConditionTimerSetter : Component
{
    public string timeKey = "";
    [State] public TimerController? tc;

    protected override void OnEnabled()
    {
        tc = GetComponent<TimerController>();
        if (!tc.Alive() || timeKey == "")
            return;
        TimerUtil.GetPeriodByKey(timeKey, out var start, out _);
        tc.startTimer((start - TimerUtil.getServerDateTime()).TotalSeconds);
    }
}

/// <summary>Shows the beginning and end of the period `timeKey` from the table TIME_CONDITION, such as the opening
/// hours of an event.</summary>
public class TimeConditionDisplayer : Component
{
    public string timeKey = "";

    /// <summary>The text to show. {0} stands for the start of the period and {1} for its end.</summary>
    public string format = "";
    public Label? label;

    protected override void OnEnabled()
    {
        if (!label.Alive())
            label = GetComponent<Label>();
        if (!label.Alive())
            return;
        TimerUtil.GetPeriodByKey(timeKey, out var start, out var end);
        label.text = string.Format(CultureInfo.InvariantCulture, format == "" ? "{0} ~ {1}" : format, start, end);
    }
}
