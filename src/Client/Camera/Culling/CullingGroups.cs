namespace Larkfield;

/// <summary>Draws the static objects of a grid cell only while the cell is in view.</summary>
[UnusedHere]
public class VLGridCullingGroup : SceneryCulling
{
    const float CellRadius = 20;

    protected override void Build() => Watch([.. StaticScenery.Cells(StaticScenery.Objects, step).Values.Select(cell =>
        (new BoundingSphere(cell[0].Transform.Position, CellRadius),
            cell.SelectMany(o => o.GetComponents<MeshRenderer>()).ToArray()))]);
}

/// <summary>Combines the level's static objects into one batch for each of the `StaticScenery.Groups`.</summary>
[UnusedHere]
public class VLGridCullingGroup1 : SceneryCulling
{
    protected override void Build()
    {
        foreach (var group in StaticScenery.Groups.ToList())
            StaticBatching.Combine(group.Children, Object);
    }
}

/// <summary>Draws each mesh of the scene only while the position of its object is in view.</summary>
[UnusedHere]
public class VLBatchMaker2 : SceneryCulling
{
    const float Radius = 4;

    /// <summary>Makes one static batch of each grid cell of static objects.</summary>
    public void doBatch()
    {
        if (StaticScenery.Root.Alive())
            StaticScenery.BatchByCell(StaticScenery.Objects, step, Object);
    }

    protected override SceneObject? FindCamera() => base.FindCamera().OrNull() ?? World.Find("TestCamera");

    protected override void Build() => Watch([.. World.FindComponents<MeshRenderer>()
        .Where(renderer => renderer.Object != Object)
        .Select(renderer => (new BoundingSphere(renderer.Transform.Position, Radius), new[] { renderer }))]);
}

/// <summary>For diagnosis: logs whether a culling group can be made for the object "MainCamera".</summary>
[UnusedHere]
public class VLCullingGroup : Component
{
    protected override void OnStarted()
    {
        using var group = new CullingGroup();
        group.Camera = World.Find("MainCamera").OrNull()?.GetComponent<Camera>();
        Log.Error(group.Camera.OrNull()?.Name ?? "There is no camera on an object named MainCamera");
        group.Spheres = [new(default, 1)];
        group.OnChanged = (index, isVisible)
            => Log.Info($"Sphere {index} has become {(isVisible ? "visible" : "invisible")}!");
    }
}
