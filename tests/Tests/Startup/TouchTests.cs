using System.Numerics;
using Larkfield.Tests.Engine;
using static Larkfield.VLInputTouchMouse;

namespace Larkfield.Tests.Startup;

public sealed class TouchTests : EngineTest
{
    sealed class Reader : VLInputTouchMouse
    {
        // The left part of the screen belongs to the UI.
        protected override bool IsInvalidPosition(Vector2 pos) => pos.X < 100;
    }

    readonly Reader reader = new();
    readonly List<MTSTATE> states = [];

    static void Post(InputKind kind, float x, float y = 0, int finger = 0) => Input.Post(new(kind, new(x, y), finger));

    void Play(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            Step();
            var state = reader.Update();
            if (state != MTSTATE.NONE && states.LastOrDefault() != state)
                states.Add(state);
        }
    }

    // Each case is a sequence of touches and the states that the reader must report for it.
    [Theory]
    [InlineData("down 500|3|up 500|3", "PRESS PRESS_END")]
    [InlineData("down 500|20|move 700|5|up 700|3", "PRESS PRESSING PRESS_END")]
    [InlineData("down 500|2|move 530|move 502|move 501|up 501|3", "DRAG_BEGIN DRAGGING DRAG_END")]
    [InlineData("down 500|2|move 504|2|up 505|3", "DRAG_BEGIN DRAGGING PRESS_END")]
    [InlineData("down 500|second 700|3|second-up 700|3", "PINCH_BEGIN PINCHING PINCH_END")]
    [InlineData("down 50|2|move 500|5|up 500|3", "")]   // Not a gesture, because the touch starts on the UI.
    // If the game doesn't read touches for some frames, a finger that was already down is ignored until it is lifted.
    [InlineData("down 500|2|pause|5|up 500|3", "")]
    public void Gestures(string play, string expected)
    {
        Play();
        foreach (var step in play.Split('|'))
            switch (step.Split(' '))
            {
                case ["down", var x]: Post(InputKind.PointerDown, int.Parse(x)); Play(); break;
                case ["second", var x]: Post(InputKind.PointerDown, int.Parse(x), 0, 1); Play(); break;
                case ["second-up", var x]: Post(InputKind.PointerUp, int.Parse(x), 0, 1); Play(); break;
                case ["move", var x]: Post(InputKind.PointerMove, int.Parse(x)); Play(); break;
                case ["up", var x]: Post(InputKind.PointerUp, int.Parse(x)); Play(); break;
                case ["pause"]: Step(2); break;
                case [var frames]: Play(int.Parse(frames)); break;
            }
        Assert.Equal(expected, string.Join(' ', states));
    }

    [Fact]
    public void A_finger_that_presses_again_is_another_press()
    {
        Post(InputKind.PointerDown, 300);
        Step();
        var first = Assert.Single(VLTouch.getNew());
        first.Consume();
        Assert.Empty(VLTouch.getNew());
        Post(InputKind.PointerUp, 300);
        Step();
        VLTouch.UpdateInput();
        Assert.True(first.IsEnd());
        Post(InputKind.PointerDown, 310);
        Step();
        var second = Assert.Single(VLTouch.getNew());
        Assert.Equal((first.uniqueId + 1, first.fingerId, second),
            (second.uniqueId, second.fingerId, VLTouch.GetById(second.uniqueId)));
    }

    [Fact]
    public void Reports_of_the_system_keep_short_presses_for_a_frame()
    {
        var touches = new AndroidTouch();
        touches.OnTouch(0, 7, 1, TouchPhase.Began, 10, 20);
        touches.OnTouch(0, 7, 1, TouchPhase.Moved, 12, 20);
        Assert.Equal((TouchPhase.Began, new Vector2(12, Screen.Height - 20)),
            (touches.GetTouch(0)!.phase, touches.GetTouch(0)!.position));
        touches.EndOfFrame();
        Assert.Equal(TouchPhase.Moved, touches.GetTouch(0)!.phase);
        touches.OnTouch(0, 7, 1, TouchPhase.Ended, 12, 20);
        touches.OnTouch(0, 7, 1, TouchPhase.Moved, 12, 20);
        Assert.Equal(TouchPhase.Ended, touches.GetTouch(0)!.phase);
        touches.EndOfFrame();
        Assert.Equal((0, null), (touches.touchCount, touches.GetTouch(0)));
    }
}
