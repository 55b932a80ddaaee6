using System.Globalization;

namespace Larkfield;

/// <summary>Methods with which screens click an object from code or show a fraction as a percentage.</summary>
public static partial class SoftStringIntern
{
    /// <summary>Shows the value of a progress bar as a percentage in the label on `go`. Call it from an event of the
    /// bar, because it uses `ProgressBar.Current`.</summary>
    public static void SetCurrentPercentDigit(SceneObject go)
    {
        if (ProgressBar.Current is { } bar && go.GetComponent<Label>() is { } label) label.text = PercentText(bar.value);
    }

    /// <summary>Formats a fraction as a percentage with two decimals, rounded down: a bar that isn't full never shows
    /// 100 %. Uses `decimal`, because 0.01 as a float is slightly too small.</summary>
    internal static string PercentText(float value)
    {
        var part = (decimal)value;
        if (part != 1) part = Math.Clamp(part - 0.00005m, 0, 0.99994m);
        return string.Create(CultureInfo.InvariantCulture, $"{Math.Round(part * 100, 2):F2}%");
    }

    /// <summary>Clicks the slot of the grid that shows the record `o`.</summary>
    public static void FocusOnObject(GridMapper go, object o)
    {
        var type = o.GetType();
        var key = type.GetField(go.property_name) is { } field
            ? field.GetValue(o) : type.GetProperty(go.property_name2)?.GetValue(o);
        var slot = go.name_exp.Replace("{}", Convert.ToString(key, CultureInfo.InvariantCulture));
        if (slot != "") Focus(go.Object.Find(slot).OrNull()?.Transform);
    }

    /// <summary>Activates an object if it is inactive, and clicks it.</summary>
    public static void Focus(Transform? t)
    {
        if (!t.Alive()) return;
        if (!t.Object.ActiveInHierarchy) t.Object.SetActive(true);
        t.Object.Send("OnClick", required: true);
    }

    /// <summary>The index of the n-th occurrence of `value`, counted from 1 and without overlaps; -1 when there are
    /// fewer.</summary>
    public static int NthIndexOf(string target, string value, int n)
    {
        var at = -value.Length;
        for (; n > 0; n--)
        {
            at = target.IndexOf(value, at + value.Length, StringComparison.Ordinal);
            if (at < 0) return -1;
        }
        return at;
    }
}
