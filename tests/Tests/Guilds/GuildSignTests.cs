using Larkfield.LocalWorld;
using Larkfield.Tests.Cameras;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the notifications about guild events that the battle screen shows by itself.</summary>
public sealed class GuildSignTests : PicturedPlayTest
{
    [Fact]
    public void An_open_realm_battle_is_announced_and_the_way_there_shown()
    {
        const string slot = "00_00_GUILD_RVR_ENTER/Slot/Slot";
        var noon = NoonTime.Noon.ToLocalTime();
        var hours = $"{noon:HH:mm} ~ {noon.AddMinutes(10):HH:mm}";
        // In this state, a realm battle is open, but the player's guild hasn't applied for it.
        Enter("bid-day");
        var quests = World.FindComponents<NewQuestManager>().First().Object;
        Assert.Null(quests.Find(slot) is { ActiveInHierarchy: true } early ? early : null);
        Assert.Contains("GUILD_RVR_ENTER", MainDataManager.instance!.TimedKeys);
        Server.Store.Use(tx =>
        {
            var guild = tx.GetPlayer(UserSeq).Guild()!;
            guild.RealmBattleAt = tx.LastWindow("GUILD_RVR")!.Value.Start;
        });
        // Makes the client ask the server again whether the guild has applied for the realm battle.
        MainDataManager.getGuildDataManager()!.IS_CALL_APPLY_GUILD_RVR = false;
        PopupManager.ShowContentsOpen("GuildRvrAlertPopup", hours);
        MainDataManager.getPvpDataManager()!.Fire("onGuildRvrEnterPossible");
        PlayUntil(() => quests.Find(slot) is { ActiveInHierarchy: true }, "way there");
        PlayUntil(() => Shown("GuildRvrAlertPopup") != null, "notice");
        Play(1);
        Picture("GuildRealmOpen");
        Click("00_00_GUILD_RVR_ENTER/Slot/Slot");
        PlayUntil(() => Shown("UI Root (PVP2)/Realm/Ask/Hours") != null, "page");
        Play(1);
        Picture("GuildRealmPage");
        Assert.Equal(hours, Read("UI Root (PVP2)/Realm/Ask/Hours/B1"));
    }

    [Fact]
    public void A_request_to_join_lights_the_menu_at_once()
    {
        const string dot = "GameMenu/Window/Folk/Entries/Guild/Dot/Dot";
        Enter("bid-day");
        PopupManager.showPopup("GameMenu");
        Play(1);
        // The menu's red dot may already be visible for another reason. Hide it, so that only the new request can show
        // it again.
        Shown(dot).OrNull()?.SetActive(false);
        Server.Store.Use(tx =>
        {
            var (guild, stranger) = (tx.GetPlayer(UserSeq).Guild()!, tx.GetPlayer(Doll.Find(tx, Doll.Count - 1)));
            guild.Asking.TryAdd(stranger.UserSeq, tx.Now);
            stranger.Get<GuildMembership>().Asked.Add(guild.Seq);
            guild.TellStaff(new("REQUESTED_USER_LIST_UPDATE"));
        });
        PlayUntil(() => Shown(dot) != null, "dot");
        Picture("GuildRequest");
    }
}
