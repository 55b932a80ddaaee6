using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests setbacks in the second and third chapter of the story, such as lost fights.</summary>
public sealed class CompanyRoadTests : StoryPlayTest
{
    const string Ok = "/Body/Window/Ok";

    // Losing a fight must not end the quest. The player only has to return to the place of the hunt.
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
        // If the hero dies too, the revival dialog must replace the message about the failed escort.
        ServerHero.Lose(ServerHero.Hp, Nearest(Moss));
        PlayOn(1008, () => IsInField && Nearest(Duru) is { IsAlive: true } again && again != duru, "second try");
        Assert.Equal((3, "OPEN"), Saved(1008));
    }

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

    // The cases are a hunt, a dungeon and the tower.
    [Theory]
    [InlineData(1001, 3, 1002)]
    [InlineData(1005, 4, 1101)]
    [InlineData(1010, 3, 1211)]
    public void Whoever_is_cut_off_in_a_quest_goes_on_with_it(int quest, int order, int stage)
    {
        Enter($"quest:{quest}:{order}");
        PlayOn(quest, () => IsInField && ServerHero.Field.Stage.Idx == stage && ServerHero.Target is { IsAlive: true }, "fight");
        StartAgain();
        Picture($"again-{quest}");
        PlayStory(quest, 0, 400);
    }

    // The monsters that he has beaten are back in the wood. The line then has to lead to them again, after a single click.
    [Theory]
    [InlineData("door", 0)]
    [InlineData("companion", 0)]
    [InlineData("restart", 3)]
    public void Whoever_leaves_an_escort_halfway_is_led_through_it_again(string way, int crows)
    {
        const int Quest = 1008, Escort = 3, Town = 1001;
        Enter($"quest:{Quest}:{Escort}");
        PlayOn(Quest, () => Count("MOB_이끼뿔") == 2 && Count("MOB_밤까마귀") == crows, "half of the way");
        if (way == "restart")
            StartAgain();
        else if (way == "companion")
            FollowFriendTo(Town);
        else
        {
            Click(Root + "BattleMode/TopRight/Exit");
            Play(0.5);
            Click("ExitStagePopup" + Ok);
        }
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Town, "town");
        Play(2);
        ClickSlot(Quest);
        PlayUntil(() =>
        {
            if (World.FindComponents<QuestDialogueController>().Any(talk => talk.Object.ActiveInHierarchy))
                ClickAt(new(640, 400));
            return Saved(Quest).Order > Escort;
        }, "end of the way", 150);

        int Count(string what) => Server.Store.Use(tx
            => tx.GetPlayer(UserSeq).Get<QuestLog>().Held[Quest].Counts.GetValueOrDefault(what));
    }

    void FollowFriendTo(int stage)
    {
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(friend).GoOnline();
            tx.GetPlayer(friend).Admit(stage);
            Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)), tx.GetPlayer(friend));
        });
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        PlayUntil(() => Button().Alive(), "companion");
        ClickOn(Button()!);

        static SceneObject? Button() => World.FindComponents<PartyUserController>()
            .Select(row => row.Object.Find("Others/OutOfModes/Follow"))
            .FirstOrDefault(button => button.Alive() && button.ActiveInHierarchy);
    }
}
