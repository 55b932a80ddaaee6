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

    // A player walks with W, uses three skills in turn, and then writes in the chat with a Korean input method.
    [Theory]
    [InlineData(20)]
    [InlineData(5)]
    [InlineData(2)]
    public void On_a_slow_machine_no_skill_and_no_letter_is_lost_and_no_key_stays_down(int framesPerSecond)
    {
        Input.LongestWait = 0.3;
        var events = new List<(double Time, InputEvent Event)> { (0, new(InputKind.KeyDown, Key: Key.W)) };
        Key[] skills = [Key.D1, Key.D2, Key.D3];
        for (var i = 0; i < 18; i++)   // six skills a second
        {
            events.Add((i / 6.0, new(InputKind.KeyDown, Key: skills[i % 3])));
            events.Add((i / 6.0 + 0.08, new(InputKind.KeyUp, Key: skills[i % 3])));
        }
        events.Add((3, new(InputKind.KeyUp, Key: Key.W)));
        var syllables = new[] { "안", "녕", "하", "세", "요" };
        foreach (var (i, syllable) in syllables.Index())
        {
            events.Add((3.2 + i * 0.2, new(InputKind.Composition, Text: syllable)));
            events.Add((3.3 + i * 0.2, new(InputKind.Text, Text: syllable)));
        }
        events.Add((4.3, new(InputKind.KeyDown, Key: Key.Enter)));
        events.Add((4.4, new(InputKind.KeyUp, Key: Key.Enter)));

        var (used, typed, longestWalk) = (new Dictionary<Key, int>(), "", 0.0);
        for (var now = 0.0; now < 6; now += 1.0 / framesPerSecond)
        {
            foreach (var e in events.Where(e => e.Time >= now && e.Time < now + 1.0 / framesPerSecond))
                Input.Post(e.Event);
            Step(1, 1f / framesPerSecond);
            foreach (var key in skills.Append(Key.Enter).Where(Input.WentDown))
                used[key] = used.GetValueOrDefault(key) + 1;
            typed += string.Concat(Input.Typed.Where(e => e.Kind == InputKind.Text).Select(e => e.Text));
            if (Input.IsHeld(Key.W))
                longestWalk = now;
        }
        Assert.Equal("안녕하세요", typed);
        Assert.Equal(1, used[Key.Enter]);
        Assert.All(skills, key => Assert.InRange(used[key], Math.Min(6, 3 * framesPerSecond / 2), 6));
        Assert.InRange(longestWalk, 2.5, 3.8);
        Assert.DoesNotContain(Enum.GetValues<Key>(), Input.IsHeld);
        Assert.False(Input.IsComposing);
    }
}
