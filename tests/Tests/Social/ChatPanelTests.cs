using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Social;

public sealed class ChatPanelTests : GameTest
{
    [Fact]
    public void After_a_realm_battle_the_region_hears_the_player_again()
    {
        TestTables.UseContent();
        var panel = new SceneObject("Chat").AddComponent<ChatListController>();
        var input = new SceneObject("Input").AddComponent<InputField>();
        foreach (var type in (string[])["RVR", "NORMAL"])
        {
            MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_IDX = 1, STAGE_TYPE = type };
            input.value = type;
            panel.SendChat(input);
        }
        Assert.Equal(["CH_0", "CH"], Server.Calls.Where(call => call.StartsWith("user.send_chat_msg", StringComparison.Ordinal))
            .Select(call => call.Split(' ')[1]));
    }

    // A banner may repeat its notice for minutes, and friends write meanwhile.
    [Fact]
    public void A_notice_that_is_repeated_stands_in_the_chat_once()
    {
        var chat = MainDataManager.chatMgr!;
        for (var time = 0; time < 2; time++)
        {
            chat.AddMsgNoticeOnly(new() { StringValue2 = "곧 성문이 열립니다." });
            chat.AddMsg(new() { Msg = "다 왔어?" });
        }
        Assert.Single(chat.getMessageList(0), line => line.CHANNEL == "NT");
    }
}
