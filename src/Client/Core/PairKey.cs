/*
 * Combines two or three values into a struct key that compares and hashes by those values, so
 * separately built keys with equal parts find the same dictionary entry; the `N` overloads let the
 * compiler infer the type arguments.
 */
namespace Larkfield;

/// <summary>Two values as one dictionary key.</summary>
public readonly struct PairKey<A, B>(A a, B b) : IEquatable<PairKey<A, B>>
{
    public readonly A a = a;
    public readonly B b = b;

    public bool Equals(PairKey<A, B> other)
        => EqualityComparer<A>.Default.Equals(a, other.a) && EqualityComparer<B>.Default.Equals(b, other.b);

    public override bool Equals(object? other) => other is PairKey<A, B> key && Equals(key);
    /// <summary>
    /// Neither part may be a null reference here, although `Equals` accepts null. XOR ignores
    /// order: (1, 2) and (2, 1) both hash to 3, and `Equals` tells them apart.
    /// </summary>
    public override int GetHashCode() => a!.GetHashCode() ^ b!.GetHashCode();
}

/// <summary>Three values as one dictionary key.</summary>
public readonly struct TripleKey<A, B, C>(A a, B b, C c) : IEquatable<TripleKey<A, B, C>>
{
    public readonly A a = a;
    public readonly B b = b;
    public readonly C c = c;

    public bool Equals(TripleKey<A, B, C> other)
        => EqualityComparer<A>.Default.Equals(a, other.a) && EqualityComparer<B>.Default.Equals(b, other.b)
            && EqualityComparer<C>.Default.Equals(c, other.c);

    public override bool Equals(object? other) => other is TripleKey<A, B, C> key && Equals(key);
    /// <summary>
    /// Equal parts cancel out: (4, 4, 7) hashes to 7, as does (9, 9, 7).
    /// </summary>
    public override int GetHashCode() => a!.GetHashCode() ^ b!.GetHashCode() ^ c!.GetHashCode();
}

public static class PairKey
{
    public static PairKey<A, B> N<A, B>(A a, B b) => new(a, b);
    public static TripleKey<A, B, C> N<A, B, C>(A a, B b, C c) => new(a, b, c);
}
