using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield;

/// <summary>Creates the token that signs the player in. Each token is valid only once and only for one game world, so
/// intercepting it is useless. Its form is `number.public key.proof.signature`; the last three are in URL-safe Base64.
/// The number increases with each sign-in, and the signature is made with the device's private key.
///
/// The proof is for worlds that know the player by the permanent token of earlier versions. It is an HMAC whose key is
/// the hash of that token, which those worlds have stored. The permanent token itself is never sent again.</summary>
static class LoginToken
{
    // The lengths of a player's id and of the number with which it begins.
    const int IdLength = 31, NumberLength = 10;

    /// <summary>Creates the id of a new player. It ends with a hash of this device's public key. So a world can reject
    /// anybody else who signs in with it, even before the player's own first login there.</summary>
    public static string NewPlayerId(PublisherState state)
        => IdWith(state, $"8{RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000)}");

    /// <summary>Whether the player's id belongs to this device's key. The shorter ids of earlier versions belong to
    /// any.</summary>
    public static bool HasOwnId(PublisherState state)
        => state.playerId is not { Length: IdLength } id || id == IdWith(state, id[..NumberLength]);

    static string IdWith(PublisherState state, string number)
    {
        using var key = KeyOf(state);
        var hash = SHA256.HashData([.. Encoding.ASCII.GetBytes(number), .. key.ExportSubjectPublicKeyInfo()]);
        return $"{number}-{Convert.ToHexStringLower(hash.AsSpan(0, 10))}";
    }

    /// <summary>Returns the device's private key. If it has none yet, creates one.</summary>
    public static ECDsa KeyOf(PublisherState state)
    {
        var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        if (state.loginKey == null)
            state.loginKey = key.ExportPkcs8PrivateKey();
        else
            key.ImportPkcs8PrivateKey(state.loginKey, out _);
        return key;
    }

    public static string Next(PublisherState state)
    {
        using var key = KeyOf(state);
        // The login number, which must always increase. It uses the current time, so that even a restored old copy of
        // the state gives new numbers.
        state.lastLogin = Math.Max(state.lastLogin + 1, DateTimeOffset.UtcNow.ToUnixTimeMilliseconds());
        state.Save();

        var about = $"{state.playerId}\n{FingerprintOfWorld()}\n";
        var token = $"{state.lastLogin}.{Base64Url.EncodeToString(key.ExportSubjectPublicKeyInfo())}";
        var proof = state.deviceKey == null ? [] : HMACSHA256.HashData(HashOfLastingToken(state), Encoding.UTF8.GetBytes(about + token));
        token += $".{Base64Url.EncodeToString(proof)}";
        return $"{token}.{Base64Url.EncodeToString(key.SignData(Encoding.UTF8.GetBytes(about + token), HashAlgorithmName.SHA256))}";
    }

    // Returns a hash of the game world's public key, or an empty text while no world is known.
    static string FingerprintOfWorld()
    {
        if (Cert.connectCert.Length == 0)
            return "";
        using var world = Cert.PublicKey();
        return Convert.ToHexStringLower(SHA256.HashData(world.ExportSubjectPublicKeyInfo()));
    }

    static byte[] HashOfLastingToken(PublisherState state)
    {
        var token = Convert.ToHexStringLower(HMACSHA256.HashData(state.deviceKey!, Encoding.UTF8.GetBytes(state.playerId!)));
        return SHA256.HashData(Encoding.UTF8.GetBytes(token));
    }
}
