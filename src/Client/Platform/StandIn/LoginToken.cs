using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield;

/// <summary>
/// Makes the token that signs the player in. Each works for one world and once, so an intercepted one is useless:
/// this device's key signs it together with the player, the world's key and a number that only grows.
/// <code>
///   number . public key . proof . signature      binary parts in Base64 for addresses
/// </code>
/// The proof is for worlds that know the player by the lasting token of earlier versions. They store its hash, which is
/// the key of the proof; the token itself is never sent again.
/// </summary>
static class LoginToken
{
    public static string Next(PublisherState state)
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        if (state.loginKey == null)
            state.loginKey = key.ExportPkcs8PrivateKey();
        else
            key.ImportPkcs8PrivateKey(state.loginKey, out _);
        // The number of this login. Nearly a clock, so that an old copy of the state still gives new numbers.
        state.lastLogin = Math.Max(state.lastLogin + 1, DateTimeOffset.UtcNow.ToUnixTimeMilliseconds());
        state.Save();

        var about = $"{state.playerId}\n{FingerprintOfWorld()}\n";
        var token = $"{state.lastLogin}.{Base64Url.EncodeToString(key.ExportSubjectPublicKeyInfo())}";
        var proof = state.deviceKey == null ? [] : HMACSHA256.HashData(HashOfLastingToken(state), Encoding.UTF8.GetBytes(about + token));
        token += $".{Base64Url.EncodeToString(proof)}";
        return $"{token}.{Base64Url.EncodeToString(key.SignData(Encoding.UTF8.GetBytes(about + token), HashAlgorithmName.SHA256))}";
    }

    // The fingerprint of the world's key. Empty while no world is known; a token made then works nowhere.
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
