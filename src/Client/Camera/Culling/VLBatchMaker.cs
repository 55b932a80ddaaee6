using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>A static object, and the colour that stands for it when `VLBatchMaker` checks which objects are
/// visible.</summary>
[UnusedHere]
public readonly record struct TTT((int D, int G, int B) color, MeshRenderer? renderer);

/// <summary>Occlusion culling by colour. Each static object gets proxy boxes in a colour that encodes its number. Two
/// cameras draw only these boxes, and an object is shown while either camera has recently seen its colour. Attach this
/// to the object of `cam`.</summary>
[UnusedHere]
public class VLBatchMaker : Component
{
    // Frames between two visibility checks with the same camera. Reading a camera's picture stalls rendering, so the
    // cameras for near and for far objects take turns.
    const int Cycle = 6;

    // Number of checks for which an object stays visible after it was last seen.
    const int Hold = 5;

    /// <summary>The level is divided into `step` × `step` cells. The static objects of each cell are drawn as one
    /// batch.</summary>
    public float step = 10;

    /// <summary>The number of shades of red, green and blue. They are combined to draw each object in its own colour
    /// for the visibility check.</summary>
    public float color_step = 20;

    /// <summary>The cameras that find out which objects are visible, far away and nearby. Each needs a render
    /// target.</summary>
    public Camera? cam, near_cam;

    /// <summary>For tests: whether `cam` replaces the main camera.</summary>
    public bool test;
    public Mesh? mmesh;
    public Material? material2;

    // Unused. Kept because layouts may set it.
    public bool add_linker = true;
    public int check_frame = 20;

    [State] public SceneObject? mainCamera;
    [State] public List<TTT>? b_list;

    // For each object: the number of visibility checks after which it is hidden, unless the camera sees it again. The
    // cameras for far and near objects count separately.
    int[] farMarks = [], nearMarks = [];
    bool[] farSees = [], nearSees = [];
    int ii;

    /// <summary>Creates the boxes that stand for the static objects in the visibility check.</summary>
    public void doBatch4()
    {
        if (!StaticScenery.Root.Alive())
            return;
        var root = new SceneObject("_Batch");
        var objects = StaticScenery.Objects;
        Number(objects, o =>
        {
            var container = new SceneObject("cube_" + o.Name, o);
            container.SetParent(root, keepWorldTransform: true);
            return container;
        });
        StaticScenery.BatchByCell([.. root.Children.SelectMany(container => container.Children)], step, root);
        Log.Error($"MAX_CNT : {objects.Count}");
    }

    /// <summary>Like `doBatch4`, but adds each box to the object that it stands for, instead of merging the boxes into
    /// batches.</summary>
    public void doBatch3() => Number(StaticScenery.Objects, o => o);

    /// <summary>At the end of each frame, checks which static objects the cameras see, if the next check is
    /// due.</summary>
    public IEnumerator occlusionCheck()
    {
        while (true)
        {
            yield return WaitEndOfFrame.One;
            CountFrame();
        }
    }

    /// <summary>Updates which objects are drawn, from a picture in which each visible object has its own
    /// colour.</summary>
    public void Check(bool isNear, ReadOnlySpan<byte> pixels)
    {
        var (marks, sees, otherSees) = isNear ? (nearMarks, nearSees, farSees) : (farMarks, farSees, nearSees);
        for (var at = 0; at < pixels.Length; at += 4)
        {
            var number = (int)((Digit(pixels[at]) * color_step + Digit(pixels[at + 1])) * color_step + Digit(pixels[at + 2]));
            if (number < marks.Length)
                marks[number] = Hold;
        }
        for (var i = 0; i < marks.Length; i++)
        {
            if (sees[i] != marks[i] > 0)
            {
                sees[i] = !sees[i];
                b_list![i].renderer.OrNull()?.Enabled = sees[i] || otherSees[i];
            }
            marks[i] = Math.Max(0, marks[i] - 1);
        }
    }

    protected override void OnCreated() => GetComponent<Camera>().OrNull()?.onDrawn += _ => CountFrame();

    protected override void OnUpdate()
    {
        if (mainCamera.Alive() || !cam.Alive())
            return;
        mainCamera = test ? cam.Object : World.FindWithTag("MainCamera");
        if (!mainCamera.Alive())
            return;
        if (!test)
        {
            cam.Object.SetParent(mainCamera);
            cam.Transform.ResetLocal();
        }
        doBatch4();
    }

    // Converts one colour channel of a pixel to a digit. The three digits of a pixel form the number of the object that
    // is visible there.
    float Digit(byte channel) => MathF.Round(channel / 255f * color_step);

    void CountFrame()
    {
        if (b_list == null || !Enabled)
            return;
        ii = (ii + 1) % Cycle;
        var camera = ii == 0 ? cam : ii == Cycle / 2 ? near_cam : null;
        if (camera.OrNull()?.Target is { } picture && Renderer.Current is { } renderer)
            Check(isNear: ii != 0, renderer.Read(picture));
    }

    void Number(List<SceneObject> objects, Func<SceneObject, SceneObject> parentOfProxies)
    {
        var radix = (int)color_step;
        b_list = [];
        foreach (var o in objects)
        {
            var n = b_list.Count;
            var entry = new TTT((n / radix / radix, n / radix % radix, n % radix), o.GetComponent<MeshRenderer>());
            b_list.Add(entry);
            entry.renderer.OrNull()?.Enabled = false;
            var mesh = o.GetComponentBelow<MeshRenderer>().OrNull()?.Mesh;
            var parent = parentOfProxies(o);
            if (mesh.Alive())
                AddProxies(parent, mesh.Bounds.Size, new Vector3(entry.color.D, entry.color.G, entry.color.B) / color_step);
        }
        (farMarks, nearMarks) = (new int[objects.Count], new int[objects.Count]);
        (farSees, nearSees) = (new bool[objects.Count], new bool[objects.Count]);
    }

    // Adds boxes in place of an object. The visibility check draws them instead of the object.
    void AddProxies(SceneObject parent, Vector3 size, Vector3 color)
    {
        var box = Mesh.Combine("Proxy", [mmesh.OrNull() ?? Shapes.Cube]);
        box.SetColor(new(color, 1));
        Add(size / 2, new(0, size.Y / 2, 0));
        foreach (var y in (float[])[1, 0])
            foreach (var z in (float[])[0.5f, -0.5f])
                foreach (var x in (float[])[0.5f, -0.5f])
                    Add(new(1f / 3), size * new Vector3(x, y, z));

        void Add(Vector3 scale, Vector3 at)
        {
            var proxy = new SceneObject("Proxy", parent) { Layer = Layers.Find("StaticBatch") };
            (proxy.Transform.LocalScale, proxy.Transform.LocalPosition) = (scale, at);
            var renderer = proxy.AddComponent<MeshRenderer>();
            (renderer.Mesh, renderer.Material) = (box, material2);
            renderer.CastsShadows = renderer.ReceivesShadows = false;
        }
    }
}
