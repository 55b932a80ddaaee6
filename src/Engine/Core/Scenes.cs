namespace Larkfield.Engine;

/// <summary>A loaded scene with its top-level objects.</summary>
public sealed class Scene(string name, int index)
{
    internal readonly List<SceneObject> roots = [];

    public string Name { get; } = name;
    public int Index { get; internal set; } = index;
    public bool IsLoaded { get; internal set; }
    public IReadOnlyList<SceneObject> Roots => roots;

    internal void Add(SceneObject o)
    {
        o.scene = this;
        roots.Add(o);
    }

    public override string ToString() => Name;
}

/// <summary>A requested load or unload of a scene. Coroutines can wait for it with `yield return`.</summary>
public sealed class SceneChange(string name, bool single, bool unload) : IWait
{
    public string Name { get; } = name;
    internal bool Single { get; } = single;
    internal bool Unload { get; } = unload;
    internal bool BecomesActive { get; set; }

    /// <summary>The loaded scene. Null until it is loaded. Always null for a request to unload a scene.</summary>
    public Scene? Scene { get; internal set; }
    public bool IsOver { get; internal set; }
    public event Action<SceneChange>? Done;

    internal void Finish()
    {
        IsOver = true;
        Guard.Tell(Done, listener => listener(this));
    }
}

/// <summary>Loads and unloads scenes from a queue at the end of the frame. Unloads run first, so that the old screen
/// has finished before the new one starts. Requests made during this wait for the next frame.</summary>
public static class Scenes
{
    static List<SceneChange> queue = [], running = [];

    /// <summary>Creates the top-level objects of a scene by its name, initially inactive, or returns null for an
    /// unknown scene. Set by the program.</summary>
    public static Func<string, List<SceneObject>?> Source { get; set; } = _ => null;

    /// <summary>Raised after a scene was loaded and the `OnEnabled` hooks of its objects have run.</summary>
    public static event Action<Scene>? Loaded;

    /// <summary>Raised when another scene becomes active, with the old and the new one.</summary>
    public static event Action<Scene, Scene>? ActiveChanged;

    /// <summary>Loads a scene and unloads all others. Objects in `World.Kept` remain.</summary>
    public static SceneChange Load(string name) => Enqueue(new(name, single: true, unload: false));
    public static SceneChange LoadAdditive(string name) => Enqueue(new(name, single: false, unload: false));
    public static SceneChange Unload(string name) => Enqueue(new(name, single: false, unload: true));

    /// <summary>The name of the next scene in the load queue, or null.</summary>
    public static string? Coming => running.Concat(queue).FirstOrDefault(c => !c.Unload && !c.IsOver)?.Name;

    static SceneChange Enqueue(SceneChange change)
    {
        MainThread.Check();
        queue.Add(change);
        return change;
    }

    public static Scene? Find(string name) => World.scenes.Find(s => s.Name == name && s.IsLoaded);

    /// <summary>Selects the scene that receives new objects. If it is still loading, this happens when it is
    /// loaded.</summary>
    public static void SetActive(string name)
    {
        if (queue.Concat(running).LastOrDefault(c => c.Name == name && !c.Unload && !c.IsOver && c.Scene == null) is { } coming)
            coming.BecomesActive = true;
        if (Find(name) is { } scene)
            MakeActive(scene);
    }

    static void MakeActive(Scene scene)
    {
        var before = World.ActiveScene;
        World.ActiveScene = scene;
        if (before != scene)
            Guard.Tell(ActiveChanged, listener => listener(before, scene));
    }

    internal static void RunQueue()
    {
        if (queue.Count == 0)
            return;
        (queue, running) = (running, queue);
        foreach (var change in running)
            if (change.Unload && Find(change.Name) != null)
                RunOne(change);
        foreach (var change in running)
            if (!change.IsOver && !Guard.Run(() => RunOne(change)))
                // Finish a failed scene change too, or a routine that waits for it would never continue.
                change.Finish();
        running.Clear();
    }

    static void RunOne(SceneChange change)
    {
        if (change.Unload)
        {
            if (Find(change.Name) is { } scene)
                UnloadNow(scene);
            if (World.scenes.Count == 0)
                MakeActive(World.AddEmptyScene());
            change.Finish();
            return;
        }
        var roots = Source(change.Name);
        if (roots == null)
        {
            Log.Error($"There is no scene {change.Name}");
            change.Finish();
            return;
        }
        if (change.Single)
            foreach (var old in World.scenes.ToArray())
                UnloadNow(old);
        var loaded = new Scene(change.Name, World.scenes.Count) { IsLoaded = true };
        World.scenes.Add(loaded);
        change.Scene = loaded;
        if (change.Single || change.BecomesActive)
            MakeActive(loaded);
        foreach (var root in roots)
            loaded.Add(root);
        Activation.Activate(roots);
        Guard.Tell(Loaded, listener => listener(loaded));
        change.Finish();
    }

    static void UnloadNow(Scene scene)
    {
        scene.IsLoaded = false;
        // repeated, because `OnDestroyed` hooks may create new objects
        for (var pass = 0; pass < 8 && scene.roots.Count > 0; pass++)
            Activation.Destroy(scene.roots.ToArray());
        World.scenes.Remove(scene);
        for (var i = 0; i < World.scenes.Count; i++)
            World.scenes[i].Index = i;
        if (World.ActiveScene == scene && World.scenes.Count > 0)
            MakeActive(World.scenes[^1]);
    }

    internal static void Reset()
    {
        queue.Clear();
        running.Clear();
        Source = _ => null;
        Loaded = null;
        ActiveChanged = null;
    }
}
