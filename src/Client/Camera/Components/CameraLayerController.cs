namespace Larkfield;

/// <summary>Shows or hides layers and backdrops of the field camera while an effect, such as that of a skill, lasts. If
/// several effects overlap, the latest one decides. After the last one, the original state returns.</summary>
public class CameraLayerController : Component
{
    sealed class LayerContext(Camera mainCamera, int mask)
    {
        public readonly HashSet<IXContext> contexts = [];
        readonly bool origin = IsOn(UIBlur.LayersOf(mainCamera), mask);

        // A camera without any layers is only covered by a screen, which will show all of them again when it closes.
        static bool IsOn(int layers, int mask) => layers == 0 || (layers & mask) != 0;

        public void Set(bool on)
        {
            var shown = UIBlur.LayersOf(mainCamera);
            UIBlur.SetLayers(mainCamera, on ? shown | mask : shown & ~mask);
        }

        public void Restore() => Set(origin);
    }

    sealed class CustomBGMgr(SceneObject go)
    {
        readonly List<IXContext> contexts = [];

        public void Show(IXContext context)
        {
            go.SetActive(true);
            contexts.Add(context);
            context.onEnd(() =>
            {
                contexts.RemoveAll(other => other.isEnd);
                if (contexts.Count == 0)
                    go.OrNull()?.SetActive(false);
            });
        }
    }

    readonly Dictionary<int, LayerContext> layerContexts = [];
    readonly Dictionary<string, CustomBGMgr> customBGMgr = [];

    public void SetLayer(string layerName, bool on, IXContext context)
    {
        var mask = Layers.Mask(layerName);
        if (mask == 0 || GetComponent<Camera>() is not { } camera)
            return;
        if (!layerContexts.TryGetValue(mask, out var layer))
            layerContexts[mask] = layer = new(camera, mask);
        if (!layer.contexts.Add(context))
            return;
        layer.Set(on);
        context.onEnd(() =>
        {
            if (layer.contexts.Remove(context) && layer.contexts.Count == 0)
                layer.Restore();
        });
    }

    /// <summary>Shows the camera's original layers again, and forgets all requests to switch them. Called when a new
    /// level starts.</summary>
    public void Clear()
    {
        foreach (var layer in layerContexts.Values)
        {
            layer.Restore();
            layer.contexts.Clear();
        }
    }

    /// <summary>Shows a copy of `go` as a backdrop, parented to the camera. Objects with the same name share one
    /// copy.</summary>
    public void SetCustomBG(SceneObject? go, IXContext context)
    {
        if (!go.Alive())
            return;
        if (!customBGMgr.TryGetValue(go.Name, out var backdrop))
            customBGMgr[go.Name] = backdrop = new(go.Instantiate(Object, active: false));
        backdrop.Show(context);
    }
}
