namespace Larkfield;

/// <summary>Scrolls the list to this entry when the player clicks on it.</summary>
[UnusedHere]
public class UICenterOnClick2 : Component
{
    /// <summary>How fast the list scrolls to this object. Higher values are faster.</summary>
    public float panelSpeed = 6;

    /// <summary>Whether a click on this object scrolls to it.</summary>
    public bool auto_click = true;

    public void OnClick()
    {
        if (auto_click)
            _onclick();
    }

    public void _onclick()
    {
        if (GetComponentAbove<CenterOnChild>() is { } center)
        {
            if (center.Enabled)
                center.CenterOn(Object);
            return;
        }
        if (GetComponentAbove<Panel>() is not { } panel || panel.clipping == Clipping.None
            || GetComponentAbove<ScrollView>() is not { ShouldMove: true } view)
            return;
        var (offset, now) = (-panel.Transform.ToLocal(Transform.Position), panel.Transform.LocalPosition);
        if (!view.CanMoveHorizontally)
            offset.X = now.X;
        if (!view.CanMoveVertically)
            offset.Y = now.Y;
        var content = view.ContentBounds;
        var end = -(content.Min.Y + content.Max.Y);
        offset.Y = offset.Y < 0 ? 0 : end > 0 ? Math.Min(offset.Y, end) : offset.Y;
        SpringPanel.Begin(panel.Object, offset, panelSpeed);
    }
}
