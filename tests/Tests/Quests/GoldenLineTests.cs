using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Quests;

/// <summary>Follows the story like a newcomer: one click on the golden line in the quest list, and then no hand on the
/// hero. He must get to where only the player can go on, alive and soon. ./test plays each step with one hero, and with all
/// three if there are monsters on the way. Set GOLDEN_LINE to "all" to play every step with all three, or to the number of a
/// quest to do so with its steps alone.</summary>
[Takes(seconds: 300)]
public sealed class GoldenLineTests : StoryPlayTest
{
    // How long a player waits for the end of a step, and of a dungeon or match, in seconds.
    const double LongestStep = 150, LongestFight = 240;

    static readonly int[] heroes = [101, 102, 103];

    // Where the hero may fall: his companions defeat the owl without him, and a lost duel counts, too.
    const int OwlOfTheNight = 1104, Duel = 1302;

    // The steps that are fought in a dungeon, raid, tower or match, with its stage.
    static readonly (int Quest, int Order, int Stage)[] fights =
        [(1005, 4, 1101), (1010, 2, 1201), (1010, 3, 1211), (1011, 2, 1103), (1014, 2, Duel), (1015, 3, 1102), (1017, 2, OwlOfTheNight)];

    static string? Wanted => Environment.GetEnvironmentVariable("GOLDEN_LINE");

    public static IEnumerable<TheoryDataRow<int, int, int>> Steps()
    {
        using var tables = new Tables(new(BuiltContent.Folder));
        var hunts = tables.All<rk.QuestCondition>().Where(row => row.CONDITION_TYPE is "MOB" or "MOB_CATEGORY")
            .Select(row => (row.QUEST_IDX, row.QUEST_ORDER)).ToHashSet();
        var steps = tables.All<rk.Quest>().Where(step => step is { QUEST_TYPE: "MAIN", OPEN_CONDITION_TYPE: not "END" })
            // In the prologue, the player must walk by hand, except in its fights.
            .Where(step => step.QUEST_IDX != Night || step.PROCESS_TYPE == "STAGE")
            .Select(step => (step.QUEST_IDX, step.QUEST_ORDER)).Order().ToList();
        return [.. from step in steps
            from hero in heroes
            where Wanted == "all" || Wanted == $"{step.QUEST_IDX}"
                || Wanted == null && (hunts.Contains(step) || heroes[steps.IndexOf(step) % heroes.Length] == hero)
            select new TheoryDataRow<int, int, int>(step.QUEST_IDX, step.QUEST_ORDER, hero)];
    }

    [Theory]
    [MemberData(nameof(Steps))]
    public void Whoever_follows_it_arrives(int quest, int order, int hero)
    {
        Enter($"{(quest == Night ? "night" : $"quest:{quest}")}:{order}:{hero}");
        WaitForTheLine(quest);
        ClickSlot(quest);
        var (step, since, nextLook) = (Saved(quest), Clock.GameTime, 0.0);
        Follow(() =>
        {
            if (Saved(quest) != step)
                (step, since) = (Saved(quest), Clock.GameTime);
            if (Clock.GameTime - since > LongestStep)
                Assert.Fail($"{quest}/{step} takes too long. {TellFights()}");
            if (!IsInField || Clock.GameTime < nextLook)
                return false;
            if (step.Status == QuestLog.RewardDone)
                return true;
            nextLook = Clock.GameTime + 1;
            // A fight may begin with a dialogue, so read those of the first step.
            return !DeclineLesson() && AsksPlayer && !(step == (order, QuestLog.Open) && TurnPage());
        }, "arrival", 3 * LongestStep);
    }

    public static IEnumerable<TheoryDataRow<int, int, int, int>> Fights()
        => from fight in fights
           from hero in heroes
           where Wanted is null or "all" || Wanted == $"{fight.Quest}"
           select new TheoryDataRow<int, int, int, int>(fight.Quest, fight.Order, fight.Stage, hero);

    [Theory]
    [MemberData(nameof(Fights))]
    public void Whom_it_has_led_into_a_fight_fights_by_himself_to_the_end(int quest, int order, int stage, int hero)
    {
        Enter($"quest:{quest}:{order}:{hero}");
        PlayOn(quest, () => Server.Battles.HeroOf(UserSeq)?.Field.Stage.Idx == stage, "fight");
        if (hero == heroes[0] && stage != Duel)
        {
            // One more click on the line, as some players make it, changes nothing.
            PlayUntil(() => IsInField, "fight");
            Play(2);
            ClickSlot(quest);
        }
        Follow(() => Saved(quest) != (order, QuestLog.Open), "end of the fight", LongestFight, mayFall: stage is OwlOfTheNight or Duel);
        Assert.True(stage != Duel || MainDataManager.getPvpDataManager()!.MY_KILL > 0, $"He hasn't fought. {TellFights()}");
    }

    // Plays without touching anything. Fails if the hero dies.
    void Follow(Func<bool> isThere, string what, double seconds, bool mayFall = false)
    {
        try
        {
            PlayUntil(() =>
            {
                if (!mayFall && IsInField && !ServerHero.IsAlive)
                    Assert.Fail($"The hero has fallen. {TellFights()}");
                return isThere();
            }, what, seconds);
        }
        catch
        {
            Picture($"golden-line-{UserSeq}");
            throw;
        }
    }

    // Waits for the quest list. Watches, reads or skips whatever the step begins with.
    void WaitForTheLine(int quest)
    {
        var busyAt = Clock.GameTime;
        PlayUntil(() =>
        {
            if (!Slot(quest).Alive() || World.FindComponents<CutSceneManager>().Any() || DeclineLesson() || TurnPage())
                busyAt = Clock.GameTime;
            return Clock.GameTime - busyAt > 1.5;
        }, "line");
    }

    // Clicks "skip" in a tutorial, or "no" if one is offered. Returns whether there was one.
    static bool DeclineLesson()
    {
        SceneObject?[] noes = [Shown("TutorialClosePopup/Panel/Window/Ok"), Shown("TutorialConfirmPopup/Window/Cancel"),
            Shown("Bubble/Skip")];
        ClickFirst(noes);
        return noes.Any(no => no.Alive());
    }

    static bool IsTalking => World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy);

    // Whether something waits for the player. The scenes of a journey through time end by themselves.
    static bool AsksPlayer => IsTalking || !MainSceneItem.IsHome()
        || PopupManager.IsFieldCovered && !World.FindComponents<WarpEndController>().Any();

    static bool TurnPage()
    {
        if (IsTalking)
            ClickAt(new(640, 400));
        return IsTalking;
    }
}
