using System.Globalization;

namespace Larkfield;

/// <summary>Animates a label by counting from one number to another.</summary>
public class LabelAnimation : Component
{
    public string format = "";
    public float duration = 1;
    [State] public long oldValue, changeValue;
    public Label? label;
    double endTime;
    bool started;

    /// <summary>Starts to count from the number `ov` to the number `cv`. Both are texts with whole numbers, such as
    /// "1,200".</summary>
    public void Set(string ov, string cv)
    {
        var isRead = Parse(ov, out var from);
        if (isRead)
            oldValue = from;
        if (!isRead || !Parse(cv, out var to))
        {
            Log.Error($"System.Convert Exception [oldValue : {ov}, changeValue : {cv}] {Name}");
            to = oldValue;
        }
        changeValue = to;
        started = true;
        endTime = Clock.GameTime + duration;
        Enabled = true;
        OnUpdate();   // The label must not show its old text until the next frame.
    }

    static bool Parse(string text, out long value)
        => long.TryParse(text.Replace(",", ""), NumberStyles.Integer, CultureInfo.InvariantCulture, out value);

    protected override void OnUpdate()
    {
        if (!started)
            return;
        if (!label.Alive() && !(label = Object.GetComponent<Label>()).Alive())
        {
            Enabled = false;
            return;
        }
        var isOver = oldValue == changeValue || Clock.GameTime > endTime;
        if (isOver)
            oldValue = changeValue;
        var share = isOver ? 1 : Math.Clamp((float)(1 - (endTime - Clock.GameTime) / duration), 0, 1);
        var shown = isOver ? changeValue : (long)MathF.Round(oldValue + (changeValue - oldValue) * share);
        label.text = shown.ToString(format, CultureInfo.InvariantCulture);
        Enabled = !isOver;
    }
}
