namespace Larkfield.Engine;

/// <summary>Finds bones, which are ordinary objects below a model, by their names.</summary>
public static class Skeleton
{
    /// <summary>Finds an object by its name, among this object and everything below it.</summary>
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
