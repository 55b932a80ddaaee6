using HalvernS.Internal;

namespace HalvernS;

public enum Language
{
    None, Korean, Japanese, English, Thai, SimplifiedChinese, TraditionalChinese, Turkish, Arabic, French, Italian, German,
    Spanish, Portuguese,
    Indonesian, Russian,
}

/// <summary>The settings of the publisher's SDK. The SDK stores them itself, so reading a setting returns the value
/// that the SDK has accepted.</summary>
public static class Configuration
{
    public const string VERSION = "4.1.1.2";

    static readonly Kit configuration = new("Configuration");

    public static string? GetSDKVersion() => Get<string>("SDKVersion");

    public static string? GetGameCode() => Get<string>("GameCode");
    public static void SetGameCode(string gameCode) => Set("GameCode", gameCode);
    public static string? GetZone() => Get<string>("Zone");
    public static void SetZone(string? zone) => Set("Zone", zone);
    public static string? GetMarket() => Get<string>("Market");
    public static void SetMarket(string market) => Set("Market", market);
    public static bool GetUseLog() => Get("UseLog", withoutSDK: true);
    public static void SetUseLog(bool use) => Set("UseLog", use);
    public static bool GetUsePush() => Get("UsePush", withoutSDK: true);
    public static void SetUsePush(bool use) => Set("UsePush", use);
    public static int GetHttpTimeOutSec() => Get<int>("HttpTimeOutSec");
    public static void SetHttpTimeOutSec(int sec) => Set("HttpTimeOutSec", sec);
    public static Language GetLanguage() => (Language)Get<int>("Language");
    public static void SetLanguage(Language language) => Set("Language", (int)language);
    public static string? GetCustomLanguage() => Get<string>("CustomLanguage");
    public static void SetCustomLanguage(string customLanguage) => Set("CustomLanguage", customLanguage);
    public static bool GetUseFixedPlayerID() => Get<bool>("UseFixedPlayerId");
    public static void SetUseFixedPlayerID(bool use) => Set("UseFixedPlayerId", use);
    public static int GetOTPLength() => Get<int>("OTPLength");
    public static void SetOTPLength(int otpLength) => Set("OTPLength", otpLength);
    public static int GetOTPLifeCycle() => Get<int>("OTPLifeCycle");
    public static void SetOTPLifeCycle(int otpLifeCycle) => Set("OTPLifeCycle", otpLifeCycle);
    public static int GetOTPHistoryPeriod() => Get<int>("OTPHistoryPeriod");
    public static void SetOTPHistoryPeriod(int otpHistoryPeriod) => Set("OTPHistoryPeriod", otpHistoryPeriod);
    public static bool GetIsHiddenNoticeTitleBar() => Get<bool>("IsHiddenNoticeTitleBar");
    public static void SetIsHiddenNoticeTitleBar(bool isHidden) => Set("IsHiddenNoticeTitleBar", isHidden);
    public static string? GetLocalizedLevel() => Get<string>("LocalizedLevel");
    public static void SetLocalizedLevel(string localizedLevel) => Set("LocalizedLevel", localizedLevel);
    public static string? GetQDX3Url() => Get<string>("QDX3Url");
    public static void SetQDX3Url(string url) => Set("QDX3Url", url);
    public static bool GetUseChannelConnectionModified() => Get<bool>("UseChannelConnectionModified");

    // The SDK doesn't support the following two settings.
    public static bool GetUseFacebookLoginViewInApp() => IsRefused();
    public static void SetUseFacebookLoginViewInApp(bool use) => IsRefused();
    public static bool GetIsInReview() => IsRefused() && false;
    public static void SetIsInReview(bool isInReview) => IsRefused();

    public static string GetMotivePluginVersion() => VERSION;
    public static string GetNativePluginVersion() => configuration.VERSION;

    static bool HasReceiver => CallbackManager.HalvernGameObject.Alive();

    static T? Get<T>(string name, T? withoutSDK = default)
        => !HasReceiver ? default : configuration.IsThere ? configuration.Ask<T>("get" + name) : withoutSDK;

    static void Set(string name, object? value)
    {
        if (HasReceiver)
            configuration.Call("set" + name, value);
    }

    static bool IsRefused()
    {
        if (!HasReceiver || !configuration.IsThere)
            return false;
        Log.Debug("[ConfigurationAndroid] not supported API");
        return true;
    }
}
