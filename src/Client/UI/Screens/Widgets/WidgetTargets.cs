using System.Numerics;

namespace Larkfield;

// Components that react to a bound value. A `PropertyMapper` on the same object passes them the value as text.

/// <summary>Shows or hides an object depending on the text passed to `setCompare`. `HideConditions` lists the texts
/// that hide it; all others show it. If that list is empty, `DisplayConditions` lists the only texts that show
/// it.</summary>
public class UIDisplayer : Component
{
    /// <summary>If set, and its `actionType` isn't `Active`, the target is moved off the screen instead of being
    /// deactivated.</summary>
    public UIOnOff? uiOnOff;
    public bool ScaleZeroWhenOff;

    /// <summary>The object to show or hide. Defaults to the component's own object.</summary>
    public SceneObject? TargetObject;

    /// <summary>Whether to fade the widget on this object to `HideAlpha` instead of hiding it.</summary>
    public bool UseAlpha;
    public float HideAlpha = 0.5f;
    public string[]? DisplayConditions, HideConditions;

    public void setCompare(string val)
    {
        if (HideConditions is { Length: > 0 })
            SetOnOff(!Conditions.HasTrimmed(HideConditions, val));
        else if (DisplayConditions is { Length: > 0 })
            SetOnOff(DisplayConditions.Contains(val));
    }

    public void SetOnOff(bool dp)
    {
        var target = TargetObject.OrNull() ?? (TargetObject = Object);
        if (uiOnOff.Alive() && uiOnOff.actionType != UIOnOff.ActionType.Active)
            target.Transform.LocalPosition = dp ? default : new(-10000, 0, 0);
        else if (ScaleZeroWhenOff)
            target.Transform.LocalScale = dp ? Vector3.One : new(0, 1, 1);
        else if (UseAlpha && Object.GetComponent<Widget>() is { } widget)
            widget.alpha = dp ? 1 : HideAlpha;
        else
            target.SetActive(dp);
    }
}

/// <summary>Moves an object to a position that depends on a value. `Cond` lists the values for each position.</summary>
public class UIPositioner : Component
{
    [LayoutData]
    public class CondPosition
    {
        public string[] Conditionds = [];
        public Vector3 Pos;
    }

    public SceneObject? TargetObject;
    public Vector3 DefaultPos;
    public CondPosition[]? Cond;

    public void SetCompare(string val)
    {
        if (Cond is not { Length: > 0 })
            return;
        var to = Array.Find(Cond,
            c => Array.Exists(c.Conditionds, condition => condition.AsSpan().Trim().SequenceEqual(val)))?.Pos ?? DefaultPos;
        SetPos(to.X, to.Y, to.Z);
    }

    public void SetPos(float x, float y, float z)
        => (TargetObject.OrNull() ?? (TargetObject = Object)).Transform.LocalPosition = new(x, y, z);
}

/// <summary>Enables or disables the collider of `TargetObject`, depending on whether `DisplayConditions` or
/// `HideConditions` contains the text that `setCompare` receives.</summary>
public class UIBoxColliderChecker : Component
{
    public SceneObject? TargetObject;
    public string[]? DisplayConditions, HideConditions;
    [State] public BoxCollider? boxCol;

    public void setCompare(string val)
    {
        boxCol = (TargetObject.OrNull() ?? (TargetObject = Object)).GetComponent<BoxCollider>();
        if (!boxCol.Alive())
            return;
        if (DisplayConditions is { Length: > 0 })
            SetOnOff(DisplayConditions.Contains(val));
        if (HideConditions is { Length: > 0 })
            SetOnOff(!Conditions.HasTrimmed(HideConditions, val));
    }

    public void SetOnOff(bool dp)
    {
        if (boxCol.Alive())
            boxCol.Enabled = dp;
    }
}

static class Conditions
{
    public static bool HasTrimmed(string[] conditions, ReadOnlySpan<char> value)
    {
        value = value.Trim();
        foreach (var condition in conditions)
            if (value.SequenceEqual(condition.AsSpan().Trim()))
                return true;
        return false;
    }
}

/// <summary>Base class for components that react to the grid on the same object: it calls `Focus` half a second after
/// each layout.</summary>
public class GridCallBack : Component
{
    public virtual void Focus() { }
}

/// <summary>Holds a text format that other components read.</summary>
[UnusedHere]
public class LabelFormmatter : Component
{
    public string format = "";
}
