using Larkfield.LocalWorld;

namespace Larkfield.Tests.Startup;

public sealed class QuickStartTests : StartTest
{
    public static TheoryData<string> States => [.. StartingStates.Names];

    [Theory]
    [MemberData(nameof(States))]
    public void Every_starting_state_leads_into_the_field_without_a_click(string state)
    {
        var userSeq = StartAs(state);
        Assert.Equal((userSeq, StartingStates.PlayerName),
            (Session.vsession!.userInfo!.USER_SEQ, Session.vsession.userInfo.USER_NAME));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_first_start_downloads_without_asking()
    {
        QuickStart.Begin(pid => StartingStates.Make(Server, "fresh", pid), null);
        Until(() => IsInTown, "town");
        Assert.True(VLAssetBundleManager.GetCountDownload() > 0);
    }

    [Theory]
    [InlineData("UI_Post", "옥이 할머니")]
    [InlineData("LanternNews", "")]
    public void A_screen_or_popup_is_opened_there(string name, string text)
    {
        StartAs("fresh", name);
        Until(() => Shown(name).OrNull()?.GetComponentsBelow<Label>().Exists(label => label.text.Contains(text)) == true, name);
        Assert.DoesNotContain(Errors, error => error.StartsWith("There is no asset", StringComparison.Ordinal));
    }
}
