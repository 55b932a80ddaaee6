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

    [Theory]
    [InlineData("meadow:abc", null, "The starting state can't be made")]
    [InlineData("meadow:999", null, "The starting state can't be made")]
    [InlineData("quest:9999", null, "The starting state can't be made")]
    [InlineData("fresh", "UI_Psot", "There is no screen or popup UI_Psot")]
    public void What_cannot_be_reached_is_told(string state, string? open, string words)
    {
        InstallContent();
        QuickStart.Begin(pid => StartingStates.Make(Server, state, pid), open);
        Until(() => QuickStart.Fault != null, "fault");
        Assert.StartsWith(words, QuickStart.Fault);
        _ = Errors;   // clears the log, because the exception is expected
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
