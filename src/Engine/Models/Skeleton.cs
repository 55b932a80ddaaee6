namespace Larkfield.Engine;

/// <summary>Finds bones: plain objects below a model, known by their names.</summary>
public static class Skeleton
{
    /// <summary>Finds an object by its name in a whole tree, the top included.</summary>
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
