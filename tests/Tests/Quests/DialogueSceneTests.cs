using Larkfield.LocalWorld;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Quests;

/// Scenes of quests in the running game, with the real content.
public class DialogueSceneTests : PicturedPlayTest
{
    static Typewriter? Reader => World.FindComponents<Typewriter>().FirstOrDefault();
    static string Line => Reader.OrNull()?.Object.GetComponent<Label>().OrNull()?.text ?? "";

    /// With their opacities.
    static string[] HudParts => [.. World.FindComponents<UIOnOff>().Where(part => part.GetComponent<Panel>().Alive())
        .Select(part => $"{part.Object.Name} {part.GetComponent<Panel>()!.alpha}")];

    bool IsHeldByServer => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<MatchHolds>().SceneUntil > 0);

    [Fact]
    public void A_dialogue_is_read_tap_by_tap_and_leaves_all_as_it_was()
    {
        Enter("town");
        var (parts, objects) = (HudParts, World.FindComponents<Component>().Count());
        var scene = PopupManager.showQuestScene("QuestDialogue_LarkIntro", true)!;
        PlayUntil(() => Reader is { IsTyping: true }, "first line");
        Assert.True(IsHeldByServer);
        Assert.Equal(1, KBattleScript.cutsceneCount);
        Assert.All(HudParts, part => Assert.EndsWith(" 0", part));

        var first = Line;
        Tap();
        Assert.Equal((first, false), (Line, Reader!.IsTyping));   // the first tap only ends the typing
        Play(0.5);
        Picture("story-first");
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
        Assert.InRange(World.FindComponents<Component>().Count(), objects - 20, objects + 20);
    }

    void Tap()
    {
        Input.Post(new(InputKind.PointerMove, new(640, 300)));
        Input.Post(new(InputKind.PointerDown, new(640, 300)));
        Play(0.05);
        Input.Post(new(InputKind.PointerUp, new(640, 300)));
        Play(0.1);
    }
}
