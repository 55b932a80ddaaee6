using System.Numerics;

namespace Larkfield;

/// <summary>Objects by their paths, and their places in the tree. Scripts use it, too.</summary>
public static class TransformUtil
{
    /// <summary>Finds an object by its path. The first name is that of an active object, those after it are children,
    /// whether they are active or not.</summary>
    public static SceneObject? Find(string path)
    {
        var slash = path.IndexOf('/');
        var first = World.Find(slash < 0 ? path : path[..slash]);
        return slash < 0 || !first.Alive() ? first : first.Find(path[(slash + 1)..]);
    }

    public static SceneObject? Find(SceneObject go, string path) => path == "" ? go : go.Find(path);

    /// <summary>The path of an object: "Window/Ok" for UI Root/Window/Ok, unless `includeRoot` is set.</summary>
    public static string getPathString(SceneObject go, bool includeRoot)
        => includeRoot ? go.Path : ReferenceEquals(go.Parent, null) ? "" : go.Path[(go.Root.Name.Length + 1)..];

    /// <summary>Adds a copy of the template below the parent, at its place and unturned.</summary>
    public static SceneObject addChild(SceneObject? parent, SceneObject prefab)
        => prefab.Instantiate(parent.OrNull(), prepare: copy =>
        {
            copy.Transform.Position = parent.Alive() ? parent.Transform.Position : Vector3.Zero;
            copy.Transform.Rotation = Quaternion.Identity;
            if (parent.Alive())
                copy.Layer = parent.Layer;
        });

    /// <summary>Moves an object below the parent, to its place, unturned and in natural size.</summary>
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
