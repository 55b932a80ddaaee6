namespace Larkfield.Engine;

/// <summary>All loaded scenes, and the objects that are kept when the scene changes.</summary>
public static class World
{
    internal static readonly List<Scene> scenes = [];

    /// <summary>Contains the objects that aren't destroyed when a new scene is loaded.</summary>
    public static Scene Kept { get; private set; } = new("DontDestroy", -1);
    public static Scene ActiveScene { get; internal set; } = null!;
    public static IReadOnlyList<Scene> LoadedScenes => scenes;

    static World() => Reset();

    /// <summary>Returns the first active object with this name, or with these names at the end of its path, such as "UI
    /// Root/Window". All objects in the path must be active.</summary>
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

    /// <summary>Returns the first active object with this tag.</summary>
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

    /// <summary>Returns the first existing component of this class or interface.</summary>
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

    /// <summary>Moves the object's whole tree out of its scene, so that it isn't destroyed when a new scene is
    /// loaded.</summary>
    public static void Keep(SceneObject o)
    {
        var top = o.Root;
        top.scene?.roots.Remove(top);
        Kept.Add(top);
    }

    /// <summary>Returns a copy of the top-level objects of all scenes. Callers may destroy objects while they iterate
    /// over it.</summary>
    internal static List<SceneObject> Roots()
    {
        var roots = new List<SceneObject>(Kept.roots);
        foreach (var scene in scenes)
            roots.AddRange(scene.roots);
        return roots;
    }

    /// <summary>Notifies all components that the program is closing, and then destroys everything.</summary>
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
            if (component.Alive())   // an earlier component may have destroyed it
                Activation.Run(component, hook);
    }

    /// <summary>Destroys all objects, resets the engine's state, such as its clock, and makes the current thread the
    /// main thread. Called once when the program starts, and at the start of each test.</summary>
    public static void Reset()
    {
        MainThread.Claim();
        IsQuitting = true;
        for (var pass = 0; pass < 8 && scenes.Count > 0 && Roots() is { Count: > 0 } left; pass++)
            foreach (var root in left)   // Several passes, because `OnDestroyed` hooks may create new objects.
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

    /// <summary>Adds an empty scene without a name. New objects belong to it while no other scene is loaded.</summary>
    internal static Scene AddEmptyScene()
    {
        var scene = new Scene("", 0) { IsLoaded = true };
        scenes.Add(scene);
        return scene;
    }
}
