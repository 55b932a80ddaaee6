using Larkfield.LocalWorld;

namespace Larkfield.Tests.Quests;

/// <summary>Tests cut scenes, movies and state machines that are opened by quests.</summary>
public class CutSceneTests : QuestPlayTest
{
    bool IsHeldByServer => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<MatchHolds>().SceneUntil > 0);

    void AssertAllIsAsBefore()
    {
        Play(1.5);
        Assert.Equal((false, 0), (IsHeldByServer, KBattleScript.cutsceneCount));
        Assert.True(World.Find("Main Camera").Alive());
        Assert.All(World.FindComponents<UIOnOff>().Where(part => part.Object.Name is "Field" or "BattleMode" or "02_MiniMap"),
            part => Assert.Equal(1, part.GetComponent<Panel>()!.alpha));
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    // The player can skip a cut scene with the button or the back key, or watch it to its end. Even if two of these
    // happen together, the quest must continue only once.
    [Fact]
    public void A_cut_scene_waits_for_its_heroes_and_can_be_skipped()
    {
        Enter("night:5");
        PlayUntil(() => World.FindComponents<CutSceneManager>().Any(), "cut scene");
        var scene = World.FindComponents<CutSceneManager>().First();
        Assert.True(IsHeldByServer);
        PlayUntil(() => scene.GetComponent<ClipPlayer>()!.IsPlaying, "its beginning");
        Assert.Equal(0, scene.loading_cnt);
        Play(2);
        Click("Skip");
        scene.OrNull()?.EndCutScene();
        PlayUntil(() => Saved(1000).Order == 6, "next step", 20);
        PlayUntil(() => World.FindComponents<QuestDialogueController>().Any(), "next scene", 20);
        Play(1);
        Hold(Key.Escape, 0.05);
        AssertAllIsAsBefore();
        Assert.Equal((6, "OPEN"), Saved(1000));
    }

    static bool IsMusicHeard => SoundOutput.Sounds.Any(sound => sound.group is { Name: "TownMusic_Loop" } && !sound.IsPaused);

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_movie_ends_with_a_click_and_a_missing_one_at_once(bool isThere)
    {
        Enter("town");
        var files = VLAssetBundleManager.ResourceStreamFileInfo;
        var movie = files["BrokenSong.movie"];
        if (!isThere)
            files.Remove(movie.name!);
        var isOver = false;
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1000, QUEST_ORDER = 6 }, 21007, () => isOver = true, "END");
        if (isThere)
        {
            PlayUntil(() => World.FindComponents<MovieScreen>().Any(), "picture");
            Assert.True(IsHeldByServer);
            // This click comes too early to skip the movie.
            ClickAt(new(640, 360));
            Play(3.5);
            Assert.False(isOver || IsMusicHeard);   // The field's music is silent, because the movie has its own.
            ClickAt(new(640, 360));
        }
        PlayUntil(() => isOver, "end", 3);
        Assert.True(IsMusicHeard);
        files[movie.name!] = movie;
        AssertAllIsAsBefore();
    }

    // The flowers count for both.
    [Fact]
    public void The_story_s_movie_goes_on_when_an_errand_ends_with_the_same_flower()
    {
        const int Story = 1012, Errand = 20503, Flower = 2020, Morning = 1005, Wanted = 3;
        Enter($"quest:{Story}:3");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Held[Errand]
            = new() { QuestIdx = Errand, Type = "RANDOM", StartedAt = tx.Now });
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Morning)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Morning && Slot(Errand).Alive(), "flowers");
        Play(1);
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Gathered(Flower, Morning)));
        PlayUntil(() => World.FindComponents<MovieScreen>().Any(), "movie", 10);
        var movie = World.FindComponents<MovieScreen>().First();
        Play(movie.player!.Length - 1);
        Assert.True(movie.Alive() && movie.IsPlaying);
        PlayUntil(() => Saved(Story).Order == 4 && Shown("QuestInfo/Window/Done/Take") != null, "end of both", 10);
    }

    [Fact]
    public void The_title_has_its_own_music_also_after_a_movie_was_left_for_it()
    {
        Enter("town");
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1000, QUEST_ORDER = 6 }, 21007, () => { }, "END");
        PlayUntil(() => World.FindComponents<MovieScreen>().Any(), "picture");
        Play(1);
        VLSceneManager.LoadPatchScene();
        Until(() => !MapSettingController.instance.Alive() && World.FindComponent<Playlist>().OrNull()?.Current != null, "music");
        Assert.Empty(World.FindComponents<MovieScreen>());
        Assert.Equal("Theme", Assert.Single(SoundOutput.Sounds, sound => sound.bus == "Music" && !sound.IsPaused).Clip.Name);
    }

    // A quest scene can also be a state machine. This one loads a hero, lets him cheer, and ends.
    [Fact]
    public void A_state_machine_runs_a_scene_of_its_own()
    {
        Enter("town");
        var units = KBattleScript.s_instance!.broot!.Object.Children.Count;
        var shelf = new SceneObject("Shelf");
        shelf.SetActive(false);
        var scene = new SceneObject("Machine", shelf);
        var stagehand = scene.AddComponent<QuestStagehandController>();
        SceneObject Step(string name) => new(name, scene);
        var hero = Step("1").AddComponent<HeroLoader>();
        (hero.ID, hero.HERO_ID) = ("A", "DODAM");
        var emotion = Step("2").AddComponent<HeroEmotionSetter>();
        (emotion.ID, emotion.EMOTION) = ("A", "Emotion_4");
        var pause = Step("3").AddComponent<ShutterController>();
        pause.delayTime = 0.5f;
        var machine = scene.AddComponent<StateMachine>();
        var lines = new DialogueGroupAction { DIALOGUE_KEY = "D_OKILAMP" };
        machine.states =
        [
            new()
            {
                name = "Wait", actions = [lines, new MyUnitDisplayAction { hide = true }], next = [new() { on = "go", to = "Play" }],
            },
            new()
            {
                name = "Play",
                actions =
                [
                    new CallAction { target = stagehand, method = "LoadHero", argument = hero },
                    new CallAction { target = stagehand, method = "HeroEmotion", argument = emotion },
                    new CallAction { target = stagehand, method = "DelayNext", argument = pause },
                ],
                next = [new() { to = "Rest" }],
            },
            new() { name = "Rest" },
        ];
        PopupManager._showPopup(scene, scene.Name, true);
        Play(0.5);
        Assert.Equal((5, "Wait"), (lines.dialogue_list.Count, machine.CurrentState));
        machine.SendEvent("go");
        Play(0.2);
        Assert.Equal("Rest", machine.CurrentState);
        Assert.Single(stagehand.new_list);
        PlayUntil(() => stagehand.idx == 2, "last step", 5);
        stagehand.NextScene();
        Assert.False(scene.Alive());
        Play(0.5);
        Assert.Equal(units, KBattleScript.s_instance.broot.Object.Children.Count);
        AssertAllIsAsBefore();
    }
}
