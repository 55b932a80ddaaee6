using HalvernS.Internal;

namespace HalvernS;

/// <summary>Information about the device, provided by the SDK.</summary>
public static class Util
{
    static readonly Kit util = new("Util");

    public static string? GetTimeZone() => Ask("getTimeZone");
    public static string? GetHVDeviceKey() => Ask("getHVDeviceKey");

    public static string? GetPlatformADID()
    {
        if (CallbackManager.HalvernGameObject.Alive() && util.IsThere)
            Log.Debug("[UtilAndroid] not supported API");
        return null;
    }

    static string? Ask(string operation) => CallbackManager.HalvernGameObject.Alive() ? util.Ask<string>(operation) : null;
}

public enum CipherType { RC4_40, AES_128_CBC }

/// <summary>Encrypts and decrypts texts through the publisher's SDK. The SDK isn't given `secretKey` and
/// `aesInitialVector`, but uses its own.</summary>
public sealed class Cipher(CipherType cipherType, string? secretKey, string? aesInitialVector)
{
    readonly Kit cipher = new("Cipher");

    public CipherType CipherType => cipherType;
    public string? SecretKey => secretKey;
    public string? AESInitialVector => aesInitialVector;

    public string? Encrypt(string? cleartext) => cipher.Debug("Encrypt").Ask<string>("encrypt", cleartext, (int)cipherType);
    public string? Decrypt(string? encrypted) => cipher.Debug("Decrypt").Ask<string>("decrypt", encrypted, (int)cipherType);

    public override string ToString() => $"[Cipher] CipherType({cipherType})";
}
