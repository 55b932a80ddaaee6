using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>An account at the publisher, which may have a player on every world. Its first login brings the key that
/// must sign all later ones. A client without the publisher sends no token: its account has no key, and accepts no
/// tokens.</summary>
[Saved("accounts")]
[Index(nameof(Pid))]
sealed class PublisherAccount : Entity
{
    const int KeyBits = 256;

    public string Pid { get; init; } = "";

    /// <summary>The public key of the logins' signatures. An account that is older than these keys has none until its
    /// next login.</summary>
    public byte[] SigningKey { get; private set; } = [];

    /// <summary>The hash of the lasting token of an account that is older than the keys: it proves the next login. For
    /// an account without the publisher, the hash of an empty text.</summary>
    public byte[] TokenHash { get; private set; } = [];

    /// <summary>The number of the last token that was used. Tokens up to it are no longer accepted.</summary>
    public long LastLogin { get; private set; }

    /// <summary>The hash of the token of the last login.</summary>
    public byte[] SpentHash { get; private set; } = [];

    public static PublisherAccount? Of(Transaction tx, string pid)
        => tx.All<PublisherAccount>().Where(account => account.Pid == pid).FirstOrDefault();

    /// <summary>Uses up the token of a login, or refuses the call.</summary>
    public static void SignIn(Transaction tx, string pid, string token)
    {
        var account = Of(tx, pid) ?? tx.Add(new PublisherAccount { Pid = pid });
        var isNew = account.SpentHash.Length + account.TokenHash.Length == 0;
        if (!(token == "" ? account.TakeNoToken(isNew) : account.Take(token, isNew, tx.World.Fingerprint)))
            throw new CallError(ERR_CODE_COMMON_INVALID_TOKEN);
        account.SpentHash = Hash(token);
    }

    /// <summary>Whether the account's last login used this token. That proves nothing, as the token has been sent
    /// already.</summary>
    public bool HasSpent(string token) => CryptographicOperations.FixedTimeEquals(SpentHash, Hash(token));

    bool HasNoPublisher => TokenHash.AsSpan().SequenceEqual(Hash(""));

    bool TakeNoToken(bool isNew)
    {
        if (isNew)
            TokenHash = Hash("");
        return HasNoPublisher;
    }

    // Checks a token and uses it up. It reads `number.publicKey.proof.signature`; the client's `LoginToken` makes it.
    bool Take(string token, bool isNew, string world)
    {
        if (token.Split('.') is not [var number, var key, var proof, var signature]
            || !long.TryParse(number, NumberStyles.None, CultureInfo.InvariantCulture, out var login) || login <= LastLogin
            || !TryDecode(key, out var keyBytes) || !TryDecode(proof, out var proofBytes)
            || !TryDecode(signature, out var signatureBytes))
            return false;
        var about = $"{Pid}\n{world}\n";
        var isKnown = SigningKey.Length > 0 ? SigningKey.AsSpan().SequenceEqual(keyBytes)
            : isNew || !HasNoPublisher && CryptographicOperations.FixedTimeEquals(proofBytes,
                HMACSHA256.HashData(TokenHash, Encoding.UTF8.GetBytes($"{about}{number}.{key}")));
        if (!isKnown || !IsSigned($"{about}{number}.{key}.{proof}", keyBytes, signatureBytes))
            return false;
        (SigningKey, TokenHash, LastLogin) = (keyBytes, [], login);
        return true;
    }

    static bool IsSigned(string text, byte[] publicKey, byte[] signature)
    {
        using var key = ECDsa.Create();
        try
        {
            key.ImportSubjectPublicKeyInfo(publicKey, out _);
            return key.KeySize == KeyBits && key.VerifyData(Encoding.UTF8.GetBytes(text), signature, HashAlgorithmName.SHA256);
        }
        catch (CryptographicException)
        {
            return false;
        }
    }

    static bool TryDecode(string text, out byte[] bytes)
    {
        var isValid = Base64Url.IsValid(text);
        bytes = isValid ? Base64Url.DecodeFromChars(text) : [];
        return isValid;
    }

    static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}
