using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The renderers to draw while the model's height is at least `height` of the picture's.</summary>
[LayoutData]
public sealed class LODLevel
{
    public float height;
    public ModelRenderer?[] renderers = [];
}

/// <summary>Draws a model with less detail the smaller it appears, and not at all below the last level's height. While
/// the group is disabled, all its renderers are drawn.</summary>
public sealed class LODGroup : Component
{
    [Kept] LODLevel[] levels = [];
    [Kept] Bounds bounds;
    Camera? lastCamera;
    int lastFrame = -1, lastLevel;

    /// <summary>A factor for the distances: above 1, details are kept farther away.</summary>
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

    /// <summary>Measures the bounds of all renderers as they are now. The model's size on the screen is worked out from
    /// them.</summary>
    public void RecalculateBounds()
    {
        var box = Bounds.Nothing;
        foreach (var level in levels)
            foreach (var renderer in level.renderers)
                if (renderer.Alive())
                    box.Enclose(renderer.RestBounds.Transformed(renderer.Transform.LocalToWorld * Transform.WorldToLocal));
        bounds = box.IsNothing ? default : box;
    }

    /// <summary>The level that a camera sees; the number of levels when the model is too small to be drawn.</summary>
    public int LevelFor(Camera camera)
    {
        if (ReferenceEquals(camera, lastCamera) && lastFrame == Clock.Frame)
            return lastLevel;   // each renderer of the group asks for it in a frame
        var height = HeightFor(camera);
        var level = 0;
        while (level < levels.Length && height < levels[level].height)
            level++;
        (lastCamera, lastFrame, lastLevel) = (camera, Clock.Frame, level);
        return level;
    }

    /// <summary>The level for the shadow map of still things, which all cameras share.</summary>
    internal int StillShadowLevel => Math.Min(1, levels.Length - 1);

    /// <summary>The level for shadows: one coarser than what the camera sees.</summary>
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
