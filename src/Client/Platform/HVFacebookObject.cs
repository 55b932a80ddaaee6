using HalvernS;
using HalvernS.Internal;

namespace Larkfield;

/// <summary>Passes requests and results between the publisher's SDK and the social network's SDK.</summary>
public class HVFacebookObject : Component
{
    public const string VERSION = "1.1.1.4000.1";

    FacebookKit? facebookimpl;

    public void Initialize()
    {
        Say("Initialize");
        if (facebookimpl == null)
        {
            facebookimpl = new();
            HalvernS.Log.Debug($"[Facebook] HVGMotive Version : {VERSION}({facebookimpl.VERSION})");
            HalvernS.Log.Debug("[Facebook] SDK Version : " + SocialNetwork.Version);
        }
        if (SocialNetwork.IsInitialized)
            SocialNetwork.ActivateApp();
        else
            SocialNetwork.Init(OnInitialized, isShown => Clock.Scale = isShown ? 1 : 0);
    }

    static void OnInitialized()
    {
        if (!SocialNetwork.IsInitialized)
        {
            HalvernS.Log.Error("[HVFacebookObject] The social network's SDK can't be used");
            return;
        }
        Say("Initialized");
        SocialNetwork.ActivateApp();
    }

    public void AutoSignIn()
    {
        Say("AutoSignIn");
        SocialNetwork.RefreshToken(
            error => Report("OnAutoSignIn", f => f.OnAutoSignIn,
                SocialNetwork.Token == null ? (Result.SERVICE, error) : default));
    }

    public void SignIn()
    {
        Say("SignIn");
        SocialNetwork.LogIn(["public_profile", "email", "user_friends"], (isCancelled, error) =>
        {
            if (SocialNetwork.IsLoggedIn)
                CheckBusinessId();
            else
                Report("OnSignIn", f => f.OnSignIn,
                    isCancelled ? (Result.USER_CANCELED, "User Canceled.") : (Result.SERVICE, error));
        });
    }

    // Requests the ids that the player has in all of the publisher's Facebook apps, and writes the one for this game to
    // the log.
    void CheckBusinessId() => SocialNetwork.Get("/me/ids_for_business", (apps, error) =>
    {
        if (apps == null)
        {
            Report("OnSignIn", f => f.OnSignIn, (Result.SERVICE, error));
            return;
        }
        foreach (var (app, id) in apps)
            if (app == SocialNetwork.AppId)
                HalvernS.Log.Debug($"app : {app}\nconfigured : {SocialNetwork.AppId}\nid : {id}");
        Report("OnSignIn", f => f.OnSignIn);
    });

    public void SignOut()
    {
        Say("SignOut");
        SocialNetwork.LogOut();
        Report("OnSignOut", f => f.OnSignOut);
    }

    // Reports a result to the publisher's SDK. A success contains the account's token, which must not appear in the
    // log.
    void Report(string title, Func<FacebookKit, Action<string>> receiver, (int Code, string? Message) failure = default)
    {
        var outcome = new Dictionary<string, object?>
        {
            ["domain"] = Result.HALVERNS_DOMAIN, ["code"] = failure.Code, ["message"] = failure.Code == 0
                ? "Success." : failure.Message,
        };
        var reply = new Dictionary<string, object?> { ["result"] = outcome };
        if (failure.Code == 0 && SocialNetwork.Token is { } token)
            reply["userID"] = token.UserId;
        Say($"{title} {Utils.ToJson(reply)}");
        if (reply.ContainsKey("userID"))
            reply["token"] = SocialNetwork.Token!.Text;
        if (facebookimpl != null)
            receiver(facebookimpl)(Utils.ToJson(reply)!);
    }

    public void RequestProfiles(List<string>? profiles, Facebook.RequestProfilesDelegate? callback)
    {
        Say("RequestProfiles");
        if (string.IsNullOrEmpty(HalvernS.Session.GetInstance()?.GetGameToken()))
            Refuse(Result.NOT_AUTHENTICATED, "gameToken is null or empty");
        else if (profiles is not { Count: > 0 })
            Refuse(Result.INVALID_PARAM, "channelIDList is null or empty");
        else
            facebookimpl?.RequestProfiles(profiles, callback);

        void Refuse(int code, string message) => callback?.Invoke(new(Result.HALVERNS_DOMAIN, code, message), []);
    }

    static void Say(string line) => HalvernS.Log.Debug("[HVFacebookObject] " + line);
}
