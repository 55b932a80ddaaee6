namespace Larkfield;

/// <summary>The 16-byte identifier of a server object. Its text lists the bytes in the order in which they are stored,
/// unlike that of `System.Guid`.</summary>
public sealed class UUID
{
    readonly byte[] uuid = new byte[16];

    public UUID() { }

    public UUID(string str)
    {
        var hex = str.Replace("-", "");
        if (hex.Length != 32)
            throw new FormatException("UUID mismatch");
        uuid = GetBytesFromHex(hex);
    }

    /// <summary>Returns the internal array, not a copy.</summary>
    public byte[] ToByteArray() => uuid;

    public override string ToString()
        => $"{ToHexString(uuid, 0, 4)}-{ToHexString(uuid, 4, 2)}-{ToHexString(uuid, 6, 2)}-{ToHexString(uuid, 8, 2)}-{ToHexString(uuid, 10, 6)}";

    public static string ToHexString(byte[] bytes, int offset, int count) => Convert.ToHexStringLower(bytes, offset, count);

    public static byte[] GetBytesFromHex(string hex) => Convert.FromHexString(hex);
}
