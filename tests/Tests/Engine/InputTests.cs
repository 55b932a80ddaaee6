namespace Larkfield.Tests.Engine;

public sealed class InputTests : EngineTest
{
    // In each case the player taps at a steady rate, at ten frames a second, and then presses Escape.
    [Theory]
    [InlineData(Key.Tab, 8, 100, 80, 2)]   // An ordinary thumb in a fight loses nothing.
    [InlineData(Key.Tab, 50, 30, 30, 5)]
    [InlineData(Key.None, 30, 1, 3, 8)]   // Three clicks within one frame are all seen.
    [InlineData(Key.None, 50, 30, 8, 9)]
    public void Taps_on_a_slow_machine_delay_nothing_for_long(Key key, int perSecond, int frames, int leastSeen, int mostFrames)
    {
        Input.LongestWait = 0.3;
        var seen = 0;
        for (var frame = 0; frame < frames; frame++)
        {
            for (var taps = (frame + 1) * perSecond / 10 - frame * perSecond / 10; taps > 0; taps--)
            {
                Input.Post(new(key == Key.None ? InputKind.PointerDown : InputKind.KeyDown, Key: key));
                Input.Post(new(InputKind.PointerMove, new(1, 1)));
                Input.Post(new(key == Key.None ? InputKind.PointerUp : InputKind.KeyUp, Key: key));
            }
            Play();
        }
        Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
        for (frames = 0; !Input.BackPressed; frames++)
            Play();
        Assert.InRange(seen, leastSeen, int.MaxValue);
        Assert.InRange(frames, 1, mostFrames);

        void Play()
        {
            Step(1, 0.1);
            if (key == Key.None ? Input.Touches.Any(touch => touch.Phase == TouchPhase.Began) : Input.WentDown(key))
                seen++;
        }
    }
}
