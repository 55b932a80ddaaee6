using System.Diagnostics.CodeAnalysis;

namespace Larkfield.Engine;

/// <summary>Base of everything that the engine can destroy: scene objects, components and assets. A reference to a
/// destroyed object compares equal to null with `==`, and `Alive()` returns false. Both work on any thread.</summary>
public abstract class EngineObject
{
    volatile bool destroyed;
    static int lastId;

    /// <summary>An id that is unique until the program ends. Used in logs and as a key.</summary>
    public int Id { get; } = Interlocked.Increment(ref lastId);

    public virtual string Name { get; set; } = "";

    /// <summary>This object's copy, while the tree that contains it is being copied. Otherwise null.</summary>
    internal EngineObject? copy;

    internal bool IsDestroyed => destroyed;
    internal void MarkDestroyed() => destroyed = true;

    public static bool operator ==(EngineObject? a, EngineObject? b)
        => ReferenceEquals(a, b) || (IsAbsent(a) && IsAbsent(b));

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    static bool IsAbsent(EngineObject? o) => o is not { destroyed: false };

    public override bool Equals(object? other) => ReferenceEquals(this, other);
    public override int GetHashCode() => Id;
    public override string ToString() => $"{Name} ({GetType().Name})";
}

public static class Existence
{
    /// <summary>Whether an object is neither null nor destroyed. Unlike `==`, this also works for references of an
    /// interface type. Safe on any thread.</summary>
    public static bool Alive([NotNullWhen(true)] this object? o)
        => o is EngineObject e ? !e.IsDestroyed : !ReferenceEquals(o, null);

    /// <summary>Returns the object, or null if it was destroyed. Call this before `?.` and `??`, which don't recognize
    /// destroyed objects.</summary>
    public static T? OrNull<T>(this T? o) where T : class => o.Alive() ? o : null;
}
