using System.Numerics;

namespace Larkfield;

/// <summary>Objects by their paths, and their places in the tree. Scripts use it, too.</summary>
public static class TransformUtil
{
    /// <summary>An active object, and from there on children by name, whether they are active or not.</summary>
    public static SceneObject? Find(string path)
    {
        var slash = path.IndexOf('/');
        var first = World.Find(slash < 0 ? path : path[..slash]);
        return slash < 0 || !first.Alive() ? first : first.Find(path[(slash + 1)..]);
    }

    public static SceneObject? Find(SceneObject go, string path) => path == "" ? go : go.Find(path);

    /// <summary>"Window/Ok" for UI Root/Window/Ok, unless the root is wanted, too.</summary>
    public static string getPathString(SceneObject go, bool includeRoot)
        => includeRoot ? go.Path : ReferenceEquals(go.Parent, null) ? "" : go.Path[(go.Root.Name.Length + 1)..];

    /// <summary>A copy of the template at the parent's place, unturned.</summary>
    public static SceneObject addChild(SceneObject? parent, SceneObject prefab)
        => prefab.Instantiate(parent.OrNull(), prepare: copy =>
        {
            copy.Transform.Position = parent.Alive() ? parent.Transform.Position : Vector3.Zero;
            copy.Transform.Rotation = Quaternion.Identity;
            if (parent.Alive())
                copy.Layer = parent.Layer;
        });

    /// <summary>Moves it to the parent's place, unturned and in natural size.</summary>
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
