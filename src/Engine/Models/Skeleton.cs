namespace Larkfield.Engine;

/// Bones are plain objects below a model, told apart by their names.
public static class Skeleton
{
    /// The object of this name in a tree, the top included.
    public static SceneObject? FindBone(this SceneObject skeleton, string name)
    {
        if (skeleton.Name == name)
            return skeleton;
        foreach (var child in skeleton.Children)
            if (child.FindBone(name) is { } found)
                return found;
        return null;
    }
}
