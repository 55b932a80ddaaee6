using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Quests;

/// <summary>Follows the story through the screens that it opens like a newcomer, who clicks on what a hand points at or, if
/// there is none, on a golden button. Something must always lead him on, and not out before the work is done. The clicks of
/// each step are in its class's log.</summary>
[Takes(seconds: 280)]
public sealed class StoryScreenTests : StoryPlayTest
{
    // How long the newcomer finds nothing to click on before he is lost, in seconds. A match may take this time to begin.
    const double LongestSearch = 12;
    const double LookEvery = 0.4;
    const int MostClicks = 30, Duel = 1302;

    // This quest wants a reward of the codex, for flowers that the player has picked in another place.
    const int Flowers = 1007, Flower = 2020, OldWood = 1003;

    readonly List<string> clicks = [];

    // The starting states of players with different pasts: one owns only what the story has given him, the others have made the
    // most of it. The last one hasn't locked his gear, so that a hand could lead him to spoil it.
    const string Newcomer = "quest", Diligent = "diligent", Upgraded = "upgraded";

    public static IEnumerable<TheoryDataRow<string, int, int>> Steps()
    {
        using var tables = new Tables(new(BuiltContent.Folder));
        return
        [
            .. from past in (string[])[Newcomer, Diligent]
               from step in tables.All<rk.Quest>().OrderBy(step => step.QUEST_SEQ)
               where step is { QUEST_TYPE: "MAIN", PROCESS_TYPE: "ALL", OPEN_CONDITION_TYPE: not "END" }
               select new TheoryDataRow<string, int, int>(past, step.QUEST_IDX, step.QUEST_ORDER),
            new(Upgraded, 1015, 4), new(Upgraded, 1015, 5),
        ];
    }

    // Some steps need what the player gets in an earlier one, such as a friend. The talk before the work at the cauldron opens
    // a tutorial about it.
    static int FirstStepFor(int quest, int order) => (quest, order) switch
    {
        (1005, 3) or (1009, _) => 2,
        (1006, 2) => 1,
        _ => order,
    };

    [Theory]
    [MemberData(nameof(Steps))]
    public void A_hand_or_a_golden_button_leads_through(string past, int quest, int order) => FollowIt(past, quest, order, Sweep);

    // The party dungeon, the day dungeon and the tower must be won. A lost duel counts, too.
    [Theory]
    [InlineData(1005, 4, true)]
    [InlineData(1010, 2, true)]
    [InlineData(1010, 3, true)]
    [InlineData(1014, 2, false)]
    public void After_a_defeat_it_leads_on(int quest, int order, bool mustWin)
    {
        object? lost = null;
        var fightsAgain = false;
        FollowIt(Newcomer, quest, order, () =>
        {
            var field = ServerHero.Field;
            lost ??= field;
            fightsAgain |= lost != field && KBattleScript.s_instance!.IsLed;
            if (fightsAgain)
                Sweep();
            else if (lost == field && field.Units.FirstOrDefault(ServerHero.CanAttack) is { } foe)
                foreach (var hero in field.Heroes.Where(hero => hero.IsAlive && hero.Camp == ServerHero.Camp).ToList())
                    hero.Lose(hero.Hp, foe);
        });
        Assert.Equal((true, mustWin), (lost != null, fightsAgain));
    }

    // Follows a step of the story to its end. Calls `fight` again and again while the hero is in a dungeon, tower or match.
    // Nothing on the way may cost the player what he has put into the gear that his hero wears.
    void FollowIt(string past, int quest, int order, Action fight)
    {
        Enter($"{past}:{quest}:{FirstStepFor(quest, order)}");
        var worn = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Bag>().WornIn(tx.GetPlayer(UserSeq).MainHero!, Bag.FirstSet)
            .Select(gear => (gear.Seq, gear.Level, gear.Tier, Held: HeldBy(gear))).ToList());
        if (quest == Flowers)
            Server.Store.Use(tx =>
            {
                for (var picked = 0; picked < 3; picked++)
                    tx.GetPlayer(UserSeq).Did(new Killed(Flower, OldWood));
            });
        ClickSlot(quest);
        var (nextLook, foundAt, begun) = (0.0, Clock.GameTime, Saved(quest));
        SceneObject? last = null;
        PlayUntil(() =>
        {
            if (!IsInField || Clock.GameTime < nextLook)
                return false;
            nextLook = Clock.GameTime + LookEvery;
            var (now, isInLesson) = (Saved(quest), MainDataManager.userInfoMgr!.IS_TUTORIAL_PLAYING);
            var isOnScreen = !MainSceneItem.IsHome() || PopupManager.IsFieldCovered || isInLesson;
            if (IsTalking || isInLesson || !isOnScreen)
                foundAt = Clock.GameTime;
            if (IsTalking)
                ClickAt(new(640, 400));
            else if (!isOnScreen && IsInMode)
                fight();
            else if (!isOnScreen && (now.Order > order || now.Status != QuestLog.Open))
                return true;
            else if (!isOnScreen && !Slot(quest)!.IS_FOCUSED() && !KBattleScript.s_instance!.IsAutoTracking())
            {
                begun = now;
                ClickOn(Slot(quest)!.Object);
            }
            if (IsTalking || !isOnScreen)
                return false;

            var (next, leadsOut) = FindNext();
            // People don't click on what is just opening.
            var isStill = next.Alive() && next == last;
            last = next;
            if (next.Alive())
                foundAt = Clock.GameTime;
            if (isStill)
            {
                Assert.False(leadsOut && now == begun && !MainDataManager.questMgr!.IsStoryErrandDone, Tell("A hand leads out too early"));
                Click(next!);
            }
            Assert.True(Clock.GameTime - foundAt < LongestSearch, Tell("Nothing leads on"));
            Assert.True(clicks.Count < MostClicks, Tell("It leads round in circles"));
            return false;
        }, "end of the step", 300);
        Console.WriteLine(Tell($"{past}:{quest}:{order}"));
        Server.Store.Use(tx => Assert.All(worn, before =>
        {
            var now = tx.GetPlayer(UserSeq).Get<Bag>().Find(before.Seq);
            Assert.True(now?.Level >= before.Level && now.Tier >= before.Tier && before.Held.IsSubsetOf(HeldBy(now)));
        }));

        static HashSet<long> HeldBy(Item gear) => [.. gear.Slots.Where(slot => slot.HeldSeq != 0).Select(slot => slot.HeldSeq)];
    }

    // At level 7 the hero has one point, at level 11 two, of which the player keeps one.
    [Theory]
    [InlineData(1003, 4, false)]
    [InlineData(1006, 2, true)]
    public void Nothing_leads_out_of_the_talents_before_they_are_saved(int quest, int order, bool keepsPoint)
    {
        const string Talents = "UI Root (HeroTalent)", WayOut = Talents + "/Top/Back/Done/Hand";
        const int Sheep = 10701;
        Enter($"quest:{quest}:{order}");
        MainSceneItem.LoadScenes("UI_Hero_Talent", true, null, true);
        PlayUntil(() => Shown(Talents) != null, "talents");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(keepsPoint ? new Brewed(Sheep) : new Equipped(Sheep)));
        PlayUntil(() => StoryGoesOnController.IsStoryElsewhere, "end of the story's errand");
        ClickWithoutHand(Talents + "/Talent/Free/Open/Take");
        ClickWithoutHand(Talents + "/Save");
        if (keepsPoint)
            ClickWithoutHand("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Shown(WayOut) != null, "hand");

        void ClickWithoutHand(string path)
        {
            PlayUntil(() => Shown(path) != null, path);
            Play(1);
            Assert.Null(Shown(WayOut));
            Click(path);
        }
    }

    // The story goes on outside after the first floor, but the tower has no end.
    [Fact]
    public void Nothing_leads_out_of_the_tower_who_climbs_on_by_choice()
    {
        const string Buttons = "InfiniteResultPopup/Floor/Result/Buttons/", WayOut = Buttons + "Home/Button/Done/Hand";
        const int Mill = 1101;
        Enter("quest:1010:3");
        ClickSlot(1010);
        Press("UI Root (Challenge)/Tower/Ask/Enter");
        WinFloor();
        PlayUntil(() => Shown(WayOut) != null, "hand");
        Press(Buttons + "Next/HasNext/Button");
        Press("NormalConfirmPopup3/Body/Window/Ok");
        PlayUntil(() => Shown("InfiniteResultPopup") == null, "next floor");
        WinFloor();
        Play(1);
        Assert.Null(Shown(WayOut));
        Assert.EndsWith("Next/HasNext/Button", FindNext().Next!.Path);

        // The choice doesn't hold for his next dungeon.
        Press(Buttons + "Home/Button");
        PlayUntil(() => IsInField && !IsInMode, "way home");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Mill)));
        PlayUntil(() => IsInField && IsInMode, "dungeon");
        Assert.False(NextLead.StaysInside);

        void WinFloor() => PlayUntil(() =>
        {
            if (IsInField && IsInMode)
                Sweep();
            return Shown("InfiniteResultPopup") != null;
        }, "result", 60);

        void Press(string path)
        {
            PlayUntil(() => Shown(path) != null, path);
            Play(0.5);
            Click(path);
        }
    }

    string Tell(string what) => $"{what}. The clicks were:\n{string.Join('\n', clicks)}";

    // Returns what a newcomer clicks on next, and whether it leads him out of the screen.
    static (SceneObject? Next, bool LeadsOut) FindNext()
    {
        if (World.FindComponents<TutorialItemController>()
            .FirstOrDefault(step => step.Object.ActiveInHierarchy && step.newGo.Alive()).OrNull() is { } lesson)
            return (lesson.newGo, false);
        if (World.FindComponents<StoryHand>()
            .FirstOrDefault(hand => hand.hand.OrNull() is { ActiveInHierarchy: true }).OrNull() is { } hand)
            return (Pointers.ObjectAt(EventCamera.ToPixels(hand.hand!.Transform.ToWorld(new(-24, 20, 0)), hand.hand.Layer)),
                hand is WayBackHand or RewardHand);
        return (World.FindComponents<Button>().FirstOrDefault(button => button.isEnabled && button.Object.ActiveInHierarchy
            && button.target is Sprite face && face.spriteName.StartsWith("ButtonGold", StringComparison.Ordinal)
            && Pointers.IsInReach(button.Object)).OrNull()?.Object, false);
    }

    void Click(SceneObject next)
    {
        clicks.Add(next.Path);
        ClickOn(next);
        if (next.GetComponent<InputField>() is { value: "" })
            TypeHangul("새벽손님");
    }

    bool IsInMode => ServerHero.Field.Stage.Idx is > 1100 and < 1300 or Duel;
    static bool IsTalking => World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy);

    // Kills the monsters, because fights have tests of their own.
    void Sweep()
    {
        foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.IsAlive).ToList())
            foe.Lose(foe.Hp, ServerHero);
    }
}
