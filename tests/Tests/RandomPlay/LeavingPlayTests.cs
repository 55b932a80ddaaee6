using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Goes into every kind of fight, opens quest scenes and screens there, and leaves at a random moment, also while
/// the stage is still loading: by the exit button, with the back key, by a change of field, by victory or death. Nothing may
/// then cover the field for good. Also sets off by the great lark, portals and errands, and asks for matches and stages. Amid
/// the story, the server refuses many of them, and the player must be able to go on. ./test begins only at the end of the
/// story and near its beginning; for longer runs, set LEAVING_SEEDS (first..last) and LEAVING_STATES (a list).</summary>
[Takes(seconds: 50)]
public sealed class LeavingPlayTests : RandomPlayTest
{
    const string Exit = "UI_Default_Battle/UI Root (Battle)/BattleMode/TopRight/Exit", Yes = "ExitStagePopup/Body/Window/Ok";

    const int Town = 1001, Meadow = 1002;

    // How long the player waits before he does something else, in seconds.
    static readonly double[] pauses = [0, 0, 0.05, 0.1, 0.2, 0.4, 0.8, 1.5, 4];

    Random random = new();

    // The player is also sent into the stages of matches without a match, and sees quest scenes while a boss enters.
    protected override bool IsExpected(string error) => error is "Matched is null" or "Pvp Info is null" or "No Scene Loading";

    public static IEnumerable<TheoryDataRow<string, int>> Runs()
        => from state in (Environment.GetEnvironmentVariable("LEAVING_STATES") ?? "veteran,quest:1002").Split(',')
           from seed in Seeds("LEAVING_SEEDS")
           select new TheoryDataRow<string, int>(state, seed);

    [Theory]
    [MemberData(nameof(Runs))]
    public void Whoever_leaves_a_fight_or_a_scene_at_any_moment_sees_the_field(string state, int seed)
    {
        random = new(seed);
        Begin(state, seed);
        GoHome();
        var stages = Shuffle(AllRows<rk.Stage>().Where(IsOpen).GroupBy(stage => stage.STAGE_TYPE).Select(kind => Shuffle(kind)[0]));
        var movies = AllRows<rk.Scene>().Where(scene => scene.TYPE == "SCENE").Select(scene => scene.SCENE_IDX).ToHashSet();
        var scenes = Shuffle(AllRows<rk.Quest>().SelectMany(ScenesOf)).ToLookup(scene => movies.Contains(scene.Scene));
        var (films, talks) = (scenes[true].ToList(), scenes[false].ToList());
        var matches = Shuffle([.. AllRows<rk.Dungeon>().Select(row => ("DUNGEON", row.DUNGEON_IDX)),
            .. AllRows<rk.Raid>().Select(row => ("RAID", row.RAID_IDX)), .. AllRows<rk.Pvp>().Select(row => ("PVP", row.PVP_IDX))]);
        for (var i = 0; i < talks.Count; i++)
        {
            if (i % 4 == 0)
                Join(matches[i / 4 % matches.Count]);
            else if (i % 4 == 2)
                SetOff(i / 4 % 5);
            else
                Enter(stages[i % stages.Count].STAGE_IDX);
            Wait();
            // In the first half, whoever is refused must be able to go on by himself: `Leave` may move him to another field, which
            // would free him. In the second half, he leaves also flights and walks at any moment.
            if (i % 2 == 0 && i < talks.Count / 2 && !GoHome())
                break;
            if (i % 8 == 2)
                OpenScreen();
            else
                Open(i % 2 == 1 ? films[i / 2 % films.Count] : talks[i]);
            Wait();
            Leave(stages);
            Wait();
            if (!GoHome())
                break;
            CheckView();
        }
        AssertNoFaults();
    }

    List<T> AllRows<T>() where T : class, new() => Server.Store.Use(tx => tx.Tables.All<T>().ToList());

    List<T> Shuffle<T>(IEnumerable<T> all) => [.. all.OrderBy(_ => random.Next())];

    static IEnumerable<(rk.Quest Step, string Kind, int Scene)> ScenesOf(rk.Quest step)
        => new[] { (step, "START", step.START_SCENE_IDX), (step, "TUTORIAL", step.TUTORIAL_SCENE_IDX), (step, "END", step.END_SCENE_IDX) }
            .Where(scene => scene.Item3 > 0);

    void Wait() => PlayOn(pauses[random.Next(pauses.Length)], isDisturbed: false);

    // Plays until the condition is true, but doesn't insist on it. A quest's scene may hold up a change of field.
    void WaitFor(Func<bool> isSo, double seconds)
    {
        const double Step = 0.05;
        for (; seconds > 0 && !isSo(); seconds -= Step)
            PlayOn(Step, isDisturbed: false);
    }

    void Enter(int stage)
    {
        Tell($"enters {stage}");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        if (random.Next(3) > 0)
            WaitFor(() => IsIn(stage), 10);
    }

    bool IsIn(int stage) => IsInField && ServerHero.Field.Stage.Idx == stage;

    bool IsOpen(rk.Stage stage) => Server.Store.Use(tx => tx.GetPlayer(UserSeq).HasOpened("MAP", stage.STAGE_IDX));

    // Goes from the town into a real match, unless the server refuses it. The server simulates the other players.
    void Join((string Type, int Idx) match)
    {
        Enter(Town);
        WaitFor(() => IsIn(Town), 10);
        Tell($"joins the match {match}");
        MainDataManager.matchMgr!.MatchBegin(match.Type, match.Idx, isDirect: match.Type != "PVP");
        PlayOn(0.5, isDisturbed: false);
        if (!Server.Store.Use(tx => tx.GetPlayer(UserSeq) is var player
            && (player.Match() != null || player.IsWaitingFor(match.Type, match.Idx))))
            return;
        WaitFor(() => KBattleScript.CurrentStageIdx != Town, 20);
        if (random.Next(3) > 0)
            WaitFor(() => IsInField, 10);
    }

    // Sets off for a place or an errand that the story may not have opened yet.
    void SetOff(int way)
    {
        switch (way)
        {
            case 0 or 1:
                Travel(Town, "NPC_PEGASUS", isClick: way == 1);
                break;
            case 2:
                Travel(Meadow, "PORTAL", isClick: random.Next(2) == 0);
                break;
            case 3:
                TakeErrand();
                break;
            default:
                var stage = Shuffle(AllRows<rk.Stage>())[0];
                var isWarp = random.Next(2) == 0;
                Tell($"{(isWarp ? "warps to" : "asks for")} the stage {stage.STAGE_IDX}");
                if (isWarp)
                    MainDataManager.userInfoMgr!.WarpTo(stage.STAGE_IDX, npc_idx: 0, mob_idx: 0, target_seq: 0, () => { });
                else
                    MainDataManager.userInfoMgr!.EnterField(stage, null, ignoreMenuChecker: false, 0);
                break;
        }
    }

    // Lets the great lark or a portal take the hero away: by a click on it, or by the bare request, because the client may not
    // know why the server will refuse it.
    void Travel(int from, string kind, bool isClick)
    {
        Enter(from);
        WaitFor(() => IsIn(from), 10);
        if (!IsIn(from))
            return;
        var stand = Shuffle(ServerHero.Field.Stage.Npcs.Where(stand => stand.Npc.NPC_TYPE == kind))[0];
        ServerHero.Place(stand.Spot.Position, 0);
        PlayOn(0.5, isDisturbed: false);
        Tell($"{(isClick ? "clicks on" : "asks for")} {stand.Npc.NPC_NAME} in {from}");
        var level = Server.Battles.Content!.Stages[stand.Npc.STAGE_IDX].Row.FIELD_NAME;
        if (isClick)
            PopupManager.showNpcPopup(stand.Npc);
        else
            KBattleScript.s_instance.OrNull()?.Send(kind == "PORTAL"
                ? new vq.CMsgMoveZone { LEVEL_NAME = level, SPOT_NAME = stand.Npc.SPOT_NAME }
                : new vq.CMsgFlyStart { PREFAB_NAME = stand.Npc.PREFAB_NAME });
    }

    // Accepts an errand, and lets one of the quests lead the hero.
    void TakeErrand()
    {
        var errand = Shuffle(AllRows<rk.Quest>().Where(step => step is { QUEST_ORDER: 1, QUEST_TYPE: "SUB" or "REPEAT" }))[0];
        Tell($"wants the errand {errand.QUEST_IDX}");
        MainDataManager.questMgr!.receiveQuest(errand, null);
        PlayOn(0.5, isDisturbed: false);
        if (Shuffle(World.FindComponents<DefaultQuestController>()).FirstOrDefault() is { } slot)
        {
            Tell($"follows the quest {slot.main_quest?.QUEST_IDX}");
            slot.dododo();
        }
    }

    void OpenScreen()
    {
        if (random.Next(2) == 0)
        {
            var screen = Shuffle(EveryScreenTests.Screens)[0];
            Tell($"opens {screen}");
            MainSceneItem.LoadScenes(screen, true, null, true);
            return;
        }
        Tell("summons things");
        PopupManager.showPopup("SummonResultPopup", isFirst: true).OrNull()?.GetComponent<SummonHandler>().OrNull()
            ?.setData([.. MainDataManager.itemMgr!.getCrystalList().Take(10)]);
    }

    void Open((rk.Quest Step, string Kind, int Scene) scene)
    {
        Tell($"sees the scene {scene.Scene} ({scene.Kind})");
        var quest = new rk.UserQuest { QUEST_IDX = scene.Step.QUEST_IDX, QUEST_ORDER = scene.Step.QUEST_ORDER };
        NewQuestSceneManager.ResetQuestScene(quest);
        NewQuestSceneManager.SetQuestScene(quest, scene.Scene, () => { }, scene.Kind);
    }

    void Leave(List<rk.Stage> stages)
    {
        switch (random.Next(10))
        {
            case 0 or 1 when Shown(Exit) is { } exit:
                Tell("exit button" + RandomPlayer.Tap(RandomPlayer.CenterOf(exit)));
                SayYes();
                break;
            case 2 or 3:
                Tell(RoadHome.PressBack());
                SayYes();
                break;
            case 4:
                Tell("wins");
                Sweep();
                break;
            // Who dies in a dungeon without a match isn't told that it is over.
            case 5 when IsInField && (ServerHero.Field.Stage.HasChannels || IsInMatch):
                Tell("dies");
                Kill();
                break;
            default:
                Enter(stages[random.Next(stages.Count)].STAGE_IDX);
                break;
        }
    }

    bool IsInMatch => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Match() is { IsOver: false, HasBegun: true });

    void SayYes()
    {
        PlayOn(0.3, isDisturbed: false);
        if (Shown(Yes) is { } yes)
            Tell("leaves" + RandomPlayer.Tap(RandomPlayer.CenterOf(yes)));
    }

    void Sweep()
    {
        if (Server.Battles.HeroOf(UserSeq) is { IsLoading: false } hero)
            foreach (var foe in hero.Field.Units.Where(hero.CanAttack).ToList())
                foe.Lose(foe.Hp, hero);
    }
}
