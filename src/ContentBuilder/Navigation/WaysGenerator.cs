using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Makes navigation meshes from the triangles of levels:
/// <code><![CDATA[
///     <Ways name="TownWays" place="TownSquare" on="Ground" from="0 0 -8" area="-30 -30 30 30" />
/// ]]></code>
/// makes the navigation mesh TownWays of the layout TownSquare. One can walk on the objects named in `on`; all others
/// are obstacles. `from` is a position in the mesh: only what can be reached from there is kept. `area` limits the
/// mesh: least x and z, greatest x and z.
/// </summary>
sealed class WaysGenerator(Dictionary<string, List<BundledFile>> groups, Cache cache)
{
    /// <summary>The asset kind of the files that describe navigation meshes.</summary>
    public const string Kind = "Ways";

    readonly BuiltAssets assets = new(groups);
    readonly ConcurrentDictionary<BundledFile, byte[]> made = [];

    /// <summary>The navigation mesh of each place, for the battle server. The key is the name of the place's
    /// layout.</summary>
    public Dictionary<string, byte[]> Meshes { get; } = [];

    /// <summary>Creates all navigation meshes from their descriptions, and puts them into the bundles. `attempt` runs
    /// the work for one file and reports its errors.</summary>
    public void Run(Action<string, Action> attempt)
    {
        Parallel.ForEach(groups.Values.SelectMany(files => files).Where(file => file.Kind == Kind),
            file => attempt(file.Path, () => made[file] = Make(file)));
        foreach (var (file, mesh) in made.OrderBy(entry => entry.Key.Path, StringComparer.Ordinal))
            Meshes[Xml.Read(new(file.Path, file.Content)).Text("place")] = mesh;
        Replace(groups);
    }

    /// <summary>Replaces each description of a navigation mesh in `groups` with the finished mesh.</summary>
    public void Replace(Dictionary<string, List<BundledFile>> groups)
    {
        foreach (var files in groups.Values)
            for (var i = 0; i < files.Count; i++)
                if (made.TryGetValue(files[i], out var mesh))
                    files[i] = new(Path.ChangeExtension(files[i].Path, ".nav"), "navigation", mesh);
    }

    // Returns the navigation mesh of a level. Makes it again only if the level has changed.
    byte[] Make(BundledFile file)
    {
        var node = Xml.Read(new(file.Path, file.Content));
        node.AllowOnly("name", "place", "on", "from", "area");
        var sources = groups.Values.SelectMany(g => g).Where(f => f.Kind is "layout" or "mesh").OrderBy(f => f.Path,
            StringComparer.Ordinal);
        var level = new Lazy<List<(Vector3, Vector3, Vector3, NavArea)>>(() =>
        {
            lock (assets)   // `assets` can load only one layout at a time.
                return ReadLevel(node);
        });
        var triangles = cache.Get(
            [Kind, CodeHash.Everything, file.Content, .. sources.SelectMany(s => (object[])[s.Path, s.Content])],
            () => Encoding.UTF8.GetBytes(
                Cache.Hash(
                    [(ReadOnlyMemory<byte>)MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(level.Value)).ToArray()])));
        return cache.Get([Kind, typeof(NavMeshBuilder), typeof(NavMesh).GetMethod(nameof(NavMesh.Save))!, file.Content,
            (ReadOnlyMemory<byte>)triangles], () => Build(node, level.Value));
    }

    static byte[] Build(Node node, List<(Vector3, Vector3, Vector3, NavArea)> level)
    {
        var builder = new NavMeshBuilder();
        foreach (var (a, b, c, area) in level)
            builder.Add(a, b, c, area);
        foreach (var position in node.Text("from").Split(',', StringSplitOptions.TrimEntries))
            builder.KeepAround(LayoutValues.ParseVector3(position));
        return (builder.Build(node.Text("name")).OrNull()
            ?? throw node.Error(
                $"One can't stand anywhere in {node.Text("place")}: is the ground named in on=\"{node.Text("on", "")}\"?"))
                .Save();
    }

    List<(Vector3, Vector3, Vector3, NavArea)> ReadLevel(Node node)
    {
        var layout = assets.Load<SceneObject>(node.Text("place")).OrNull()
            ?? throw node.Error($"There is no layout {node.Text("place")}");
        var floors = node.Text("on").Split(' ')
            .Select(name => layout.Find(name).OrNull() ?? throw node.Error($"{node.Text("place")} has no object {name}"))
            .SelectMany(FloorsOf).ToHashSet();
        var area = node.Has("area") ? node.Numbers("area", 4) : [float.MinValue, float.MinValue, float.MaxValue, float.MaxValue];
        var level = new List<(Vector3, Vector3, Vector3, NavArea)>();
        foreach (var renderer in layout.GetComponentsBelow<MeshRenderer>().Where(Counts))
            Add(renderer.Mesh!, renderer.Transform.LocalToWorld, floors.Contains(renderer) ? NavArea.Ground : NavArea.Blocked);
        return level;

        void Add(Mesh mesh, in Matrix4x4 toWorld, NavArea kind)
        {
            var isMirrored = toWorld.GetDeterminant() < 0;
            for (var i = 0; i + 2 < mesh.IndexCount; i += 3)
            {
                var (a, b, c) = (Corner(mesh, i, toWorld), Corner(mesh, i + 1, toWorld), Corner(mesh, i + 2, toWorld));
                var middle = (a + b + c) / 3;
                if (middle.X >= area[0] && middle.Z >= area[1] && middle.X <= area[2] && middle.Z <= area[3])
                    level.Add((a, isMirrored ? c : b, isMirrored ? b : c, kind));
            }
        }
    }

    // Returns the renderers of the ground itself. Leaves out water, scenery beyond the playable area, and objects that
    // stand on the ground.
    static IEnumerable<MeshRenderer> FloorsOf(SceneObject floor)
        => floor.GetComponentsBelow<MeshRenderer>().Where(r => r.Object == floor || r.Object.Parent == floor && IsGround(r));

    static bool IsGround(MeshRenderer r) => r.Name == r.Mesh.OrNull()?.Name && !IsWater(r)
        && !r.Name.Contains(ModelLayouts.Apart) && !r.Name.Contains(ModelLayouts.Beyond);

    static bool Counts(MeshRenderer r) => r.Mesh is { IsSkinned: false } && (r.CastsShadows || IsWater(r));

    static bool IsWater(MeshRenderer r) => r.Name.Contains(ModelLayouts.Water);

    static Vector3 Corner(Mesh mesh, int index, in Matrix4x4 toWorld)
        => Vector3.Transform(mesh.Vertices[mesh.Indices[index]].Position, toWorld);
}
