namespace Larkfield.Tests.State;

/// The signed-in player of a test, without a server.
static class TestPlayer
{
    /// Null signs out.
    public static void SignIn(rk.UserInfo? profile) => Session.vsession = profile == null ? null : new() { userInfo = profile };

    public static void Hold(this UserInfoDataManager account, string code, long amount) => account.Hold(new() { RESOURCE_TYPE = code, ALL_AMT = amount });
    public static void Hold(this UserInfoDataManager account, rk.UserResource resource) => account.UpdateUserResource(VLJson.ToJson(resource));
}
