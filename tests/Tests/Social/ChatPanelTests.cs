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
}
