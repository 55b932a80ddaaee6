using System.Drawing;
using System.Globalization;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Paints the map for each MINIMAP_SPRITE of the table STAGE. Uses the level's own geometry, so that map and
/// level always match. The map shows the area from (POS_X1, POS_Y1) to (POS_X2, POS_Y2) and becomes a layout with the
/// sprite's name.</summary>
sealed class MapGenerator(Dictionary<string, List<BundledFile>> groups, Dictionary<string, byte[]> ways, Cache cache)
{
    /// <summary>The content bundle to which the generated minimaps are added.</summary>
    public const string Bundle = "prefabs";

    const string Models = "models";

    readonly BuiltAssets assets = new(groups);

    public BundledFile[] Run(List<SourceFile> sources, Action<string, Action> attempt)
    {
        if (!groups.ContainsKey(Bundle))
            return [];
        var levels = RowsOf(sources, "B_FC").ToLookup(row => row["FIELD_NAME"], row => row["MainSceneName"]);
        var borrowed = RowsOf(sources, "S_STAGE").Where(row => row["WAYS"] != "").ToLookup(row => row["STAGE_IDX"],
            row => row["WAYS"]);
        var stages = RowsOf(sources, "STAGE").Where(row => row["MINIMAP_SPRITE"] != "")
            .DistinctBy(row => row["MINIMAP_SPRITE"]).ToArray();
        var made = new BundledFile[stages.Length][];
        var places = stages.Index().GroupBy(stage => (AreaOf(stage.Item), Level:
            borrowed[stage.Item["STAGE_IDX"]].Concat(levels[stage.Item["FIELD_NAME"]]).FirstOrDefault() ?? ""));
        Parallel.ForEach(places, place =>
        {
            var (area, level) = place.Key;
            // Painted once and shared by all stages with the same area and level.
            var picture = new Lazy<byte[]>(() => PictureOf(area, level));
            foreach (var (i, stage) in place)
                attempt(stage.Table.File, () => made[i] = Make(stage, area, level, picture));
        });
        return [.. made.SelectMany(files => files ?? [])];   // Skip the stages whose map couldn't be created.
    }

    static IEnumerable<Row> RowsOf(List<SourceFile> sources, string table)
        => sources.Where(file => file.TopFolder == DatabaseBuild.Folder
                && file.Path.EndsWith($"/{table}.csv", StringComparison.Ordinal))
            .SelectMany(file => new Table(file).Rows);

    static float Number(Row stage, string column)
        => float.TryParse(stage[column], CultureInfo.InvariantCulture, out var number) ? number : 0;

    static RectangleF AreaOf(Row stage) => RectangleF.FromLTRB(
        Number(stage, "POS_X1"), Number(stage, "POS_Y1"), Number(stage, "POS_X2"), Number(stage, "POS_Y2"));

    byte[] PictureOf(RectangleF area, string level)
    {
        object[] inputs =
        [
            typeof(MapPainter), typeof(MapGenerator), level, $"{area}", (ReadOnlyMemory<byte>)ways[level],
            .. groups.GetValueOrDefault(Models, []).Where(f => f.Kind is "layout" or "mesh")
                .SelectMany(f => (object[])[f.Path, f.Content]),
        ];
        return cache.Get(inputs, () => Paint(area, ReadLevel(level), [.. NavMesh.Load(level, ways[level]).Outlines]));
    }

    BundledFile[] Make(Row stage, RectangleF area, string level, Lazy<byte[]> picture)
    {
        if (area.Width <= 0 || area.Height <= 0 || !ways.ContainsKey(level))
            throw stage.Error("A stage with a MINIMAP_SPRITE needs a rectangle from POS_X1 to POS_Y2, and a level with <Ways>");
        var name = stage["MINIMAP_SPRITE"];
        var layout = $"""
            <Layout name="{name}">
              <TextureWidget mainTexture="{name}_Picture" width="{Number(stage, "MAP_WIDTH")}" height="{Number(stage, "MAP_HEIGHT")}" />
            </Layout>
            """;
        return
        [
            new($"{Bundle}/Maps/{name}.xml", "layout", Encoding.UTF8.GetBytes(layout)),
            new($"{Bundle}/Maps/{name}_Picture.webp", "texture", picture.Value),
        ];
    }

    // Paints the map, unless it is already cached for this geometry.
    byte[] Paint(RectangleF area, List<MapPainter.Triangle> triangles, Vector3[][] walkable)
    {
        var numbers = triangles.SelectMany(t => new[] { t.A, t.B, t.C, t.Color, new(t.IsWater ? 1 : 0) })
            .Concat(walkable.SelectMany(outline => outline.Append(new(outline.Length)))).ToArray();
        return cache.Get([typeof(MapPainter), $"{area}", (ReadOnlyMemory<byte>)MemoryMarshal.AsBytes<Vector3>(numbers).ToArray()],
            () => new MapPainter(area).Paint(triangles, walkable));
    }

    List<MapPainter.Triangle> ReadLevel(string level)
    {
        var triangles = new List<MapPainter.Triangle>();
        lock (assets)   // `assets` can load only one layout at a time
            foreach (var renderer in assets.Load<SceneObject>(level)!.GetComponentsBelow<MeshRenderer>())
                if (renderer.Mesh is { IsSkinned: false } mesh)
                    for (var part = 0; part < mesh.Parts.Count; part++)
                        Add(renderer, mesh, part);
        return triangles;

        void Add(MeshRenderer renderer, Mesh mesh, int part)
        {
            var shader = renderer.Materials.ElementAtOrDefault(part).OrNull()?.Shader;
            var isWater = shader.OrNull()?.Name == "Water" || renderer.Name.Contains(ModelLayouts.Water);
            if (!isWater && shader is { WritesDepth: false })
                return;   // Leave out mist and light beams, which the map doesn't show.
            var (first, toWorld) = (mesh.Parts[part].Start, renderer.Transform.LocalToWorld);
            for (var i = first; i + 2 < first + mesh.Parts[part].Count; i += 3)
                triangles.Add(new(Corner(i), Corner(i + 1), Corner(i + 2), ColorOf(mesh.Vertices[mesh.Indices[i + 2]]), isWater));

            Vector3 Corner(int index) => Vector3.Transform(mesh.Vertices[mesh.Indices[index]].Position, toWorld);
        }
    }

    static Vector3 ColorOf(in MeshVertex vertex)
        => new Vector3((byte)vertex.Color, (byte)(vertex.Color >> 8), (byte)(vertex.Color >> 16)) / 255;
}
