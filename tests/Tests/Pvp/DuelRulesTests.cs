using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests the server's rules for matches with calls that the real client never makes.</summary>
public sealed class DuelRulesTests : WorldTest
{
    // Players who stay in the field after a match must not start a new one there, because they would have no opponents.
    [Theory]
    [InlineData(1101)]
    [InlineData(1103)]
    [InlineData(1302)]
    [InlineData(1303)]
    [InlineData(1402)]
    [InlineData(1405)]
    public void Who_stays_after_the_end_cannot_begin_anew_alone(int stage)
    {
        StartingStates.Apply(Server, UserSeq, "veteran");
        Change(player => player.Admit(stage));
        Assert.Throws<CallError>(() => Server.Call<user.enter_field_res>(UserSeq, stage, 0));
    }
}
