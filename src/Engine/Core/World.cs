namespace Larkfield.Engine;

/// <summary>All loaded scenes and the objects kept across them.</summary>
public static class World
{
    internal static readonly List<Scene> scenes = [];

    /// <summary>Objects that survive scene loads.</summary>
    public static Scene Kept { get; private set; } = new("DontDestroy", -1);
    public static Scene ActiveScene { get; internal set; } = null!;
    public static IReadOnlyList<Scene> LoadedScenes => scenes;

    static World() => Reset();

    /// <summary>The first active object of this name or path ("UI Root/Window"); each part of the path must be
    /// active.</summary>
    public static SceneObject? Find(string path)
    {
        return FindActive(Roots(), o => EndsPath(o, path));

        static bool EndsPath(SceneObject o, ReadOnlySpan<char> path)
        {
            var slash = path.LastIndexOf('/');
            return path[(slash + 1)..].SequenceEqual(o.Name)
                && (slash < 0 || o.Parent.Alive() && EndsPath(o.Parent, path[..slash]));
        }
    }

    /// <summary>The first active object with this tag.</summary>
    public static SceneObject? FindWithTag(string tag) => FindActive(Roots(), o => o.Tag == tag);

    static SceneObject? FindActive(List<SceneObject> among, Func<SceneObject, bool> isWanted)
    {
        foreach (var o in among)
        {
            if (!o.ActiveInHierarchy)
                continue;
            if (isWanted(o))
                return o;
            if (FindActive(o.ChildList, isWanted) is { } below)
                return below;
        }
        return null;
    }

    /// <summary>The first live component of a class or interface.</summary>
    public static T? FindComponent<T>(bool includeInactive = false) where T : class
    {
        foreach (var root in Roots())
            if (root.GetComponentBelow<T>(includeInactive) is { } found)
                return found;
        return null;
    }

    public static List<T> FindComponents<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        foreach (var root in Roots())
            if (includeInactive || root.ActiveInHierarchy)
                root.CollectBelow(found, includeInactive);
        return found;
    }

    /// <summary>Takes an object, or the top of its tree, out of its scene so that it outlives scene loads.</summary>
    public static void Keep(SceneObject o)
    {
        var top = o.Root;
        top.scene?.roots.Remove(top);
        Kept.Add(top);
    }

    /// <summary>The top objects of all scenes, as a copy, for callers destroy some while they iterate.</summary>
    internal static List<SceneObject> Roots()
    {
        var roots = new List<SceneObject>(Kept.roots);
        foreach (var scene in scenes)
            roots.AddRange(scene.roots);
        return roots;
    }

    /// <summary>Tells every component that the program ends, then takes everything down.</summary>
    public static void Quit()
    {
        IsQuitting = true;
        Tell(Hook.Quit);
        foreach (var root in Roots())
            root.Destroy();
    }

    public static bool IsQuitting { get; private set; }

    public static void TellFocus(bool hasFocus) => Tell(hasFocus ? Hook.FocusGained : Hook.FocusLost);
    public static void TellPause(bool paused) => Tell(paused ? Hook.Paused : Hook.Resumed);

    static void Tell(Hook hook)
    {
        foreach (var component in FindComponents<Component>())
            if (component.Alive())   // one told before may have destroyed it
                Activation.Run(component, hook);
    }

    /// <summary>Destroys everything and sets the clock to 0, and makes this the main thread. The program does so once,
    /// each test at its start.</summary>
    public static void Reset()
    {
        MainThread.Claim();
        IsQuitting = true;
        for (var pass = 0; pass < 8 && scenes.Count > 0 && Roots() is { Count: > 0 } left; pass++)
            foreach (var root in left)   // last hooks may make new objects, which must not outlive their world
                root.Destroy();
        Frame.Reset();
        Routine.Reset();
        DelayedCalls.Reset();
        Scenes.Reset();
        Input.Reset();
        UILoop.Reset();
        SoundOutput.Reset();
        SoundGroups.Reset();
        Clock.Reset();
        IsQuitting = false;
        scenes.Clear();
        Kept = new("DontDestroy", -1);
        ActiveScene = AddEmptyScene();
    }

    /// <summary>Adds an unnamed scene, so that new objects have one while no other is loaded.</summary>
    internal static Scene AddEmptyScene()
    {
        var scene = new Scene("", 0) { IsLoaded = true };
        scenes.Add(scene);
        return scene;
    }
}
