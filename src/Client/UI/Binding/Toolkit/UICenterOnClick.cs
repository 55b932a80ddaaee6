using System.Numerics;

namespace Larkfield;

/// <summary>Scrolls its object to the centre of the view when it is tapped.</summary>
public class UICenterOnClick : Component
{
    /// <summary>The strength of the scroll animation's spring.</summary>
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
        SpringPanel.Begin(panel.Object, panel.Transform.LocalPosition + way with { Z = 0 }, panelSpeed);
    }

    /// <summary>Calls `cb` when the current scroll animation ends. If another one starts before that, `cb` is never
    /// called.</summary>
    public void onSpringFinish(Action cb)
    {
        if (panel.Alive())
            panel.Object.GetOrAddComponent<SpringPanel>().onFinished += cb;
    }
}
