using System.Numerics;

namespace Larkfield;

/// <summary>Brings its object to the middle of the view when it is touched.</summary>
public class UICenterOnClick : Component
{
    /// <summary>How strongly the view is pulled.</summary>
    public float panelSpeed = 6;
    [State] public Panel? panel;

    public void OnClick()
    {
        panel = GetComponentAbove<Panel>();
        if (GetComponentAbove<CenterOnChild>() is { } center)
        {
            if (center.Enabled)
                center.CenterOn(Object);
            return;
        }
        if (!panel.Alive() || panel.clipping == Clipping.None)
            return;
        var middle = panel.FinalClipRegion;
        var way = new Vector3(middle.X, middle.Y, 0) - panel.Transform.ToLocal(Transform.Position);
        // Only where the view moves.
        SpringPanel.Begin(panel.Object, panel.Transform.LocalPosition + way with { Z = 0 }, panelSpeed);
    }

    /// <summary>When the way that began with the last touch is over. The next one forgets it.</summary>
    public void onSpringFinish(Action cb)
    {
        if (panel.Alive())
            panel.Object.GetOrAddComponent<SpringPanel>().onFinished += cb;
    }
}
