/*
 * Holds plain records that are built from members of a JSON message: an account-link option, a
 * one-time password with its usage history, and a limit on password attempts. Each has a static
 * `Read` that picks its members by name and passes them to the constructor. `OTPInfo.Read` also
 * calls `OTPAuthenticationHistory.Read` for each entry of its nested list. Dates stay as the text
 * that was received; nothing here parses them.
 */
using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

using Members = Dictionary<string, JsonElement>;

/// <summary>
/// The order matters: `ChannelConnectOption.Read` casts the number in "type" to this enum, so 0 is
/// `Cancel` and 3 is `CreateChannelConnection`. The cast doesn't check the range, so 7 would give a
/// value without a name.
/// </summary>
public enum ChannelConnectOptionType { Cancel, UpdateChannelConnection, LoadChannelConnection, CreateChannelConnection }

/// <summary>An option for a player who links a sign-in account, such as Google, that already has another saved
/// game.</summary>
public sealed record ChannelConnectOption(ChannelConnectOptionType Type, string? PlayerID, int ChannelCode,
    string? ChannelID, string? Region)
{
    internal static ChannelConnectOption Read(Members m)
        => new((ChannelConnectOptionType)m.GetInt("type"), m.GetString("playerId"), m.GetInt("channelCode"),
            m.GetString("channelId"), m.GetString("region"));

    public override string ToString()
        => $"[ChannelConnectOption] Type({Type}), PlayerId({PlayerID}), ChannelCode({ChannelCode}), ChannelId({ChannelID}), Region({Region})";
}

/// <summary>Records that a one-time password was used.</summary>
public sealed class OTPAuthenticationHistory(string? gameCode, string? playerId, string? creationDate)
{
    public string? GameCode { get; set; } = gameCode;
    public string? PlayerID { get; set; } = playerId;
    /// <summary>
    /// Filled from the JSON member "creationDate", and printed as CreationDate despite the
    /// property's name.
    /// </summary>
    public string? CreationData { get; set; } = creationDate;

    internal static OTPAuthenticationHistory Read(Members m)
        => new(m.GetString("gameCode"), m.GetString("playerId"), m.GetString("creationDate"));

    public override string ToString()
        => $"[OTPAuthenticationHistory] GameCode({GameCode}), PlayerId({PlayerID}), CreationDate({CreationData})";
}

/// <summary>A one-time password and the player it belongs to. `ToString` omits the password.</summary>
public sealed class OTPInfo(string? otp, string? playerId, string? region,
    List<OTPAuthenticationHistory>? otpAuthenticationHistoryList)
{
    public string? OTP { get; set; } = otp;
    public string? PlayerID { get; set; } = playerId;
    public string? Region { get; set; } = region;
    public List<OTPAuthenticationHistory>? OTPAuthenticationHistoryList { get; set; } = otpAuthenticationHistoryList;

    /// <summary>
    /// The history list is null if the member is missing or isn't an array, while an empty array
    /// gives an empty list.
    /// </summary>
    internal static OTPInfo Read(Members m) => new(m.GetString("otp"), m.GetString("playerId"), m.GetString("region"),
        m.TryGetValue("otpAuthenticationHistoryList", out var list) && list.ValueKind == JsonValueKind.Array
            ? [.. list.EnumerateArray().Select(e => OTPAuthenticationHistory.Read(DicExtension.Members(e)))] : null);

    /// <summary>
    /// A null history list prints like an empty one, as `string.Join` needs a sequence.
    /// </summary>
    public override string ToString()
        => $"[OTPInfo] PlayerId({PlayerID}), Region({Region}), OTPAuthenticationHistoryList({string.Join(", ", OTPAuthenticationHistoryList ?? [])})";
}

/// <summary>The number of wrong passwords entered, and the time when the player may try again.</summary>
public sealed class RestrictOTPInput(int failCount, string? retryDateTime)
{
    public int FailCount { get; set; } = failCount;
    public string? RetryDateTime { get; set; } = retryDateTime;

    internal static RestrictOTPInput Read(Members m) => new(m.GetInt("failCount"), m.GetString("retryDateTime"));

    public override string ToString() => $"[RestrictOTPInput] FailCount({FailCount}), RetryDateTime({RetryDateTime})";
}
