namespace Larkfield;

/// <summary>A local replacement for the social network's SDK. It has one account, which signs in on request. Replies
/// arrive in a later frame.</summary>
public static class SocialNetwork
{
    public sealed record AccessToken(string UserId, string Text);

    public const string Version = "7.9.4";

    public static bool IsInitialized { get; private set; }
    public static AccessToken? Token { get; private set; }
    public static bool IsLoggedIn => Token != null;
    public static string AppId => ServiceKeys.Current.facebookAppId;

    /// <summary>Called with false when a screen of the social network covers the game, and with true when the game is
    /// visible again.</summary>
    internal static Action<bool>? Shown { get; private set; }

    public static void Init(Action done, Action<bool> onShown)
    {
        Shown = onShown;
        Answer("facebook_init", (code, _) =>
        {
            IsInitialized = code == 0;
            done();
        });
    }

    public static void ActivateApp() => ServiceLog.Write("facebook", "activateApp");

    public static void LogEvent(string name, float valueToSum, Dictionary<string, object?>? parameters)
        => ServiceLog.Write("facebook", "logEvent", ("name", name), ("valueToSum", valueToSum), ("parameters", parameters));

    /// <summary>Requests a new access token. `done` receives the error message, or null on success.</summary>
    public static void RefreshToken(Action<string?> done) => Answer("facebook_refreshToken", (code, message) =>
    {
        if (code != 0)
            Token = null;
        done(Token == null ? message ?? "There is no access token" : null);
    });

    /// <summary>Signs in. `done` receives whether the player cancelled, and the error message.</summary>
    public static void LogIn(string[] permissions, Action<bool, string?> done) => Answer("facebook_logIn", (code, message) =>
    {
        Token = code == 0 ? new("100000000000001", Guid.NewGuid().ToString("N")) : null;
        done(code == HalvernS.Result.USER_CANCELED, message);
    });

    public static void LogOut() => Token = null;

    /// <summary>Requests the ids that the player has in the publisher's apps. `done` receives the ids, or null and the
    /// error message.</summary>
    public static void Get(string path, Action<(string App, string Id)[]?, string?> done)
        => Answer("facebook_get", (code, message) =>
    {
        if (code == 0 && Token != null)
            done([(AppId, Token.UserId)], null);
        else
            done(null, message ?? "Not logged in");
    });

    static void Answer(string call, Action<int, string?> answer)
    {
        var scripted = Answers.Take(call);
        PublisherSdk.Later(() => answer((int?)scripted?["code"] ?? 0, (string?)scripted?["message"]));
    }

    internal static void Forget()
    {
        IsInitialized = false;
        Token = null;
        Shown = null;
    }
}
