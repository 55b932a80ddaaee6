using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>A store's signed confirmation that an order was paid.</summary>
readonly record struct Receipt(long Order, string ProductId)
{
    /// <summary>Reads a receipt sent by the client. Rejects the call unless the receipt is signed with the store's key,
    /// whose public part is in the settings.</summary>
    public static Receipt Read(Tables tables, string purchase)
    {
        try
        {
            using var sent = JsonDocument.Parse(purchase);
            var data = sent.RootElement.GetProperty("purchaseData").GetString()!;
            if (!IsSigned(tables, data, sent.RootElement.GetProperty("signature").GetString()!))
                throw new CallError(ERR_CODE_PURCHASE_HV_VERIFY_FAILED);
            using var signed = JsonDocument.Parse(data);
            return new(
                long.Parse(signed.RootElement.GetProperty("developerPayload").GetString()!, CultureInfo.InvariantCulture),
                signed.RootElement.GetProperty("productId").GetString()!);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or FormatException
            or OverflowException or ArgumentNullException)
        {
            throw new CallError(ERR_CODE_PURCHASE_HV_VERIFY_FAILED);
        }
    }

    static bool IsSigned(Tables tables, string data, string signature)
    {
        if (tables.Setting("TEST_STORE_PUBLIC_KEY") is not { Length: > 0 } known)
            return false;
        using var key = ECDsa.Create();
        key.ImportSubjectPublicKeyInfo(Convert.FromBase64String(known), out _);
        return key.VerifyData(Encoding.UTF8.GetBytes(data), Convert.FromBase64String(signature), HashAlgorithmName.SHA256);
    }
}
