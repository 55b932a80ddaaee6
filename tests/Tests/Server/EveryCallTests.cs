using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Server;

/// <summary>Tests that the server handles every call that the client can make.</summary>
public sealed class EveryCallTests : WorldTest
{
    // Calls that are declared in the client but never made.
    static readonly string[] neverMade =
    [
        "resource.dummy*", "resource.get_resource_info",
        "talk.*",   // Calls for chat rooms, which the game doesn't offer. Players send whispers instead.
        // These calls are for crafting that takes time. In this game, the forge finishes items at once.
        "item.*recipe_slot*",
        "quest.share_quest_done", "user.add_tutorial_*", "user.change_chat_channel", "user.enter_first",
        "user.user_continue_play", "user.get_conflict_buff_info", "user.get_user_world_summary_event",
        "user.list_chool_check", "user.receive_summary_event", "user.get_user_lvup_event", "user.receive_lvup_event",
    ];

    static bool IsMade(string call) => !neverMade.Any(
        pattern => System.IO.Enumeration.FileSystemName.MatchesSimpleExpression(pattern, call, ignoreCase: false));

    [Fact]
    public void Every_call_that_the_client_makes_has_a_handler()
        => Assert.Equal("", string.Join(' ', ClientCall.All.Keys.Where(IsMade).Except(Server.Features.Handlers.Keys).Order()));

    [Fact]
    public void A_coupon_brings_one_gift()
    {
        int Letters() => Read(player => player.Mailbox().Mails.Count(mail => mail.From == "등불 우체국"));
        bool Ask(string atLogin) => Server.Call<reward.verify_reward_res>(UserSeq, "", "", "", "RM", atLogin).result;
        Assert.Equal((false, 0), (Ask("Y"), Letters()));
        Assert.Equal((true, 1), (Ask("N"), Letters()));
        Assert.Equal((false, 1), (Ask("N"), Letters()));
    }
}
