namespace Larkfield.Engine;

public static class Lifetime
{
    /// <summary>Destroys at once: all hooks have run when it returns. Does nothing for null or what is destroyed
    /// already.</summary>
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

    /// <summary>Destroys after some game time.</summary>
    public static void DestroyAfter(this SceneObject o, float seconds) => o.GetOrAddComponent<DestroyLater>().Begin(seconds);

    sealed class DestroyLater : Component
    {
        internal void Begin(float seconds) => CallLater(nameof(End), seconds);
        void End() => Object.Destroy();
    }
}
