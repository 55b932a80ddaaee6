namespace Larkfield;

/// <summary>Searches the active parts of a model. This works even while a parent of the model is inactive.</summary>
static class ModelParts
{
    public static T? FirstActivePart<T>(this SceneObject model) where T : class
    {
        if (model.GetComponent<T>() is { } own)
            return own;
        foreach (var child in model.Children)
            if (child.ActiveSelf && child.FirstActivePart<T>() is { } found)
                return found;
        return null;
    }

    public static List<T> ActiveParts<T>(this SceneObject model) where T : class
    {
        var found = new List<T>();
        Collect(model, found);
        return found;
    }

    static void Collect<T>(SceneObject part, List<T> found) where T : class
    {
        for (var i = 0; i < part.Components.Count; i++)
            if (part.Components[i] is T match)
                found.Add(match);
        for (var i = 0; i < part.Children.Count; i++)
            if (part.Children[i].ActiveSelf)
                Collect(part.Children[i], found);
    }

    /// <summary>Returns the transform at a path below the model, or null if the model or the path doesn't
    /// exist.</summary>
    public static Transform? FindPlace(this SceneObject? model, string path)
        => model.Alive() && model.Find(path) is { } found ? found.Transform : null;

    /// <summary>Returns the pivot with this name, or null if there is none or it has been destroyed.</summary>
    public static Transform? Find(this Dictionary<string, Transform>? pivots, string name)
        => pivots != null && pivots.TryGetValue(name, out var pivot) ? pivot.OrNull() : null;

    /// <summary>Adds the pivots defined by a shortcut component. Replaces existing pivots with the same name.</summary>
    public static void AddPivotsTo(this ShortCutAtBase shortcut, ref Dictionary<string, Transform>? pivots)
    {
        foreach (var item in shortcut.GetItems())
            if (item.tr.Alive())
                (pivots ??= [])[SoftStringIntern.Intern(item.atName)!] = item.tr;
    }
}
