using System.Numerics;

namespace Larkfield;

/// <summary>Brings its object to the middle of the view when it is touched.</summary>
public class UICenterOnClick : Component
{
    /// <summary>The strength of the spring that moves the view.</summary>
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
        // Moves the view only along the axes in which it scrolls.
        SpringPanel.Begin(panel.Object, panel.Transform.LocalPosition + way with { Z = 0 }, panelSpeed);
    }

    /// <summary>Calls `cb` when the scroll animation ends. The next touch clears it.</summary>
    public void onSpringFinish(Action cb)
    {
        if (panel.Alive())
            panel.Object.GetOrAddComponent<SpringPanel>().onFinished += cb;
    }
}
