namespace Larkfield;

/// <summary>Simulates the SDK's settings, with a getter and a setter for each name.</summary>
sealed class PublisherConfiguration : INativeCalls
{
    const string Prefix = "hvg_configuration_";

    readonly Dictionary<string, object?> values;

    public PublisherConfiguration()
    {
        var kit = HalvernS.CoreKitSetting.getInstance();
        values = new()
        {
            ["SDKVersion"] = "4.1.4.4", ["GameCode"] = kit.GameCode, ["Zone"] = kit.Zone, ["Market"] = kit.Market,
            ["UseLog"] = kit.UseLog, ["UsePush"] = true, ["HttpTimeOutSec"] = kit.HttpTimeOutSec,
            ["Language"] = (int)HalvernS.Language.Korean,
            ["CustomLanguage"] = "ko", ["UseFixedPlayerId"] = kit.UseFixedPlayerId, ["OTPLength"] = 8,
            ["OTPLifeCycle"] = 600, ["OTPHistoryPeriod"] = 30,
            ["IsHiddenNoticeTitleBar"] = false, ["LocalizedLevel"] = "", ["QDX3Url"] = "",
            ["UseChannelConnectionModified"] = false,
        };
    }

    public object? Read(string field) => field == "VERSION" ? "4.1.4.4" : null;

    public object? Call(string method, ReadOnlySpan<object?> arguments)
    {
        var operation = method.StartsWith(Prefix, StringComparison.Ordinal) ? method[Prefix.Length..] : "";
        if (operation.Length < 4 || !values.TryGetValue(operation[3..], out var value))
            throw new MissingMethodException($"The SDK has no setting for {method}");
        return arguments.Length == 0 ? value : values[operation[3..]] = arguments[0];
    }
}
