using System.Numerics;

namespace Larkfield;

/// <summary>Finds scene objects by their paths and adds or moves them in the scene tree. Scripts use it, too.</summary>
public static class TransformUtil
{
    /// <summary>Finds an object by its path. The first object of the path must be active; its descendants may be
    /// inactive.</summary>
    public static SceneObject? Find(string path)
    {
        var slash = path.IndexOf('/');
        var first = World.Find(slash < 0 ? path : path[..slash]);
        return slash < 0 || !first.Alive() ? first : first.Find(path[(slash + 1)..]);
    }

    public static SceneObject? Find(SceneObject go, string path) => path == "" ? go : go.Find(path);

    /// <summary>Returns the path of an object. Without `includeRoot` it omits the root: "Window/Ok" for "UI
    /// Root/Window/Ok".</summary>
    public static string getPathString(SceneObject go, bool includeRoot)
        => includeRoot ? go.Path : ReferenceEquals(go.Parent, null) ? "" : go.Path[(go.Root.Name.Length + 1)..];

    /// <summary>Adds a copy of the template as a child, at the parent's position and without rotation.</summary>
    public static SceneObject addChild(SceneObject? parent, SceneObject prefab)
        => prefab.Instantiate(parent.OrNull(), prepare: copy =>
        {
            copy.Transform.Position = parent.Alive() ? parent.Transform.Position : Vector3.Zero;
            copy.Transform.Rotation = Quaternion.Identity;
            if (parent.Alive())
                copy.Layer = parent.Layer;
        });

    /// <summary>Makes `go` a child of `parent` and resets its local position, rotation and scale.</summary>
    public static SceneObject? setGameObject(SceneObject? parent, SceneObject? go)
    {
        if (!go.Alive())
            return go;
        if (parent.Alive())
        {
            go.SetParent(parent);
            go.Layer = parent.Layer;
        }
        go.Transform.ResetLocal();
        return go;
    }

    public static void DestroyChild(Transform? t) => VLUtil.DestroyAllChildren(t);
}
