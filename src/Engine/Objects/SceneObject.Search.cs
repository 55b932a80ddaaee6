namespace Larkfield.Engine;

public sealed partial class SceneObject
{
    /// <summary>Returns the first component of this type, which may also be a base class or an interface.</summary>
    public T? GetComponent<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && !component.IsDestroyed)
                return found;
        return null;
    }

    public Component? GetComponent(Type type)
    {
        foreach (var component in components)
            if (type.IsInstanceOfType(component) && !component.IsDestroyed)
                return component;
        return null;
    }

    /// <summary>Finds a component by the short name of its class, for scripts:
    /// `gameObject:GetComponent("Label")`.</summary>
    public Component? GetComponent(string typeName) => TypeTable.Find(typeName) is { } type ? GetComponent(type) : null;

    public List<T> GetComponents<T>() where T : class
    {
        var found = new List<T>();
        foreach (var component in components)
            if (component is T t && !component.IsDestroyed)
                found.Add(t);
        return found;
    }

    /// <summary>Finds a component on this object or its nearest ancestor that has one. Includes inactive
    /// objects.</summary>
    public T? GetComponentAbove<T>() where T : class
    {
        for (var o = this; !ReferenceEquals(o, null); o = o.Parent)
            if (o.GetComponent<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>Finds the first component on this object or its descendants, parents first.</summary>
    public T? GetComponentBelow<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy && !IsAsset)
            return null;
        if (GetComponent<T>() is { } own)
            return own;
        foreach (var child in children)
            if ((includeInactive || child.activeSelf) && child.GetComponentBelow<T>(includeInactive) is { } found)
                return found;
        return null;
    }

    /// <summary>Finds all components on this object and its descendants, parents first.</summary>
    public List<T> GetComponentsBelow<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        if (includeInactive || ActiveInHierarchy || IsAsset)
            CollectBelow(found, includeInactive);
        return found;
    }

    internal void CollectBelow<T>(List<T> into, bool includeInactive) where T : class
    {
        foreach (var component in components)
            if (component is T t && !component.IsDestroyed)
                into.Add(t);
        foreach (var child in children)
            if (includeInactive || child.activeSelf)
                child.CollectBelow(into, includeInactive);
    }

    /// <summary>Finds a descendant by its path relative to this object, such as "Window/Ok". Includes inactive
    /// objects.</summary>
    public SceneObject? Find(string path)
    {
        var at = this;
        foreach (var range in path.AsSpan().Split('/'))
        {
            var name = path.AsSpan()[range];
            SceneObject? next = null;
            foreach (var child in at.children)
                if (name.SequenceEqual(child.Name))
                {
                    next = child;
                    break;
                }
            if (ReferenceEquals(next, null))
                return null;
            at = next;
        }
        return at;
    }

    /// <summary>Sets the layer of this object and its descendants, but only where the layer is still 0.</summary>
    public void TakeLayer(int layer)
    {
        if (layer == 0)
            return;
        if (Layer == 0)
            Layer = layer;
        foreach (var child in children)
            child.TakeLayer(layer);
    }

    /// <summary>Sets the layer of this object and all its descendants.</summary>
    public void SetLayerBelow(int layer)
    {
        Layer = layer;
        foreach (var child in children)
            child.SetLayerBelow(layer);
    }
}
