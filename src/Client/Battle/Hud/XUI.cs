namespace Larkfield;

/// <summary>A widget of the field's HUD. It gets its data once, and then follows the changes through events. It may get
/// the data before `OnCreated` has run, so it looks up its label, bar or sprite only when it needs them.</summary>
public abstract class XUI : ContextBehaviour
{
    /// <summary>Unsubscribes the widget from all events. After subscribing to an event, add the action that
    /// unsubscribes from it with `+=`.</summary>
    protected Action? del;

    /// <summary>Unsubscribes the widget from the data that it shows. Safe to call at any time, and more than
    /// once.</summary>
    public virtual void Clear()
    {
        var unsubscribe = del;
        del = null;
        unsubscribe?.Invoke();
    }

    /// <summary>Also ends the bindings of the elements below this one, because the engine doesn't call `OnDestroyed`
    /// for those that were never active.</summary>
    protected override void OnDestroyed()
    {
        Clear();
        foreach (var widget in Object.GetComponentsBelow<XUI>(includeInactive: true))
            if (widget.del != null)
                widget.Clear();
        base.OnDestroyed();
    }

    /// <summary>Calls `redraw` now and whenever the value changes.</summary>
    protected void Follow(IZValue value, eventChangedZ_t redraw)
    {
        value.eventChanged += redraw;
        del += () => value.eventChanged -= redraw;
        redraw();
    }

    /// <summary>Calls `redraw` now and whenever the formula's result changes. Doesn't dispose of the formula; use `Own`
    /// for that.</summary>
    protected void Follow<T>(VLExNotify<T> formula, evt redraw)
    {
        formula.onChanged_t += redraw;
        del += () => formula.onChanged_t -= redraw;
        redraw();
    }

    /// <summary>Returns the same formula. It is disposed of when this element is no longer bound to the unit.</summary>
    protected VLExNotify<T> Own<T>(VLExNotify<T> formula)
    {
        del += formula.Dispose;
        return formula;
    }

    protected void ShowText(string? text) => GetComponent<Label>().OrNull()?.text = text ?? "";
    protected void ShowShare(float share) => GetComponent<ProgressBar>().OrNull()?.value = share;
    public void SetClick(Action click) => Object.GetOrAddComponent<UIButtonHandler>().handler = click;

    /// <summary>Reads a public field of a record as text, with null as an empty text. Returns false if there is no such
    /// field.</summary>
    internal static bool TryReadField(object? record, string name, out string text)
    {
        var field = record == null ? null : MemberTable.Of(record.GetType()).Find(name);
        text = field is { IsField: true } ? field.Get(record)?.ToString() ?? "" : "";
        return field is { IsField: true };
    }

    /// <summary>Shows or hides an optional object of a layout.</summary>
    protected static void Show(SceneObject? o, bool isShown) => o.OrNull()?.SetActive(isShown);
}

/// <summary>A widget that the battle scene finds by its type and calls directly.</summary>
public abstract class XUIRoot : XUI;

/// <summary>Names the pivot of a unit's model to which a display above the unit, such as its health bar, is
/// attached.</summary>
public class XUIHUD : PivotAt;
