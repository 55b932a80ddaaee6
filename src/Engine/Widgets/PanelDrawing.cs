using System.Runtime.CompilerServices;

namespace Larkfield.Engine;

/// <summary>Makes each camera draw the panels on the layers that it renders.</summary>
sealed class PanelDrawing : ICameraDrawable
{
    readonly List<DrawCall> calls = [];

    public int Order => 100;
    public bool NeedsDepth => false;

    public void Draw(Camera camera, Renderer renderer)
    {
        Collect(camera);
        if (calls.Count > 0)
            renderer.UI.Draw(calls, camera.WorldToClip);
    }

    void Collect(Camera camera)
    {
        calls.Clear();
        var panels = Panel.All;
        for (var i = 0; i < panels.Count; i++)
            if (camera.Sees(panels[i].Object.Layer))
                panels[i].AddCallsTo(calls);
    }

    public bool TryDescribe(Camera camera, ref HashCode look)
    {
        Collect(camera);
        foreach (var call in calls)
        {
            if (call.Texture is RenderTexture)
                // A render texture can change at any time, so redraw in every frame.
                return false;
            look.Add(RuntimeHelpers.GetHashCode(call));
            look.Add(call.Version);
            look.Add(call.Texture.OrNull()?.Id);
            look.Add(call.Texture.OrNull()?.Version);
            look.Add(call.Effect);
            look.Add(call.Alpha);
            look.Add(call.Clip);
            look.Add(call.ClipSoftness);
            look.Add(call.PanelToWorld);
        }
        return true;
    }
}
