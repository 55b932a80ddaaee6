using System.Numerics;

namespace Larkfield;

/// <summary>An object with its position on the ground (x and z).</summary>
public readonly record struct PosObject(Vector2 pos, SceneObject obj)
{
    public PosObject(SceneObject obj) : this(new(obj.Transform.Position.X, obj.Transform.Position.Z), obj) { }
}

/// <summary>The static objects of a map: the children of the groups below "_Static", except for the group
/// "Terrain".</summary>
static class StaticScenery
{
    public static SceneObject? Root => World.Find("_Static");

    public static IEnumerable<SceneObject> Groups
        => (Root.OrNull()?.Children ?? []).Where(group => group.Name != "Terrain");

    public static List<SceneObject> Objects => [.. Groups.SelectMany(group => group.Children)];

    /// <summary>Divides the ground under the objects into `step` by `step` cells, and groups the objects by
    /// cell.</summary>
    public static Dictionary<(int X, int Z), List<SceneObject>> Cells(IEnumerable<SceneObject> objects, float step)
    {
        var placed = objects.Select(o => new PosObject(o)).ToList();
        var (min, max) = Extent(placed);
        return placed
            .GroupBy(o => (Cell(o.pos.X, min.X, max.X), Cell(o.pos.Y, min.Y, max.Y)), o => o.obj)
            .ToDictionary(cell => cell.Key, cell => cell.ToList());

        int Cell(float at, float from, float to) => to > from ? (int)(step * (at - from) / (to - from)) : 0;
    }

    /// <summary>Sorts the objects into a grid with `step` cells along each side, and makes one static batch of each
    /// cell.</summary>
    public static void BatchByCell(List<SceneObject> objects, float step, SceneObject root)
    {
        var watch = System.Diagnostics.Stopwatch.StartNew();
        foreach (var cell in Cells(objects, step).Values)
            StaticBatching.Combine(cell, root);
        var (min, max) = Extent([.. objects.Select(o => new PosObject(o))]);
        Log.Error($"{min.X} {max.X}");
        Log.Error($"{min.Y} {max.Y}");
        Log.Error($"MAX_CNT : {objects.Count}");
        Log.Error($"{watch.Elapsed}");
    }

    static (Vector2 Min, Vector2 Max) Extent(List<PosObject> placed) => placed.Count == 0 ? default
        : (placed.Select(o => o.pos).Aggregate(Vector2.Min), placed.Select(o => o.pos).Aggregate(Vector2.Max));
}

/// <summary>Base of the map components that need the main camera. Sets itself up once, as soon as that camera
/// exists.</summary>
[UnusedHere]
public abstract class SceneryCulling : Component
{
    /// <summary>The number of cells along each side of a grid over the map. Static objects in the same cell are shown,
    /// hidden or drawn together.</summary>
    public float step = 10;
    public bool show_log;
    [State] public SceneObject? mainCamera;

    CullingGroup? localCullingGroup;

    protected virtual SceneObject? FindCamera() => World.FindWithTag("MainCamera");

    protected abstract void Build();

    protected override void OnUpdate()
    {
        if (!mainCamera.Alive() && (mainCamera = FindCamera()).Alive())
            Build();
    }

    protected override void OnDisabled() => localCullingGroup?.Dispose();

    /// <summary>Shows the given renderers only while the camera sees the sphere around them.</summary>
    protected void Watch(List<(BoundingSphere Sphere, MeshRenderer[] Renderers)> watched)
    {
        localCullingGroup?.Dispose();
        foreach (var renderer in watched.SelectMany(one => one.Renderers))
            renderer.Enabled = false;
        localCullingGroup = new()
        {
            Camera = mainCamera!.GetComponent<Camera>(),
            Spheres = [.. watched.Select(one => one.Sphere)],
            OnChanged = (index, isVisible) =>
            {
                if (show_log)
                    Log.Error($"{index}  {isVisible}");
                foreach (var renderer in watched[index].Renderers)
                    renderer.OrNull()?.Enabled = isVisible;
            },
        };
    }
}
