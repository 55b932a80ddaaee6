using Larkfield.LocalWorld;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Guilds;

/// <summary>What the battle screen tells a guild's members without being asked.</summary>
public sealed class OpenBattleTests : PicturedPlayTest
{
    [Fact]
    public void An_open_realm_battle_is_announced_and_the_way_there_shown()
    {
        const string slot = "00_00_GUILD_RVR_ENTER/Slot/Slot";
        Enter("bid-day");   // the doors are open until ten past, but the guild hasn't applied
        var quests = World.FindComponents<NewQuestManager>().First().Object;
        Assert.Null(quests.Find(slot) is { ActiveInHierarchy: true } early ? early : null);
        Assert.Contains("GUILD_RVR_ENTER", MainDataManager.instance!.TimedKeys);
        Server.Store.Use(tx =>
        {
            var guild = tx.GetPlayer(UserSeq).Guild()!;
            guild.RealmBattleAt = tx.LastWindow("GUILD_RVR")!.Value.Start;
        });
        MainDataManager.getGuildDataManager()!.IS_CALL_APPLY_GUILD_RVR = false;   // as before each opening
        PopupManager.ShowContentsOpen("GuildRvrAlertPopup", "13:00 ~ 13:10");
        MainDataManager.getPvpDataManager()!.Fire("onGuildRvrEnterPossible");
        PlayUntil(() => quests.Find(slot) is { ActiveInHierarchy: true }, "way there");
        PlayUntil(() => Shown("GuildRvrAlertPopup") != null, "notice");
        Play(1);
        Picture("GuildRealmOpen");
        Click("00_00_GUILD_RVR_ENTER/Slot/Slot");
        PlayUntil(() => Shown("UI Root (PVP2)/Realm/Ask/Hours") != null, "page");
        Play(1);
        Picture("GuildRealmPage");
        Assert.Equal("13:00 ~ 13:10", Read("UI Root (PVP2)/Realm/Ask/Hours/B1"));
    }
}
