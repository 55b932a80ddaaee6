using System.Diagnostics.CodeAnalysis;

namespace Larkfield.Engine;

/// <summary>Anything that the engine can destroy: scene objects, their components, assets. References to a destroyed
/// object remain, but it equals null by `==`, and `Alive()` is false. Any thread may ask.</summary>
public abstract class EngineObject
{
    volatile bool destroyed;
    static int lastId;

    /// <summary>Unique in this run; tells objects apart in logs and maps.</summary>
    public int Id { get; } = Interlocked.Increment(ref lastId);

    public virtual string Name { get; set; } = "";

    /// <summary>Its counterpart in the copy, while a tree is being copied; else null.</summary>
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
    /// <summary>Whether something is neither null nor a destroyed engine object. Also right for references of an
    /// interface type, and on any thread.</summary>
    public static bool Alive([NotNullWhen(true)] this object? o)
        => o is EngineObject e ? !e.IsDestroyed : !ReferenceEquals(o, null);

    /// <summary>The object itself, or null if it was destroyed. Put it before `?.` and `??`, which don't notice
    /// that.</summary>
    public static T? OrNull<T>(this T? o) where T : class => o.Alive() ? o : null;
}
