namespace Larkfield;

/// <summary>The social network's SDK, played by this program: one account that signs in when asked. Its answers come in
/// a later frame.</summary>
public static class SocialNetwork
{
    public sealed record AccessToken(string UserId, string Text);

    public const string Version = "7.9.4";

    public static bool IsInitialized { get; private set; }
    public static AccessToken? Token { get; private set; }
    public static bool IsLoggedIn => Token != null;
    public static string AppId => ServiceKeys.Current.facebookAppId;

    /// <summary>Called with false when one of its screens covers the game, and with true when the game is visible
    /// again.</summary>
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

    /// <summary>Asks for a new token. `done` gets the error, or null when there is a token.</summary>
    public static void RefreshToken(Action<string?> done) => Answer("facebook_refreshToken", (code, message) =>
    {
        if (code != 0)
            Token = null;
        done(Token == null ? message ?? "There is no access token" : null);
    });

    /// <summary>Signs in. `done` gets whether the player has cancelled, and what went wrong.</summary>
    public static void LogIn(string[] permissions, Action<bool, string?> done) => Answer("facebook_logIn", (code, message) =>
    {
        Token = code == 0 ? new("100000000000001", Guid.NewGuid().ToString("N")) : null;
        done(code == HalvernS.Result.USER_CANCELED, message);
    });

    public static void LogOut() => Token = null;

    /// <summary>Asks for the player's ids by app. `done` gets them, or null and what went wrong.</summary>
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
