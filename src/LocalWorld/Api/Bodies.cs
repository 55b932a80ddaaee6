using System.IO.Compression;
using System.Security.Cryptography;

namespace Larkfield.LocalWorld;

/// <summary>How the body of an API message is encoded. The values are part of the protocol.</summary>
public enum BodyType : byte { Plain, Cipher, Brotli }

static class Bodies
{
    const int IvLength = 16, Quality = 4, Window = 22;

    public static byte[] Pack(BodyType type, byte[] body, byte[] key) => type switch
    {
        BodyType.Cipher => Encrypt(body, key),
        BodyType.Brotli => Compress(body),
        _ => body,
    };

    public static byte[] Decrypt(ReadOnlySpan<byte> body, byte[] key)
    {
        using var aes = Aes.Create();
        aes.Key = key;
        return aes.DecryptCbc(body[IvLength..], body[..IvLength]);
    }

    static byte[] Encrypt(byte[] body, byte[] key)
    {
        using var aes = Aes.Create();
        aes.Key = key;
        var iv = RandomNumberGenerator.GetBytes(IvLength);
        return [.. iv, .. aes.EncryptCbc(body, iv)];
    }

    static byte[] Compress(byte[] body)
    {
        var room = new byte[BrotliEncoder.GetMaxCompressedLength(body.Length)];
        BrotliEncoder.TryCompress(body, room, out var length, Quality, Window);
        return room[..length];
    }
}
