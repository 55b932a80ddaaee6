using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>An account at the publisher. It can have one player on each server. The first login stores a public key,
/// which verifies the signatures of all later logins.</summary>
[Saved("accounts")]
[Index(nameof(Pid))]
sealed class PublisherAccount : Entity
{
    const int KeyBits = 256, IdHashBytes = 10;

    public string Pid { get; init; } = "";

    /// <summary>The public key that verifies the signatures of logins. Accounts from before these keys were introduced
    /// have none until their next login.</summary>
    public byte[] SigningKey { get; private set; } = [];

    /// <summary>The hash by which older versions of the game recognised the player. Needed only until the account has a
    /// `SigningKey`.</summary>
    public byte[] TokenHash { get; private set; } = [];

    /// <summary>The number of the last token used. Tokens with this or a lower number are rejected.</summary>
    public long LastLogin { get; private set; }

    /// <summary>The hash of the token with which the player last logged in. `HasSpent` compares other tokens with
    /// it.</summary>
    public byte[] SpentHash { get; private set; } = [];

    public static PublisherAccount? Of(Transaction tx, string pid)
        => tx.All<PublisherAccount>().Where(account => account.Pid == pid).FirstOrDefault();

    /// <summary>Validates the token of a login and marks it as used. Refuses the call if it is invalid.</summary>
    public static void SignIn(Transaction tx, string pid, string token)
    {
        var account = Of(tx, pid) ?? tx.Add(new PublisherAccount { Pid = pid });
        var isNew = account.SpentHash.Length + account.TokenHash.Length == 0;
        if (!(token == "" ? account.TakeNoToken(isNew) : account.Take(token, isNew, tx.World.Fingerprint)))
            throw new CallError(ERR_CODE_COMMON_INVALID_TOKEN);
        account.SpentHash = Hash(token);
    }

    /// <summary>Whether the player's last login used this token. This doesn't prove who sends it, because used tokens
    /// are sent unencrypted.</summary>
    public bool HasSpent(string token) => CryptographicOperations.FixedTimeEquals(SpentHash, Hash(token));

    bool HasNoPublisher => TokenHash.AsSpan().SequenceEqual(Hash(""));

    bool TakeNoToken(bool isNew)
    {
        if (isNew && MayBeginWith([]))
            TokenHash = Hash("");
        return HasNoPublisher;
    }

    // Checks a login token made by the client's `LoginToken`. If it is valid, stores its number, because each token
    // works only once.
    bool Take(string token, bool isNew, string world)
    {
        if (token.Split('.') is not [var number, var key, var proof, var signature]
            || !long.TryParse(number, NumberStyles.None, CultureInfo.InvariantCulture, out var login) || login <= LastLogin
            || !TryDecode(key, out var keyBytes) || !TryDecode(proof, out var proofBytes)
            || !TryDecode(signature, out var signatureBytes))
            return false;
        var about = $"{Pid}\n{world}\n";
        var isKnown = SigningKey.Length > 0 ? SigningKey.AsSpan().SequenceEqual(keyBytes)
            : isNew ? MayBeginWith(keyBytes) : !HasNoPublisher && CryptographicOperations.FixedTimeEquals(proofBytes,
                HMACSHA256.HashData(TokenHash, Encoding.UTF8.GetBytes($"{about}{number}.{key}")));
        if (!isKnown || !IsSigned($"{about}{number}.{key}.{proof}", keyBytes, signatureBytes))
            return false;
        (SigningKey, TokenHash, LastLogin) = (keyBytes, [], login);
        return true;
    }

    // Whether this key may sign the account's first login. The ids that the game gives to new players consist of a number
    // and a hash of their key, as in "8123456789-0123456789abcdef0123". Any other id belongs to whoever signs in with it
    // first.
    bool MayBeginWith(byte[] key) => Pid.Split('-') is not [var number, { Length: 2 * IdHashBytes } hash]
        || !number.All(char.IsAsciiDigit) || !hash.All(char.IsAsciiHexDigitLower)
        || hash == Convert.ToHexStringLower(SHA256.HashData([.. Encoding.UTF8.GetBytes(number), .. key]).AsSpan(0, IdHashBytes));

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
