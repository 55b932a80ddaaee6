using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Larkfield.LocalWorld;

/// <summary>The world's random numbers. Each is a hash of its number in the sequence under the world's secret key, so
/// players can't calculate the next ones from those that they have seen.</summary>
public sealed class Chance
{
    readonly Transaction.Core core;

    internal Chance(Transaction.Core core) => this.core = core;

    /// <summary>Returns a whole number from 0 up to, but not including, `count`.</summary>
    public int Below(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(count);
        return (int)Math.BigMul(Next(), (ulong)count, out _);
    }

    /// <summary>Returns a whole number from `least` to `most`, both included.</summary>
    public int Between(int least, int most) => least + Below(checked(most - least + 1));

    /// <summary>Returns a number from 0 up to, but not including, 1.</summary>
    public double Fraction() => (Next() >> 11) / (double)(1UL << 53);

    /// <summary>Returns true in `percent` of a hundred cases.</summary>
    public bool Percent(double percent) => Fraction() * 100 < percent;

    public T Pick<T>(IReadOnlyList<T> choices) => choices[Below(choices.Count)];

    /// <summary>Picks one of the choices at random, with a probability proportional to its weight.</summary>
    public T Pick<T>(IReadOnlyList<T> choices, Func<T, int> weight)
    {
        var roll = Below(choices.Sum(weight));
        return choices.First(choice => (roll -= weight(choice)) < 0);
    }

    /// <summary>Returns a seed for a separate random generator, for example that of a field.</summary>
    public int NextSeed() => Below(int.MaxValue);

    ulong Next()
    {
        Span<byte> number = stackalloc byte[sizeof(ulong)], hash = stackalloc byte[HMACSHA256.HashSizeInBytes];
        BinaryPrimitives.WriteUInt64LittleEndian(number, ++core.Chance);
        HMACSHA256.HashData(core.ChanceKey, number, hash);
        return BinaryPrimitives.ReadUInt64LittleEndian(hash);
    }
}
