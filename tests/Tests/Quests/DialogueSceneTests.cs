using Larkfield.LocalWorld;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Quests;

/// <summary>Tests dialogue scenes of quests in the running game, with the real content.</summary>
public class DialogueSceneTests : PicturedPlayTest
{
    static Typewriter? Reader => World.FindComponents<Typewriter>().FirstOrDefault();
    static string Line => Reader.OrNull()?.Object.GetComponent<Label>().OrNull()?.text ?? "";

    // The names of the HUD's parts, each with its opacity.
    static string[] HudParts => [.. World.FindComponents<UIOnOff>().Where(part => part.GetComponent<Panel>().Alive())
        .Select(part => $"{part.Object.Name} {part.GetComponent<Panel>()!.alpha}")];

    static float Music => AudioMixer.Default!.Effect("Music").Factor;

    bool IsHeldByServer => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<MatchHolds>().SceneUntil > 0);

    [Fact]
    public void A_dialogue_is_read_tap_by_tap_and_leaves_all_as_it_was()
    {
        Enter("town");
        var (parts, objects, music) = (HudParts, World.FindComponents<Component>().Count(), Music);
        var scene = PopupManager.showQuestScene("Talk_OkiGreets", true)!;
        PlayUntil(() => Reader is { IsTyping: true }, "first line");
        Assert.True(IsHeldByServer);
        Assert.Equal(1, KBattleScript.cutsceneCount);
        Assert.All(HudParts, part => Assert.EndsWith(" 0", part));

        var first = Line;
        Tap();
        // The first tap doesn't continue the dialogue. It only shows the rest of the line.
        Assert.Equal((first, false), (Line, Reader!.IsTyping));
        Play(0.5);
        Picture("story-first");
        Assert.InRange(Music / music, 0.2, 0.5);   // The music is quieter during dialogues.
        for (var taps = 0; scene.Alive(); taps++)
        {
            Assert.True(taps < 12);
            Tap();
            if (Line == "제가 아침을 찾아올게요.")
                Picture("story-hero");
        }

        Play(1);
        Picture("story-after");
        Assert.False(IsHeldByServer);
        Assert.Equal(0, KBattleScript.cutsceneCount);
        Assert.True(World.Find("Main Camera").Alive());
        Assert.Equal(parts, HudParts);
        Assert.Equal(music, Music, 0.01f);
        Assert.InRange(World.FindComponents<Component>().Count(), objects - 20, objects + 20);
    }

    // A player who still attacks when the last monster has fallen must not miss the first lines, nor one who has pressed the
    // back key once too often to close a screen the whole dialogue.
    [Fact]
    public void Keys_count_only_after_a_short_rest()
    {
        Enter("town");
        var scene = PopupManager.showQuestScene("Talk_OkiGreets", true)!;
        PressBack();
        PlayUntil(() => Reader is { IsTyping: true }, "first line");
        PressBack();
        var first = Line;
        for (var press = 0; press < 5; press++)
        {
            Hold(Key.Space, 0.1);
            Play(0.3);
        }
        Assert.Equal(first, Line);
        Play(0.4);
        Hold(Key.Space, 0.1);
        Assert.NotEqual(first, Line);
        PressBack();
        Assert.False(scene.Alive());
    }

    [Fact]
    public void The_map_makes_way_for_a_dialogue()
    {
        Enter("town");
        Click("MiniMap/Picture");
        Play(0.5);
        Assert.NotNull(WorldmapStageController.GetStage());
        PopupManager.showQuestScene("Talk_OkiGreets", true);
        PlayUntil(() => Reader is { IsTyping: true }, "first line");
        Assert.Null(WorldmapStageController.GetStage());
        Picture("story-after-map");
    }

    // Checks every dialogue of the quests: it opens, its lines fit into the window, and tapping leads to its end.
    [Fact]
    public void Every_talk_of_the_story_can_be_read_to_its_end()
    {
        Enter("town");
        var talks = Talks().ToList();
        Assert.InRange(talks.Count, 20, 100);
        foreach (var row in talks)
        {
            var scene = PopupManager.showQuestScene(row.RESOURCE_NAME!, true)!;
            PlayUntil(() => Reader != null, row.RESOURCE_NAME!);
            for (var taps = 0; scene.Alive(); taps++)
            {
                Assert.True(taps < 14, row.RESOURCE_NAME);
                Reader.OrNull()?.Finish();
                Step(1, 0.01);
                CheckShow();
                Tap();
            }
        }
        Assert.Equal(0, KBattleScript.cutsceneCount);
    }

    // In a cut scene, the next camera is created before the previous one is destroyed. Both change the hero's layers,
    // which must be restored in the end.
    [Fact]
    public void Heroes_are_back_after_a_scene_of_several_cameras()
    {
        Enter("town");
        var hero = KBattleScript.getSelectedUnitObject()!.mgoUnit.rt!.Object;
        var before = LayersBelow(hero);
        SceneObject? last = null;
        foreach (var name in (string[])["First", "Second", "Third"])
        {
            var camera = new SceneObject(name);
            camera.AddComponent<HeroOutOfSight>();
            last.OrNull()?.Destroy();
            last = camera;
            Assert.All(LayersBelow(hero), layer => Assert.Equal(Layers.Find("Hero"), layer));
        }
        last!.Destroy();
        Assert.Equal(before, LayersBelow(hero));

        static List<int> LayersBelow(SceneObject part) => [part.Layer, .. part.Children.SelectMany(LayersBelow)];
    }

    static IEnumerable<rk.Scene> Talks() => Enumerable.Range(21000, 900)
        .Select(idx => MainDataProvider.getSceneProvider()!.getInfo(idx)).OfType<rk.Scene>()
        .Where(row => row.RESOURCE_NAME?.StartsWith("Talk_", StringComparison.Ordinal) == true);

    void Tap()
    {
        Input.Post(new(InputKind.PointerMove, new(640, 300)));
        Input.Post(new(InputKind.PointerDown, new(640, 300)));
        Play(0.05);
        Input.Post(new(InputKind.PointerUp, new(640, 300)));
        Play(0.1);
    }
}
