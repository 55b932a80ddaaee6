using System.Diagnostics.CodeAnalysis;

namespace Larkfield.Engine;

/// <summary>Anything the engine can destroy: scene objects, their components, assets. A destroyed one is absent
/// everywhere though references to it remain: `==` and `Alive()` say so, on any thread.</summary>
public abstract class EngineObject
{
    volatile bool destroyed;
    static int lastId;

    /// <summary>Unique in this run; tells objects apart in logs and maps.</summary>
    public int Id { get; } = Interlocked.Increment(ref lastId);

    public virtual string Name { get; set; } = "";

    /// <summary>While a tree is copied: what stands for this in the copy.</summary>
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
    /// <summary>True for what is there: not null and, for engine objects, not destroyed. Works through interfaces and
    /// on any thread.</summary>
    public static bool Alive([NotNullWhen(true)] this object? o)
        => o is EngineObject e ? !e.IsDestroyed : !ReferenceEquals(o, null);

    /// <summary>The object itself, or null when it was destroyed: makes `?.` and `??` safe behind it.</summary>
    public static T? OrNull<T>(this T? o) where T : class => o.Alive() ? o : null;
}
