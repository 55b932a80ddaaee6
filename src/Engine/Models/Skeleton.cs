namespace Larkfield.Engine;

/// <summary>Bones are plain objects below a model, told apart by their names.</summary>
public static class Skeleton
{
    /// <summary>The object of this name in a tree, the top included.</summary>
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
