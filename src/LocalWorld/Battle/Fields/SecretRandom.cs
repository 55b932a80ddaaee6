using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Random numbers that can't be calculated from earlier ones. Clients see some of a field's numbers, for example
/// in the headings of its monsters, and must not learn from them which blow will be critical.</summary>
sealed class SecretRandom : Random
{
    readonly byte[] unread = new byte[512];
    int position = 512;

    // The base class has a calculable generator of its own. It calls `Sample` for all numbers but those of the methods
    // below.
    protected override double Sample()
    {
        if (position == unread.Length)
        {
            RandomNumberGenerator.Fill(unread);
            position = 0;
        }
        var bits = BinaryPrimitives.ReadUInt64LittleEndian(unread.AsSpan(position));
        position += sizeof(ulong);
        return (bits >> 11) / (double)(1UL << 53);
    }

    public override int Next() => Next(int.MaxValue);

    public override int Next(int minValue, int maxValue)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(minValue, maxValue);
        return (int)(minValue + (long)(Sample() * ((long)maxValue - minValue)));
    }

    public override void NextBytes(byte[] buffer) => RandomNumberGenerator.Fill(buffer);
}
