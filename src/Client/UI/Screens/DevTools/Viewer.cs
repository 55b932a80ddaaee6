using System.Numerics;

namespace Larkfield;

/// <summary>Shows any layout of the game's content without a server, such as a character, a house or an effect. Drag to
/// rotate, use the wheel to zoom, and the left and right keys to change the animation. Effects that end are restarted
/// every few seconds.</summary>
public sealed class Viewer : Component
{
    const float RepeatAfter = 3, DegreesPerPixel = 0.4f;

    static SceneObject? template;
    static string firstMotion = "";

    public Camera? eye;
    public Label? caption;

    SceneObject? shown;
    string[] motions = [];
    int motion;
    double startedAt;
    Vector3 center;
    float yaw = 200, pitch = 16, distance;

    /// <summary>Shows a layout, such as a character, in the viewer. `subject` is the layout's name, or "Name:Motion" to
    /// play one of its animations. Returns false if no bundle contains the layout.</summary>
    public static bool Open(string subject)
    {
        var parts = subject.Split(':', 2);
        firstMotion = parts.ElementAtOrDefault(1) ?? "";
        template = VLAssetBundleManager.AssetBundles.Keys
            .Select(bundle => Bundles.Find(bundle)?.Load<SceneObject>(parts[0])).FirstOrDefault(found => found.Alive());
        if (template.Alive())
            Scenes.Load(nameof(Viewer));
        return template.Alive();
    }

    [ResetAt(Moment.Exit)]
    static void Forget() => template = null;

    protected override void OnStarted()
    {
        if (!template.Alive())
            return;
        shown = template.Instantiate(active: true);
        motions = [.. shown.GetComponentBelow<Animator>().OrNull()?.StateNames ?? []];
        motion = Math.Max(0, Array.IndexOf(motions, firstMotion));
        Frame(shown);
        Restart();
    }

    // Places the camera far enough away to show the whole object.
    void Frame(SceneObject subject)
    {
        var bounds = Bounds.Nothing;
        foreach (var renderer in subject.GetComponentsBelow<MeshRenderer>().Where(r => r is not ParticleSystem && r.Mesh.Alive()))
            bounds.Enclose(renderer.Mesh!.Bounds.Transformed(renderer.Transform.LocalToWorld));
        center = bounds.IsNothing ? Vector3.UnitY : bounds.Center;
        distance = bounds.IsNothing ? 8 : Math.Max(2, bounds.Size.Length() * 1.2f);
    }

    void Restart()
    {
        startedAt = Clock.GameTime;
        if (motions.Length > 0)
        {
            shown!.GetComponentBelow<Animator>()!.Play(motions[motion], from: 0);
            caption!.text = $"{template!.Name}   ◀ {motions[motion]} ▶   {motion + 1}/{motions.Length}";
            return;
        }
        shown.Destroy();
        shown = template!.Instantiate(active: true);
        caption!.text = template!.Name;
    }

    protected override void OnUpdate()
    {
        if (!template.Alive())
            return;
        var step = (Input.WentDown(Key.Right) ? 1 : 0) - (Input.WentDown(Key.Left) ? 1 : 0);
        if (step != 0 && motions.Length > 0)
            motion = (motion + step + motions.Length) % motions.Length;
        if (step != 0 || Clock.GameTime - startedAt > RepeatAfter)
            Restart();
        foreach (var touch in Input.Touches)
        {
            yaw += touch.Delta.X * DegreesPerPixel;
            pitch = Math.Clamp(pitch - touch.Delta.Y * DegreesPerPixel, -5, 85);
        }
        distance *= MathF.Pow(0.9f, Input.Wheel.Y);
        eye!.Transform.LocalEuler = new(pitch, yaw, 0);
        eye.Transform.Position = center - Vector3.Transform(Vector3.UnitZ, eye.Transform.Rotation) * distance;
    }
}
