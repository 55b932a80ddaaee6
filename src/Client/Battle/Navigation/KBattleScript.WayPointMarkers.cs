using System.Diagnostics;
using System.Numerics;

namespace Larkfield;

// For debugging: computes way points like `AvoidEdge3Self`, and shows the points after each step of the computation as
// coloured cubes.
public partial class KBattleScript
{
    static readonly List<SceneObject> s_debug = [];

    static readonly (string Color, float Height, string LogFormat)[] PassMarkers =
    [
        ("white", 2, "1 {0}"), ("#0000FF", 1.5f, "tun31 {0}"), ("black", 0.8f, "extedn {0}"),
        ("#00FF00", 0.6f, "half1 {0} {1}"), ("#FFFF00", 0.4f, "tun32 {0}"), ("#FF0000", 0, "half2 {0} {1}\nred end {1}"),
        ("#00FFFF", 1, "tun4 {0}"),
    ];

    /// <summary>Returns the same as `AvoidEdge3Self`, and shows each step. Nothing here calls it.</summary>
    public static List<Vector3> AvoidEdge3Selff(List<Vector3> path, float avoid, Vector3 start, Vector3 end)
    {
        s_debug.ForEach(marker => marker.Destroy());
        s_debug.Clear();
        PlaceMarkers(s_pathTemp, "black", 3, 0.4f);
        var (watch, pass) = (Stopwatch.StartNew(), 0);
        return RunChain(path, avoid, start, end, HalvingDistance, points =>
        {
            var (color, height, format) = PassMarkers[pass++];
            Log.Info(string.Format(format, watch.ElapsedMilliseconds, points.Count));
            PlaceMarkers(points, color, height, 0.2f);
            watch.Restart();
        });
    }

    static void PlaceMarkers(List<Vector3> points, string color, float height, float scale)
    {
        var tint = new PropertyBlock();
        tint.SetColor(MotiveConst._Color, Look.Color(color));
        foreach (var point in points)
        {
            var marker = Shapes.Create(Shapes.Cube);
            marker.Transform.Position = point + Vector3.UnitY * height;
            marker.Transform.LocalScale = new(scale);
            marker.GetComponent<MeshRenderer>()!.SetProperties(tint);
            s_debug.Add(marker);
        }
    }
}
