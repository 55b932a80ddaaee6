namespace Larkfield.Engine;

/// <summary>Lets cameras draw the panels on the layers they see.</summary>
sealed class PanelDrawing : ICameraDrawable
{
    readonly List<DrawCall> calls = [];

    public int Order => 100;
    public bool NeedsDepth => false;

    public void Draw(Camera camera, Renderer renderer)
    {
        calls.Clear();
        var panels = Panel.All;
        for (var i = 0; i < panels.Count; i++)
            if (camera.Sees(panels[i].Object.Layer))
                panels[i].AddCallsTo(calls);
        if (calls.Count > 0)
            renderer.UI.Draw(calls, camera.WorldToClip);
    }
}
