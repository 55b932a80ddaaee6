namespace Larkfield.Engine;

public static class Lifetime
{
    /// <summary>Destroys an object immediately: all its hooks have run when this returns. Does nothing if it is null or
    /// already destroyed.</summary>
    public static void Destroy(this SceneObject? o)
    {
        if (o.Alive())
            Activation.Destroy(o);
    }

    public static void Destroy(this Component? component)
    {
        if (component.Alive())
            Activation.Destroy(component);
    }

    public static void DestroyChildren(this SceneObject o)
    {
        foreach (var child in o.Children.ToArray())
            child.Destroy();
    }

    /// <summary>Destroys an object after `seconds` of game time.</summary>
    public static void DestroyAfter(this SceneObject o, float seconds) => o.GetOrAddComponent<DestroyLater>().Begin(seconds);

    sealed class DestroyLater : Component
    {
        internal void Begin(float seconds) => CallLater(nameof(End), seconds);
        void End() => Object.Destroy();
    }
}
