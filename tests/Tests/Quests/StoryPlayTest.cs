using System.Diagnostics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Quests;

/// <summary>The base class of tests that play many quests in a row like a real player: with clicks on visible controls,
/// the HUD's auto button in fights, and dolls as companions. The test itself never changes the game's state.</summary>
public abstract class StoryPlayTest : QuestPlayTest
{
    readonly CompanyClicks company = new();
    readonly FightNotes fights = new();
    readonly Stopwatch watch = Stopwatch.StartNew();
    readonly List<string> journal = [];
    DateTimeOffset begun;
    int idle;

    /// <summary>The server's clock.</summary>
    protected FieldTime WorldTime { get; } = new();

    protected StoryPlayTest() => begun = WorldTime.GetUtcNow();

    protected override bool HasGearLesson => true;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = WorldTime, HasTownsfolk = true };

    protected override void OnWorldStep()
    {
        WorldTime.Advance();
        fights.Watch(Server.Battles.HeroOf(UserSeq));
    }

    protected override string TellFights() => fights.Tell();

    static rk.QuestCondition? Wanted(int quest)
        => Slot(quest).OrNull()?.quest_info?.CONDITIONS.Find(row => !row.CHECK_CONDITION);

    const int KingsDungeon = 1405;

    // Whether the hero is in a dungeon, raid, trial or arena, where the game shows no quest list.
    bool IsInMode => ServerHero.Field.Stage.Idx is > 1100 and < 1300 or 1302;

    protected override bool UseFeature(int quest)
    {
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy)
            || World.FindComponents<TutorialItemController>().Any(step => step.Object.ActiveInHierarchy && step.newGo.Alive()))
            return false;
        var wanted = Wanted(quest);
        if (company.For(wanted).Concat(DawnClicks.For(wanted)).FirstOrDefault(thing => thing.Alive()) is { } next)
        {
            idle = 0;
            ClickOn(next);
            return true;
        }
        if (ServerHero.Field.Stage.Idx == KingsDungeon && Saved(quest).Status == QuestLog.Done)
        {
            ClickFirst(Shown("ExitStagePopup/Body/Window/Ok"), Shown("UI_Default_Battle/UI Root (Battle)/BattleMode/TopRight/Exit"));
            return true;   // The errand only sends him there, and its reward waits outside.
        }
        if (IsInMode && Shown("RebirthPopup") == null)
        {
            Fight();
            return true;
        }
        if ((Shown("UI_Raid") != null || Shown("UI_PVP2") != null) && Saved(quest).Status == QuestLog.Done)
        {
            PressBack();   // Leave the screen that has opened after the match.
            return true;
        }
        // Stay on a screen for a while, because it may still be loading or waiting for a match.
        return !MainSceneItem.IsHome() && wanted?.CONDITION_TYPE switch
        {
            null or "FORGED" or "EQUIPPED" or "GAVE_GIFTS" or "SUB_QUEST_HAVE" => false,
            "STAGE" when Shown("UI_Raid") != null => true,
            "PVP_SCORED" when Shown("UI_PVP2") != null => true,
            _ => ++idle % 4 > 0,
        };
    }

    // Sends the hero to the stage's goal to fight. If he already fights, or there is no goal, turns on the automatic
    // attack.
    static void Fight()
    {
        if (KBattleScript.s_instance!.IsAutoTracking())
            return;
        var goal = World.FindComponents<XUIStageGoal>()
            .FirstOrDefault(goal => (goal.GetComponent<DataMapper>().OrNull()?.data as rk.GoalInfo)?.GOAL_STATUS == "CURRENT");
        if (goal.Alive() && KBattleScript.IsNullOrDead(Hero.target))
            ClickOn(goal.Object);
        else if (DawnClicks.FullAuto() is { } auto)
            ClickOn(auto);
    }

    /// <summary>Restarts the client and the server as after a crash, and enters the game again.</summary>
    protected void StartAgain()
    {
        StartProgram();
        Outside.Restart();
        PlayIn(Server);
        Scenes.Load("Splash");
        UntilWorldIsChosen();
        Click("ServerScript/UI/Login/World/Enter");
        PlayBothSides();
    }

    /// <summary>Plays a quest until its reward is collected, and records statistics. The time limit allows for losing
    /// to a boss a few times.</summary>
    protected void PlayQuest(int quest, int order = 0, double seconds = 1800)
    {
        PlayStory(quest, order, seconds);
        Write(quest.ToString());
    }

    protected void Write(string what)
    {
        var (level, gold) = Server.Store.Use(tx => (tx.GetPlayer(UserSeq).MainHero!.Level, tx.GetPlayer(UserSeq).Balance("GLD")));
        var now = WorldTime.GetUtcNow();
        WriteLine($"{what}\tlevel {level}\t{(now - begun).TotalSeconds:0} s of the game\t{watch.Elapsed.TotalSeconds:0} s"
            + $"\tgold {gold}\t{fights.Tell()}");
        begun = now;
        watch.Restart();
    }

    /// <summary>Measures and records the heap size. It includes the server's objects, because the server runs in the
    /// same process.</summary>
    protected double WriteHeap()
    {
        SharedFiles.ForgetDecoded();
        Bundles.ReleaseUnused();   // Frees unused images, so that their pixels aren't counted as used memory.
        var heap = GC.GetTotalMemory(forceFullCollection: true) / 1e6;
        WriteLine($"heap\t{heap:0.0} MB");
        return heap;
    }

    void WriteLine(string line)
    {
        journal.Add(line);
        var file = Path.Combine(BuiltContent.Root, "build", "tests", GetType().Name + ".tsv");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllLines(file, journal);
    }
}
