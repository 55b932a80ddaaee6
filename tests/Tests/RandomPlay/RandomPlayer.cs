using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Simulates a player who presses random visible controls, and prefers those that haven't been pressed yet. It
/// only generates input events, as a real window does, so frames must run between its actions.</summary>
sealed partial class RandomPlayer(int seed)
{
    const int Looks = 5;

    static readonly Key[] keys =
    [
        Key.Escape, Key.Escape, Key.Escape, Key.Space, Key.Space, Key.W, Key.A, Key.S, Key.D, Key.D1, Key.D2, Key.D3, Key.D4,
        Key.D5, Key.D9, Key.Enter, Key.Tab, Key.Backspace, Key.Up, Key.M,
    ];

    static readonly string[] texts =
    [
        "등불", "0", "-1", "99999999999999999999", "a b\tc", "[ff0000]빨강[-]", "{0}", "'; --", "👩‍👩‍👧 가", "ㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋ",
        "인형솔", "\\n", "%s%n", " ", "Ａ１", "3",
    ];

    readonly Random random = new(seed);
    readonly Dictionary<string, int> pressed = [];
    readonly List<Key> held = [];

    /// <summary>The number of different controls pressed so far.</summary>
    public int Variety => pressed.Count;

    /// <summary>Performs a random input, such as a click, a drag or a key press, and returns its description.</summary>
    public string Act()
    {
        LetGo();
        return random.Next(100) switch
        {
            < 66 => PressSomething(),
            < 70 => PressSomething() + ", and at once " + PressSomething(),
            < 74 => PressTwice(),
            < 79 => Tap(Anywhere()),
            < 84 => Drag(),
            < 87 => Wheel(),
            < 90 => Type(),
            _ => Press(keys[random.Next(keys.Length)]),
        };
    }

    /// <summary>Releases all keys that are held down.</summary>
    public void LetGo()
    {
        foreach (var key in held)
            Input.Post(new(InputKind.KeyUp, Key: key));
        held.Clear();
    }

    public void Hold(Key key) => Press(key);

    string Press(Key key)
    {
        Input.Post(new(InputKind.KeyDown, Key: key));
        held.Add(key);
        return $"key {key}";
    }

    Vector2 Anywhere() => new(random.Next(Screen.Width), random.Next(Screen.Height));

    string PressSomething() => Choose() is { } chosen ? $"click on {chosen.Object.Path}{Tap(chosen.At)}" : Tap(Anywhere());

    string PressTwice()
        => Choose() is { } chosen ? $"two clicks in a frame on {chosen.Object.Path}{Tap(chosen.At)}{Tap(chosen.At)}" : Tap(Anywhere());

    public static string Tap(Vector2 at)
    {
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Input.Post(new(InputKind.PointerUp, at));
        return $" at {at}";
    }

    string Drag()
    {
        var from = random.Next(3) > 0 && Choose() is { } chosen ? chosen.At : Anywhere();
        var to = random.Next(2) > 0 ? Anywhere() : from + new Vector2(random.Next(-300, 300), random.Next(-300, 300));
        Input.Post(new(InputKind.PointerMove, from));
        Input.Post(new(InputKind.PointerDown, from));
        for (var i = 1; i <= 4; i++)
            Input.Post(new(InputKind.PointerMove, Vector2.Lerp(from, to, i / 4f)));
        Input.Post(new(random.Next(8) > 0 ? InputKind.PointerUp : InputKind.PointerCancel, to));
        return $"drag from {from} to {to}";
    }

    string Wheel()
    {
        var (at, notches) = (Anywhere(), random.Next(-5, 6));
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.Wheel, new(0, notches)));
        return $"wheel by {notches} at {at}";
    }

    // Types a random text into a visible input field, if there is one.
    string Type()
    {
        var fields = World.FindComponents<InputField>().FindAll(field => field.IsActiveAndEnabled);
        if (fields.Count == 0)
            return PressSomething();
        var field = fields[random.Next(fields.Count)];
        var text = texts[random.Next(texts.Length)];
        Tap(CenterOf(field.Object));
        foreach (var element in StringInfo.GetTextElementEnumerator(text).AsEnumerable())
            Input.Post(new(InputKind.Text, Text: element));
        if (random.Next(2) == 0)
            Press(Key.Enter);
        return $"text \"{text}\" into {field.Object.Path}";
    }

    // Selects a few random controls that can be clicked, and returns the one that was pressed least often.
    (SceneObject Object, Vector2 At)? Choose()
    {
        var all = BoxCollider.All.FindAll(IsOnScreen);
        (SceneObject Object, Vector2 At)? best = null;
        var fewest = int.MaxValue;
        for (var (looks, tries) = (0, 0); looks < Looks && tries < 40 && all.Count > 0; tries++)
        {
            var o = all[random.Next(all.Count)].Object;
            var at = CenterOf(o);
            if (!ReferenceEquals(Pointers.ObjectAt(at), o))
                continue;
            looks++;
            var times = pressed.GetValueOrDefault(KindOf(o)) + (HearsClicks(o) ? 0 : 5);
            if (times < fewest)
                (best, fewest) = ((o, at), times);
        }
        if (best is { } chosen)
            pressed[KindOf(chosen.Object)] = pressed.GetValueOrDefault(KindOf(chosen.Object)) + 1;
        return best;
    }

    static bool IsOnScreen(BoxCollider box)
        => EventCamera.Find(box.Object.Layer).Alive() && CenterOf(box.Object) is var at
            && at.X > 0 && at.Y > 0 && at.X < Screen.Width && at.Y < Screen.Height;

    public static Vector2 CenterOf(SceneObject o)
        => EventCamera.ToPixels(o.Transform.ToWorld(o.GetComponent<BoxCollider>() is { } box ? box.center : default), o.Layer);

    static bool HearsClicks(SceneObject o) => o.GetComponents<Component>().Exists(component
        => MemberTable.Of(component.GetType()) is var members && (members.Methods("OnClick").Any() || members.Methods("OnPress").Any()));

    // Returns a control's path without numbers, so that all slots of a list count as the same control.
    static string KindOf(SceneObject o) => Numbers().Replace(o.Path, "");

    [GeneratedRegex(@"[\d_]+|\(Clone\)")]
    private static partial Regex Numbers();
}

file static class TextElements
{
    public static IEnumerable<string> AsEnumerable(this TextElementEnumerator elements)
    {
        while (elements.MoveNext())
            yield return elements.GetTextElement();
    }
}
