/*
 * Plays small tutorial layouts in simulated time and checks which step is shown, when an offer
 * pops up and what reaches the server; one last test covers sprite sizing. Tests open a screen
 * from Layouts through PopupManager or Copy, move time on with Step or Wait, act through Click or
 * Send, and then read the scene back. HastyStep, HastierStep and Bell are components that the
 * layouts put on objects, so that a shown step or a tap leaves a trace. Those traces and the
 * key-value store are static, so they must be reset: Heard by its test, Rung by each new Bell, the
 * store by Dispose.
 */
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Quests;

public sealed class TutorialTests : GameTest
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-tutorials-").FullName;

    /// <summary>
    /// Names here tie things together: TapHere finds its control by the path "Board/Ring", Offer
    /// names "Sequence" as its tutorial, and the tests open layouts by name. A rename must be made
    /// in all of these places.
    /// </summary>
    protected override string[] Layouts =>
    [
        """
        <Layout name="Sequence" use="Tutorial">
          <Object name="_Ground" /><Object name="One" /><Object name="Two"><TutorialTimer /></Object>
          <Object name="Three"><TutorialTimer delay="1" /></Object>
        </Layout>
        """,
        """
        <Layout name="Hasty"><TutorialController />
          <Object name="One"><HastyStep /><HastierStep /></Object><Object name="Passed" />
          <Object name="Three"><HastyStep /></Object><Object name="Four" />
        </Layout>
        """,
        """
        <Layout name="TapHere" use="Tutorial">
          <Object name="Tap" use="TutorialStep">
            <TutorialItemController path="Board/Ring" arrowPrefab="@TutorialArrow" arrowOffset="0 30" arrowRot="90" />
          </Object>
          <Object name="Next" />
        </Layout>
        """,
        """
        <Layout name="Board" at="200 100"><Panel />
          <Object name="Ring"><Sprite spriteName="White" width="80" height="60" /><Button onClick="Bell.Ring" /><Bell /></Object>
        </Layout>
        """,
        """<Layout name="Offer"><OnceTutorialController TUTORIAL_KEY="RUNES" TUTORIAL_PREFAB_NAME="Sequence" SYSTEM_TYPE="RUNE" title="룬" /></Layout>""",
    ];

    public override void Dispose()
    {
        // Turns the static store away from the folder before the folder is deleted, so that it
        // doesn't stay open on a path that is gone.
        KeyValueStore.Open(null);
        Directory.Delete(folder, recursive: true);
        base.Dispose();
    }

    /// <summary>
    /// Lists the active direct children in layout order, so "_Ground" shows up beside the current
    /// step. "over" means that the tutorial object itself is gone, not just hidden.
    /// </summary>
    static string Steps(SceneObject tutorial)
        => tutorial.Alive() ? string.Join(' ', tutorial.Children.Where(child => child.ActiveSelf).Select(child => child.Name)) : "over";

    // Opens a layout behind all popups, where normal screens are.
    static SceneObject Copy(string layout)
    {
        var root = World.Find("UI Root (DontDestroy)");
        var copy = VLAssetManager.Load<SceneObject>(VLAssetManager.POPUP, layout)!.Instantiate(root);
        copy.SiblingIndex = 0;
        return copy;
    }

    /// <summary>
    /// Runs frames of 0.05 s, so 2.3 s is 46 frames. Rounding keeps a product that lands just below
    /// a whole number from losing a frame.
    /// </summary>
    static void Wait(double seconds) => Step((int)Math.Round(seconds * 20), 0.05);

    [Fact]
    public void Steps_follow_each_other_by_word_and_by_time()
    {
        var tutorial = PopupManager.showTutorialPopup("Sequence")!;
        Step();
        Assert.Equal("_Ground One", Steps(tutorial));
        tutorial.Send("NextScene");
        Assert.Equal("_Ground Two", Steps(tutorial));
        // Hides the tutorial, as a dialog does. The tutorial's timer must not run meanwhile.
        tutorial.GetComponent<Panel>()!.alpha = 0;
        // Longer than step "Two" lasts when visible: further down it is gone after 3.1 s. A timer
        // that ran while hidden would show up in the next check.
        Wait(3.5);
        tutorial.GetComponent<Panel>()!.alpha = 1;
        Wait(2.3);
        Assert.Equal("_Ground Two", Steps(tutorial));
        // The player taps just before the step would end by itself. Only one step must be skipped.
        tutorial.Send("NextScene");
        // Shorter than the 1 s delay of "Three", so that step can't have ended by itself. If the
        // old timer of "Two" still fired, it would end "Three" too.
        Wait(0.5);
        Assert.Equal("_Ground Three", Steps(tutorial));
        tutorial.SetActive(false);
        tutorial.SetActive(true);   // Enabling the tutorial again restarts it.
        Assert.Equal("_Ground One", Steps(tutorial));
        // "_Ground" isn't a step of the tutorial, so this call must have no effect.
        tutorial.GetComponent<TutorialController>()!.GeScene(tutorial.Find("_Ground")!);
        tutorial.GetComponent<TutorialController>()!.GeScene(tutorial.Find("Two")!);
        Wait(3.1);
        Assert.Equal("_Ground Three", Steps(tutorial));
        // "Three" is the last step, so when its timer ends the whole tutorial is destroyed.
        Wait(1);
        Assert.Equal("over", Steps(tutorial));
    }

    [Fact]
    public void A_step_that_is_over_at_once_is_still_shown_whole()
    {
        // The field is static and only ever appended to, so it must be emptied before the steps
        // run.
        HastyStep.Heard = "";
        var tutorial = PopupManager.showTutorialPopup("Hasty")!;
        Step();
        // The step "One" has two components, and each of them goes on by one step. So the step "Passed" is skipped.
        Assert.Equal("One One Three", HastyStep.Heard.Trim());
        Assert.Equal("Four", Steps(tutorial));
    }

    [Fact]
    public void A_tap_on_the_lit_place_reaches_the_real_button_and_a_missing_one_is_passed()
    {
        var tutorial = PopupManager.showTutorialPopup("TapHere")!;
        Step();
        Wait(1.7);
        var board = Copy("Board");
        // The board came at 1.7 s, and at 1.95 s it hasn't been noticed yet. The next look falls
        // within the following 0.2 s.
        Wait(0.25);
        Assert.Null(World.Find("T_Ring").OrNull());
        Wait(0.2);   // The tutorial looks for the control only at intervals.
        Assert.NotNull(World.Find("T_Ring").OrNull());
        Assert.Equal("Tap", Steps(tutorial));
        var arrow = Get<TutorialItemController>("TapHere").newArrow!;
        Assert.Equal(board.Find("Ring")!.Transform.Position, arrow.Transform.Position);
        // The offset "0 30" from the layout moves the inner "Arrow" object, while the arrow's root
        // stays exactly on the control.
        Assert.Equal(30, arrow.Find("Arrow")!.Transform.LocalPosition.Y);
        Click("Board/Ring");
        Assert.Equal((1, "Next"), (Bell.Rung, Steps(tutorial)));
        tutorial.Destroy();
        // The next part needs "Board/Ring" to be missing, so this board must go first.
        board.Destroy();

        tutorial = PopupManager.showTutorialPopup("TapHere")!;
        Step();
        // With no control to be found, the step holds for 2.4 s and gives up before 2.6 s.
        Wait(2.4);
        Assert.Equal("Tap", Steps(tutorial));
        Wait(0.2);
        Assert.Equal("Next", Steps(tutorial));
        Assert.Contains("checkPath() Cannot find go !! [path : Board/Ring] PASS NEXT", Errors);
        tutorial.Destroy();

        board = Copy("Board");
        tutorial = PopupManager.showTutorialPopup("TapHere")!;
        Wait(1.2);
        board.Destroy();   // The control that the tutorial highlights disappears, as if its screen had been closed.
        // The wait starts afresh when the control disappears. Counted from the opening, 3.6 s have
        // passed here, which is beyond the limit seen above, yet the step still holds.
        Wait(2.4);
        Assert.Equal("Tap", Steps(tutorial));
        Wait(0.3);
        Assert.Equal("Next", Steps(tutorial));
    }

    [Fact]
    public void The_skip_asks_first_and_then_releases_what_was_held()
    {
        var tutorial = PopupManager.showTutorialPopup("TapHere")!;
        Copy("Board");
        Wait(1.5);
        Assert.True(MainDataManager.userInfoMgr!.IS_TUTORIAL_PLAYING);
        Assert.Equal(["match.set_hold_all_ready_match 0", "guild.set_hold_guild_push_message 0"], Server.Calls.TakeLast(2));
        // Both holds are answered now because the last check compares the whole list of open calls
        // with just the two releases.
        Server.Answer("match.set_hold_all_ready_match");
        Server.Answer("guild.set_hold_guild_push_message");
        var ended = 0;
        MainDataManager.unitMgr!.onTutorialEnd += () => ended++;

        Click("TapHere/Tap/Bubble/Skip");
        Step(20);
        Assert.Equal("튜토리얼을 건너뛰시겠습니까?", Read("TutorialClosePopup/Panel/Window/Message"));
        Click("Board/Ring");   // Has no effect, because the confirmation popup blocks everything behind it.
        Click("TutorialClosePopup/Panel/Window/Cancel");
        Assert.Equal((true, 0, 0), (tutorial.Alive(), ended, Bell.Rung));
        Click("TapHere/Tap/Bubble/Skip");
        Step(20);
        Click("TutorialClosePopup/Panel/Window/Ok");
        Assert.False(tutorial.Alive());
        Assert.Equal((1, false), (ended, MainDataManager.userInfoMgr.IS_TUTORIAL_PLAYING));
        Assert.Equal(["match.release_hold_all_ready_match", "guild.release_hold_guild_push_message"], Server.Open);
    }

    [Fact]
    public void An_offer_comes_once_to_each_player_and_a_locked_system_keeps_it()
    {
        KeyValueStore.Open(folder);
        TestTables.Use("DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY,CHECK_TYPE,CHECK_VALUE,LOCKED_STRING; 1,RUNE,0,UNITLV,10,x");
        // The condition asks for UNITLV 10, so RUNE is locked. This refusal must not use up the
        // offer, which the next call still expects.
        Assert.Null(Offered());
        TestTables.Forget();
        TestTables.Use("DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY; 1,OTHER,0");
        Assert.Equal("룬", Offered());
        KeyValueStore.Save();
        KeyValueStore.Open(folder);   // Simulates a restart.
        Assert.Null(Offered());
        // The store stays the same and only the player changes, which shows that the memory of an
        // offer belongs to one player.
        Server.userInfo!.USER_SEQ++;
        Assert.Equal("룬", Offered());

        string? Offered()
        {
            var screen = Copy("Offer");
            Step(20);
            screen.Destroy();
            if (!PopupManager.hasPopup("TutorialConfirmPopup"))
                return null;
            var name = Read("TutorialConfirmPopup/Window/Name");
            // Closes the popup so that the next call doesn't find it. Declining still counts as
            // having been offered.
            Click("TutorialConfirmPopup/Window/Cancel");
            return name;
        }
    }

    [Fact]
    public void A_toast_offers_one_tutorial_and_the_next_toast_another()
    {
        // The same list goes to every toast. STORE comes first but is never offered, and a type
        // that was already offered is passed over.
        List<rk.TypeInfo> opened = [new() { TYPE = "STORE", NAME = "상점" }, new() { TYPE = "ACHIEVEMENT", NAME = "업적" },
            new() { TYPE = "MAIN_TRADE", NAME = "거래중개소" }];
        Assert.Equal("업적", Offered());
        Assert.Equal("거래중개소", Offered());
        Assert.Null(Offered());

        string? Offered()
        {
            PopupManager.ToastPopup("ContentsOpenPopup", 3)!.GetComponent<OpenTutorialController>()!.setTypeInfo(opened);
            // The toast is opened for 3 s: at 2.8 s there must be no offer yet, at 3.4 s there
            // must be one if any is left.
            Wait(2.8);
            Assert.False(PopupManager.hasPopup("TutorialConfirmPopup"));
            Wait(0.6);
            if (!PopupManager.hasPopup("TutorialConfirmPopup"))
                return null;
            var name = Read("TutorialConfirmPopup/Window/Name");
            Click("TutorialConfirmPopup/Window/Cancel");
            return name;
        }
    }

    [Fact]
    public void An_offer_waits_for_the_end_of_a_dungeon()
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_IDX = 1101, FIELD_TYPE = "ID" };
        PopupManager.ToastPopup("ContentsOpenPopup", 1)!.GetComponent<OpenTutorialController>()!
            .setTypeInfo([new() { TYPE = "MAIN_TRADE", NAME = "거래중개소" }]);
        // Far longer than the 1 s toast, so only the stage can be holding the offer back. It is
        // postponed, not dropped, and comes within 0.5 s of the stage change.
        Wait(4);
        Assert.False(PopupManager.hasPopup("TutorialConfirmPopup"));
        MainDataManager.areaNpcMgr.CURRENT_STAGE = new() { STAGE_IDX = 1001, FIELD_TYPE = "MMO" };
        Wait(0.5);
        Assert.True(PopupManager.hasPopup("TutorialConfirmPopup"));
    }

    [Theory]
    [InlineData("0 0 0")]
    [InlineData("0 0 90")]
    public void A_sprite_follows_the_size_of_its_parent_once(string turn)
    {
        Show($"""
            <Layout name="Fit"><Object name="Screen"><Sprite width="1920" height="1080" /></Object>
              <Object name="Part" turn="{turn}"><Sprite width="100" height="50" />
                <TutorialSpriteReszier BASE_WIDTH="1280" BASE_HEIGHT="720" PARENT_OBJ="Screen" /></Object></Layout>
            """);
        // The scale is 1920/1280 = 1080/720 = 1.5, so 100 x 50 becomes 150 x 75. Several frames
        // are run because a second resize would give a width of 225. The quarter turn must not
        // swap the sides.
        Step(5);
        Assert.Equal((150, 75), (Get<Sprite>("Part").width, Get<Sprite>("Part").height));
    }
}

/// <summary>A tutorial step that advances as soon as it is shown.</summary>
public class HastyStep : Component
{
    public static string Heard = "";

    protected override void OnEnabled()
    {
        // Sends before it records its name. If the tutorial moved on inside this call, "Three"
        // would be recorded ahead of the second "One"; the expected "One One Three" needs the move
        // to wait until both components have run.
        Object.Parent!.Send("NextScene");
        Heard += Name + " ";
    }
}

/// <summary>
/// Inherits OnEnabled unchanged, so an object that carries both components asks for the next step
/// twice.
/// </summary>
public sealed class HastierStep : HastyStep;

public sealed class Bell : Component
{
    public static int Rung { get; private set; }

    /// <summary>
    /// Starts the static count again with each new bell, so rings from an earlier board or test
    /// don't carry over.
    /// </summary>
    protected override void OnCreated() => Rung = 0;
    public void Ring() => Rung++;
}
