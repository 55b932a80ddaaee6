using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A level of detail: the renderers to draw while the model takes up at least the fraction `height` of the
/// screen's height.</summary>
[LayoutData]
public sealed class LODLevel
{
    public float height;
    public ModelRenderer?[] renderers = [];
}

/// <summary>Draws a model with less detail the smaller it appears on the screen. Hides it when it is too small even for
/// the last level of detail. While the group is disabled, all its renderers are drawn.</summary>
public sealed class LODGroup : Component
{
    [Kept] LODLevel[] levels = [];
    [Kept] Bounds bounds;
    Camera? lastCamera;
    int lastFrame = -1, lastLevel;

    /// <summary>A factor for the distances at which the detail decreases. Above 1, models stay detailed for
    /// longer.</summary>
    public static float Detail = 1;

    /// <summary>The levels of detail, from the finest to the coarsest.</summary>
    public LODLevel[] Levels
    {
        get => levels;
        set
        {
            Part();
            levels = value;
            if (IsActiveAndEnabled)
                Join();
        }
    }

    /// <summary>Calculates the bounds of all renderers, which determine the model's size on the screen.</summary>
    public void RecalculateBounds()
    {
        var box = Bounds.Nothing;
        foreach (var level in levels)
            foreach (var renderer in level.renderers)
                if (renderer.Alive())
                    box.Enclose(renderer.RestBounds.Transformed(renderer.Transform.LocalToWorld * Transform.WorldToLocal));
        bounds = box.IsNothing ? default : box;
    }

    /// <summary>Returns the level of detail for a camera. If the model is too small to be drawn, returns the number of
    /// levels.</summary>
    public int LevelFor(Camera camera)
    {
        if (ReferenceEquals(camera, lastCamera) && lastFrame == Clock.Frame)
            // Cached, because each renderer of the group asks for the level of detail in every frame.
            return lastLevel;
        var height = HeightFor(camera);
        var level = 0;
        while (level < levels.Length && height < levels[level].height)
            level++;
        (lastCamera, lastFrame, lastLevel) = (camera, Clock.Frame, level);
        return level;
    }

    /// <summary>The level of detail for the shadows of objects that don't move. It doesn't depend on the camera's
    /// distance, because these shadows are kept while the camera moves.</summary>
    internal int StillShadowLevel => Math.Min(1, levels.Length - 1);

    /// <summary>Returns the level of detail for shadows: one level coarser than the camera sees.</summary>
    internal int ShadowLevelFor(Camera camera) => LevelFor(camera) is var level && level < levels.Length - 1 ? level + 1 : level;

    float HeightFor(Camera camera)
    {
        var scale = Transform.WorldScale;
        var size = bounds.Size * Vector3.Abs(scale);
        var largest = Math.Max(size.X, Math.Max(size.Y, size.Z));
        if (camera.Orthographic)
            return largest / (2 * camera.OrthographicSize) * Detail;
        var distance = Vector3.Distance(Transform.ToWorld(bounds.Center), camera.Transform.Position);
        return largest / (2 * MathF.Tan(camera.FieldOfView * MathF.PI / 360) * Math.Max(distance, 0.01f)) * Detail;
    }

    protected override void OnEnabled()
    {
        if (bounds.Size == Vector3.Zero)
            RecalculateBounds();
        Join();
    }

    protected override void OnDisabled() => Part();

    void Join()
    {
        lastFrame = -1;
        for (var i = 0; i < levels.Length; i++)
            foreach (var renderer in levels[i].renderers)
                if (renderer.Alive())
                {
                    renderer.levels = renderer.group == this ? renderer.levels | 1 << i : 1 << i;
                    renderer.group = this;
                }
    }

    void Part()
    {
        foreach (var level in levels)
            foreach (var renderer in level.renderers)
                if (renderer.Alive() && renderer.group == this)
                    renderer.group = null;
    }
}
