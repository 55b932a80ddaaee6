using System.Diagnostics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Quests;

/// <summary>Plays quest after quest as a person does, with lantern dolls for company: by clicks on what is on show, in
/// fights with the HUD's auto button. Nothing is set or felled by the test.</summary>
public abstract class StoryPlayTest : QuestPlayTest
{
    readonly FieldTime time = new();
    readonly CompanyClicks company = new();
    readonly FightNotes fights = new();
    readonly Stopwatch watch = Stopwatch.StartNew();
    readonly List<string> journal = [];
    DateTimeOffset begun;
    int idle;

    protected StoryPlayTest() => begun = time.GetUtcNow();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };

    protected override void OnWorldStep()
    {
        time.Advance();
        fights.Watch(Server.Battles.HeroOf(UserSeq));
    }

    protected override string TellFights() => fights.Tell();

    static rk.QuestCondition? Wanted(int quest)
        => Slot(quest).OrNull()?.quest_info?.CONDITIONS.Find(row => !row.CHECK_CONDITION);

    // Where a match is fought to its end, without quests in the corner.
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
        if (IsInMode && Shown("RebirthPopup") == null)
        {
            Fight();
            return true;
        }
        if (Shown("UI_Raid") != null && Saved(quest).Status == QuestLog.Done)
        {
            PressBack();   // won, and back from the stage on the page of its mode
            return true;
        }
        // The back key would call a match off. Another screen may still be loading, or isn't what the step wants.
        return !MainSceneItem.IsHome() && wanted?.CONDITION_TYPE switch
        {
            null or "FORGED" or "EQUIPPED" or "GAVE_GIFTS" or "SUB_QUEST_HAVE" => false,
            "STAGE" when Shown("UI_Raid") != null => true,
            "PVP_SCORED" when Shown("UI_PVP2") != null => true,
            _ => ++idle % 4 > 0,
        };
    }

    // A touch on the stage's goal sends the hero there, to fight for it. The auto button fights what is near.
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

    /// <summary>The program ends in the middle of everything, and the world with it. The next one goes on with one
    /// click.</summary>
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

    /// <summary>Plays a quest to its reward, and writes down what it took. There is time for a boss to win a few times.</summary>
    protected void PlayQuest(int quest, int order = 0, double seconds = 1800)
    {
        PlayStory(quest, order, seconds);
        Write(quest.ToString());
    }

    protected void Write(string what)
    {
        var (level, gold) = Server.Store.Use(tx => (tx.GetPlayer(UserSeq).MainHero!.Level, tx.GetPlayer(UserSeq).Balance("GLD")));
        var now = time.GetUtcNow();
        WriteLine($"{what}\tlevel {level}\t{(now - begun).TotalSeconds:0} s of the game\t{watch.Elapsed.TotalSeconds:0} s"
            + $"\tgold {gold}\t{fights.Tell()}");
        begun = now;
        watch.Restart();
    }

    /// <summary>The world's objects are among these: it runs in the same process.</summary>
    protected double WriteHeap()
    {
        SharedFiles.ForgetDecoded();
        Bundles.ReleaseUnused();   // pictures that were never drawn still have their pixels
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
