using Larkfield.LocalWorld;
using Larkfield.Tests.Social;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the screens for castles, the guild tree, skills and wars by clicking through them. Screenshots go to
/// build/pictures.</summary>
public sealed class GuildBattleScreenTests : CompanyPlayTest
{
    const string Info = "UI Root (Guild)/Own/Home/Info/", Siege = "UI Root (GuildSiege)/Page/",
        Function = "UI Root (Function)/";

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    void Tap(string path, double after = 0.6)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(after);
    }

    void OpenPlace(string name)
    {
        PopupManager.showPopup("GameMenu");
        Tap("GameMenu/Window/Folk/Entries/Guild");
        Tap(Info + "Right/Places/Entries/" + name);
    }

    [Fact]
    public void A_master_bids_for_the_castle_in_the_west()
    {
        Enter("bid-day");
        OpenPlace("Castle");
        PlayUntil(() => Guilds.GetSiegeBidInfo() != null, "the bid");
        Play(1);
        Picture("siege-screen");
        Tap(Siege + "Castles/West/GuildCastleSlot");
        Click(Siege + "Bid/Open/Ask/Amount");
        Play(0.2);
        TypeHangul("12000");
        Tap(Siege + "Bid/Open/Ask/Offer");
        Picture("siege-bid-question");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Guilds.GetSiegeBidInfo() is { IS_BIDDED: true, CASTLE_IDX: 2, BID_VALUE: 12000 }, "the bid's answer");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Picture("siege-bid-placed");
    }

    [Fact]
    public void Who_holds_a_castle_is_not_asked_for_a_bid()
    {
        Enter("bid-day");
        Server.Store.Use(tx =>
        {
            var guild = Larkfield.LocalWorld.Guilds.Guild(tx.GetPlayer(UserSeq))!;
            Larkfield.LocalWorld.Castle.All(tx)[0].GiveTo(guild);
        });
        OpenPlace("Castle");
        Tap(Siege + "Castles/West/GuildCastleSlot");
        PlayUntil(() => Shown(Siege + "Bid/Open/Lords/Text") != null, "reason");
        Assert.Null(Shown(Siege + "Bid/Open/Ask/Offer"));
        Picture("siege-lords");
    }

    [Fact]
    public void The_tree_and_the_skills_are_cared_for()
    {
        Enter("bid-day");
        // Another member has already lit the skill that the lesson is about.
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Guild()!.HeldSkills().First().Skill.Until = tx.Now + 3600);
        OpenPlace("Skills");
        Play(0.6);
        Picture("guild-lesson-offered");
        Tap("TutorialConfirmPopup/Window/Start");
        foreach (var note in (string[])["Skill", "Use", "Raise"])
        {
            var step = "TUTORIAL_GUILD_SKILL/" + note;
            PlayUntil(() => Shown(step + "/Bubble") != null, note);
            Play(0.4);
            Picture("guild-lesson-" + note);
            Click(step + "/Tap");
            Play(0.1);
        }
        PlayUntil(() => Shown("TUTORIAL_GUILD_SKILL") == null, "end of the lesson");
        Play(0.6);
        Picture("guild-skills");
        Tap("GuildSkillPopup/Window/Close");
        Tap(Info + "Right/Places/Entries/Tree");
        Play(0.6);
        Picture("tree-care");
        Tap(Function + "GrowthTab");
        Picture("tree-growth");
        Tap(Function + "KingTab");
        Assert.StartsWith("문이 열리기까지 ", Read(Function + "King/Way/Left"));
        Picture("kings-dungeon");
    }

    [Fact]
    public void The_trees_fruit_is_picked_once_a_day()
    {
        const string fruit = Function + "Care/Ways/Fruit/";
        Enter("member");
        OpenPlace("Tree");
        Tap(fruit + "Ripe/Pick");
        PlayUntil(() => Shown(fruit + "Unripe/Why") != null, "grey button");
        Assert.Null(Shown(fruit + "Ripe/Pick"));
    }

    // Guild staff start the tree's growth, and any member can speed it up with gold.
    [Fact]
    public void The_tree_grows_and_is_hurried_with_gold()
    {
        const string growth = Function + "Growth/Ask/", popup = "GuildTreeDonatePopup/Window/Gift/";
        Enter("bid-day");
        Server.Store.Use(tx => Larkfield.LocalWorld.Guilds.Guild(tx.GetPlayer(UserSeq))!.Level = 2);
        Guilds.loadGuildInfo(null, loadMember: false);
        OpenPlace("Tree");
        Tap(Function + "GrowthTab");
        Tap(growth + "Resting/Grow");
        Picture("tree-question");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Guilds.getGuildTreeInfo().LEVEL_UP_STATUS == "Y", "growth");
        Play(1);
        Picture("tree-growing");
        var end = Guilds.getGuildTreeInfo().LEVEL_UP_TIME;
        Tap(growth + "Growing/Hurry");
        Tap(popup + "More");
        Picture("tree-donation");
        Tap(popup + "Give");
        PlayUntil(() => Guilds.getGuildTreeInfo().LEVEL_UP_TIME == end.AddMinutes(-20), "time saved");
        Play(0.6);
        Assert.Null(Shown("GuildTreeDonatePopup"));   // or the next press of Enter would donate again
        Picture("tree-hurried");
    }

    [Fact]
    public void The_guild_goes_to_war_from_its_own_page()
    {
        Enter("siege-day");
        OpenPlace("Castle");
        PlayUntil(() => Guilds.GetMySiegeInfo() != null, "entry");
        Play(0.6);
        Picture("siege-admitted");
        Tap("UI Root (GuildSiege)/Top/Back");
        Picture("guild-places");
        Tap(Info + "Right/Places/Entries/War");
        Play(1);
        Picture("guild-war");
        Tap("UI Root (PVP2)/RealmTab");
        Play(0.6);
        Picture("realm-battle");
        Tap("UI Root (PVP2)/Realm/Ask/Apply");
        PlayUntil(() => Server.Store.Use(tx => Larkfield.LocalWorld.Guilds.Guild(tx.GetPlayer(UserSeq))!.RealmBattleAt > 0), "application");
    }

    [Fact]
    public void The_tree_stands_in_the_guilds_town()
    {
        Enter("lord");
        MainDataManager.userInfoMgr!.EnterGuild(false, null);
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN" && IsInField, "town");
        ServerHero.Warp(new(new(1, 0, 6), MathF.PI / 2));
        Play(3);
        Picture("tree-town");
        Server.Store.Use(tx => Larkfield.LocalWorld.Guilds.Guild(tx.GetPlayer(UserSeq))!.GrowTree(0));
        Play(0.5);
        Server.Store.Use(tx => { Larkfield.LocalWorld.Guilds.Guild(tx.GetPlayer(UserSeq))!.UpdateTree(); return 0; });
        PlayUntil(() => Guilds.getGuildTreeInfo().TREE_LEVEL == 2, "growth");
        Play(1);
        Picture("tree-grown");
        const int Tree = 3021;
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(Tree));
        PlayUntil(() => Shown(Function + "Care") != null, "care for the tree");
        Play(1);
        Tap(Function + "KingTab");
        Picture("king-open");
    }
}
