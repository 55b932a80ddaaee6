using System.Numerics;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Units;

public class PadTests : ScreenTest
{
    readonly Vector2 center;

    static Vector2? Push => DPadController.hitPosWithKey;

    public PadTests()
    {
        ProgramContent.DefineNames();
        Show("""
            <Layout name="Screen">
              <Object name="Pad">
                <BoxCollider size="300 300 0" />
                <DPadController bg="Pad/Base" stick="Pad/Knob" max="50 50" />
                <Object name="Base"><Widget width="120" height="120" /></Object>
                <Object name="Knob"><Widget width="40" height="40" /></Object>
              </Object>
              <Object name="Cover" at="-120 0">
                <Widget width="40" height="40" depth="9" /><BoxCollider size="40 40 0" />
              </Object>
            </Layout>
            """);
        center = Place("Pad/Base");
        Shown.AddComponent<PadReader>();
        Step();
    }

    public override void Dispose()
    {
        KBattleScript.cutsceneCount = 0;
        base.Dispose();
    }

    // Reads the movement pad in each frame, as the battle scene does in the game.
    sealed class PadReader : Component
    {
        protected override void OnUpdate() => _ = Push;
    }

    static void Hold(Key key, bool isDown = true)
    {
        Input.Post(new(isDown ? InputKind.KeyDown : InputKind.KeyUp, Key: key));
        Step();
    }

    static void Near(Vector2 expected, Vector2? actual)
        => Assert.True(actual is { } value && Vector2.Distance(expected, value) < 0.1f, $"{actual}, not {expected}");

    Vector2 Local(string path) => Find(path).Transform.LocalPosition.AsVector2();

    [Theory]
    [InlineData(30, 50, 0, 30)]
    [InlineData(90, 100, 30, 90)]   // When the finger leaves the pad, the pad's base follows it.
    [InlineData(200, 100, 50, 110)]   // The pad's base follows the finger by at most 50 units.
    public void The_knob_follows_a_drag_and_snaps_back(float drag, float push, float baseX, float knobX)
    {
        var to = center + new Vector2(drag, 0);
        Press(center);
        Move(center, to);
        Near(new(push, 0), Push);
        Near(new(baseX, 0), Local("Pad/Base"));
        Near(new(knobX, 0), Local("Pad/Knob"));

        Release(to);
        Assert.Null(Push);
        Assert.Equal((default, default), (Local("Pad/Base"), Local("Pad/Knob")));
    }

    [Fact]
    public void A_press_on_a_widget_above_the_pad_or_beside_it_does_not_grab_it()
    {
        foreach (var start in (Vector2[])[Place("Cover"), center + new Vector2(200, 0)])
        {
            Press(start);
            Move(start, center);
            Assert.Null(Push);
            Release(center);
        }
    }

    [Fact]
    public void A_press_during_a_cut_scene_stays_ignored_after_it()
    {
        KBattleScript.cutsceneCount = 1;
        Press(center);
        KBattleScript.cutsceneCount = 0;
        Move(center, center + new Vector2(30, 0));
        Assert.Null(Push);
    }

    [Fact]
    public void Switching_the_pad_off_cancels_its_touch_and_its_keys()
    {
        Press(center + new Vector2(30, 0));
        Hold(Key.W);
        Near(new(50, 0), Push);   // While the player touches the on-screen pad, the W key must have no effect.

        Find("Pad").SetActive(false);
        Assert.Null(Push);
        Assert.Equal(TouchPhase.Canceled, VLTouch.GetByFingerId(0)!.phase);
    }

    [Fact]
    public void Keys_push_the_knob_fully_unless_a_text_field_has_them()
    {
        Hold(Key.W);
        Near(new(0, 100), Push);
        Near(new(0, 60), Local("Pad/Knob"));
        var camera = new SceneObject().AddComponent<Camera>();
        Assert.Equal(90, DPadController.Angle(camera)!.Value, 0.01f);
        camera.Transform.LocalEuler = new(30, 180, 0);
        Assert.Equal(-90, DPadController.Angle(camera)!.Value, 0.01f);

        Hold(Key.Left);
        Near(new(-70.71f, 70.71f), Push);
        // The tilt of the camera must not affect the direction.
        Assert.Equal(-45, DPadController.Angle(camera)!.Value, 0.01f);
        Hold(Key.D);
        Hold(Key.Down);
        Assert.Null(Push);

        Hold(Key.Down, false);
        Screen.TextInput = new(default, default);
        Step();
        Assert.Null(Push);
        Screen.TextInput = null;
    }
}
