using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Quests;

/// The second and third chapter by clicks on what is on show, with lantern dolls for company.
public sealed class CompanyRoadTests : QuestPlayTest
{
    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    /// What is to be sold.
    bool hasPicked;

    const string Result = "ModeResultPopup", Trials = "UI_Challenge2/UI Root (Challenge)/";
    const string Sale = "UI Root (Trade)/Sale/";
    const string People = "FriendsInfo/Window/", Ok = "/Body/Window/Ok";

    static rk.QuestCondition? Wanted(int quest)
        => Slot(quest).OrNull()?.quest_info?.CONDITIONS.Find(row => !row.CHECK_CONDITION);

    /// The first slot of a list on show.
    static SceneObject? InList(string grid, string? part = null)
    {
        var first = Shown(grid).OrNull()?.Children.FirstOrDefault(slot => slot.ActiveInHierarchy);
        return part == null ? first : first.OrNull()?.Find(part);
    }

    protected override bool UseFeature(int quest)
    {
        if (ServerHero.Field.Stage.Idx is > 1100 and < 1300 && Shown(Result) == null
            && Shown("InfiniteResultPopup") == null)
        {
            foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>()
                .Where(unit => unit.IsAlive && unit.Camp != ServerHero.Camp).ToList())
                foe.Lose(foe.Hp, ServerHero);
            return true;
        }
        if (Shown("MatchingResultPopup") != null || MainDataManager.matchMgr!.IsWaiting("DUNGEON", 25101)
            || MainDataManager.matchMgr!.IsWaiting("RAID", 25801))
            return true;   // the others come by themselves
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
            return false;
        var wanted = Wanted(quest);
        if (ThingsToClick(wanted?.CONDITION_TYPE, wanted?.CONDITION_IDX).FirstOrDefault(thing => thing.Alive()) is not { } next)
            return !MainSceneItem.IsHome() && wanted is { CONDITION_TYPE: not ("FORGED" or "EQUIPPED") };   // it loads
        ClickOn(next);
        return true;
    }

    /// By priority. What isn't on show is null.
    IEnumerable<SceneObject?> ThingsToClick(string? wanted, int? stage)
    {
        yield return Shown("TutorialConfirmPopup/Window/Cancel");
        yield return Shown("NormalConfirmPopup" + Ok);
        yield return Shown("NormalConfirmPopup2" + Ok);
        yield return Shown("NormalAlertPopup" + Ok);
        yield return Shown(Result + "/Buttons/Home/Button");
        yield return Shown("InfiniteResultPopup/Floor/Result/Buttons/Home/Button");
        if (wanted == "STAGE")
        {
            yield return Shown("UI_Raid/UI Root (Raid)/DungeonNormal/Ask/Idle/Match");
            yield return Shown("UI_Raid/UI Root (Raid)/RaidNormal/Ask/Idle/Match");
            yield return Shown(Trials + (stage == 1201 ? "Week/Ask/Open/Enter" : "Tower/Ask/Enter"));
            yield return stage == 1201 ? null : Shown(Trials + "Tab6");
        }
        if (wanted == "BECAME_FRIENDS")
        {
            yield return InList(People + "Asked/List/View/Grid", "Accept");
            yield return InList(People + "Search/Empty/Around/List/View/Grid", "Ask");
        }
        if (wanted == "JOINED_PARTY")
            yield return InList(People + "Party/Invite/List/View/Grid", "Invite");
        yield return Shown(People + "Close");
        foreach (var thing in wanted switch
        {
            "BREWED" => Brewing(),
            "CRYSTAL_SET" => SettingStones(),
            "FILLED_CODEX_PAGE" => [PartOf<AchievementInfoController>("Take/Button")],
            "OFFERED" => [Shown("TradeRegistConfirmPopup/Window/Ok"),
                (hasPicked = !hasPicked) ? NewestGear() : Shown(Sale + "Gear/Offer")],
            "JOINED_GUILD" => [InList("UI Root (Guild)/None/Finder/Search/Recommended/List/View/Grid", "Free/Join")],
            "ATTENDED_GUILD" => [Shown("UI Root (Guild)/Own/Home/Info/Right/Attendance/Own/Open/Attend")],
            "RETRIEVED" => [Shown("RetrievePopup/Window/Chosen/All/Gold")],
            "DONATED_TO_GUILD" => [Shown("ProductBuyPopup/Window/Ok"),
                InList("GuildDonationPopup/Window/Wares", "Give"), Shown("UI Root (Guild)/Own/Home/Info/Left/Donate")],
            "CARED_FOR_TREE" => [InList("UI Root (Function)/Care/Ways/List", "Do")],
            _ => new SceneObject?[0],
        })
            yield return thing;
    }

    /// Of the first component on show that has it.
    static SceneObject? PartOf<T>(string path) where T : Component => World.FindComponents<T>()
        .Select(owner => owner.Object.Find(path)).FirstOrDefault(part => part.Alive() && part.ActiveInHierarchy);

    /// The older sword has a crystal, and isn't for sale.
    static SceneObject? NewestGear() => World.FindComponents<DataMapper>().Where(slot => slot.Object.ActiveInHierarchy)
        .Select(slot => (slot.Object, (slot.data as rk.InvenSlot)?.USER_ITEM)).Where(slot => slot.USER_ITEM is { } ui && IsGear(ui))
        .MaxBy(slot => slot.USER_ITEM!.ITEM_SEQ).Object;

    static IEnumerable<SceneObject?> Brewing()
    {
        const string Pot = "UI_Compose/UI Root (Compose)/CRYSTAL/Anvil/Work";
        yield return Shown("AlchemyResultPopup/Window/Ok");
        if (Shown("UI_Compose") == null)
            yield break;
        var pot = Shown("UI_Compose/UI Root (Compose)/CRYSTAL").OrNull()?.GetComponent<MakeComposeParent>();
        if (Shown(Pot) != null && pot!.getSubMaterials().Count > 1)
            yield return Shown(Pot + "/Go/On");
        yield return SlotWith(ui => ui.ITEM_IDX == 10411 && !ui.IS_SELECTED_ITEM);
    }

    static IEnumerable<SceneObject?> SettingStones()
    {
        yield return SlotWith(ui => ui.ITEM_IDX == 10411);
        yield return PartOf<ItemDetailInfoController2>("Details/List/View/Sections/Sockets/Lines/SocketButton");
        yield return SlotWith(ui => ui.Row.ITEM_TYPE == "WEAPON" && ui.Row.GRADE > 1);
    }

    /// A fight that is lost costs the way, not the quest.
    [Fact]
    public void The_hunt_goes_on_after_a_revival_and_a_lost_escort_begins_again()
    {
        const int Night = 1006, Duru = 20803, Moss = 20801;
        Enter("quest:1008:3");
        PlayOn(1008, () => IsInField && ServerHero.Field.Stage.Idx == Night, "wood");
        PlayOn(1008, () => ServerHero.Target is MonsterUnit { Kind.Row.MOB_IDX: Moss }, "fight");
        ServerHero.Lose(ServerHero.Hp, Nearest(Moss));
        PlayOn(1008, () => ServerHero.IsAlive, "revival");
        PlayOn(1008, () => ServerHero.Target is MonsterUnit { Kind.Row.MOB_IDX: Moss }, "next fight");

        var duru = Nearest(Duru);
        duru.Lose(duru.Hp, Nearest(Moss));
        PlayUntil(() => Shown("NormalAlertPopup" + Ok) != null, "failure");
        Picture("escort-failed");
        PlayOn(1008, () => IsInField && Nearest(Duru) is { IsAlive: true } again && again != duru, "second try");
        Assert.Equal((3, "OPEN"), Saved(1008));
    }

    /// The inn ends the session.
    [Fact]
    public void After_a_night_at_the_inn_yesterday_is_bought_back()
    {
        const int Yesterday = 20103;
        Enter("quest:1012");
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            player.Get<QuestLog>().Accept(Yesterday);
            LocalWorld.Guilds.Found(player, "달빛모임", LocalWorld.Guild.OpenToAll);
        });
        MainDataManager.getQuestDataManager()!.loadUserQuest(null, false, true);
        PlayOn(Yesterday, () => Shown("InnPopup") != null, "inn");
        Click("InnPopup/Window/Day");
        Until(() => Shown("NetworkAlertPopup" + Ok) != null, "good morning");
        Click("NetworkAlertPopup" + Ok);
        Until(() => Shown("Patch") != null && !MainDataManager.instance.Alive(), "title");
        SignInAgain();
        PlayStory(Yesterday, 0, 100);
    }

    [Fact]
    public void Two_chapters_are_played_in_one_go()
    {
        const int First = 1005, Last = 1011;
        Enter($"quest:{First}");
        for (var quest = First; quest <= Last; quest++)
        {
            PlayStory(quest, 0, 300);
            Picture($"quest-after-{quest}");
            var (level, wanted) = Server.Store.Use(tx => (tx.GetPlayer(UserSeq).MainHero!.Level,
                QuestLog.StepOf(tx.Tables, quest + 1, 1)!.REQUIRE_LV));
            Assert.InRange(level, wanted, wanted + 1);   // monsters and dungeons give a little, too
        }
    }
}
