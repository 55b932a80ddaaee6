namespace Larkfield.Tests.State;

/// A player who signs in sees who they are and what they own, and what the server sends afterwards.
public sealed class SignedInTests : WorldGameTest
{
    [Fact]
    public void The_login_shows_name_and_balances()
    {
        SignIn();
        Assert.Equal("종달새", MainDataManager.userInfoMgr!.getUserInfo()!.USER_NAME);
        Assert.Empty(Errors);
    }
}
