namespace Larkfield;

/// <summary>Hides layers from another object's camera, and shows them again.</summary>
[UnusedHere]
public class VLCameraCullingLayer : Component
{
    public string targetName = "";
    public string[] items = [];

    /// <summary>The button that hides the camera's layers in `items`, and the one that shows them again. Only one of
    /// the two is visible at a time.</summary>
    public SceneObject? ToApply, ToRevert;

    /// <summary>The camera's culling mask before this component last changed it.</summary>
    public int m_CameraCulling { get; private set; }

    public void Apply() => Show(false);
    public void Revert() => Show(true);
    public void ToggleCulling() => Show(ToApply.OrNull()?.ActiveSelf != true);

    protected override void OnDisabled() => Revert();

    void Show(bool on)
    {
        if (World.Find(targetName).OrNull()?.GetComponent<Camera>() is not { } camera)
            return;
        var mask = items.Aggregate(0, (all, layer) => all | Layers.Mask(layer));
        m_CameraCulling = camera.CullingMask;
        camera.CullingMask = on ? m_CameraCulling | mask : m_CameraCulling & ~mask;
        ToApply.OrNull()?.SetActive(on);
        ToRevert.OrNull()?.SetActive(!on);
    }
}

/// <summary>Gives a screen of 4:3 or narrower black bars at the top and the bottom.</summary>
[UnusedHere]
public class AutoCameraRect : Component
{
    protected override void OnCreated() => GetComponent<Camera>().OrNull()?.Viewport
        = Screen.Size.X / Screen.Size.Y <= 1.3333334f ? new(0, 0.055f, 1, 0.89f) : new(0, 0, 1, 1);
}

/// <summary>Marks a camera that needs a depth buffer. It has no code, because every camera has one.</summary>
[UnusedHere]
public class EnableCameraDepth : Component;

/// <summary>Marks the camera of a cut scene.</summary>
[UnusedHere]
public class SetCutsceneCam : Component;

[LayoutData]
[UnusedHere]
public class LayerCullItem
{
    public string layerName = "";
    public float distance;
}

/// <summary>Gives single layers a shorter view distance than the camera's far plane.</summary>
[UnusedHere]
public class FrustumCulling : Component
{
    public LayerCullItem[] items = [];

    public void Apply()
    {
        if (GetComponent<Camera>() is not { } camera)
            return;
        var distances = camera.LayerDistances;
        Array.Resize(ref distances, Layers.Names.Count);
        foreach (var item in items)
            if (Layers.Mask(item.layerName) != 0)
                distances[Layers.Find(item.layerName)] = item.distance;
        camera.LayerDistances = distances;
    }

    protected override void OnStarted() => Apply();
}
