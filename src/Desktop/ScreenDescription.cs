using System.Text.Json;

namespace Larkfield.Desktop;

/// <summary>Prints what a player can read and click, so that another program can play with a real mouse and
/// keyboard.</summary>
sealed class ScreenDescription(TextWriter to)
{
    sealed record Text(string Path, string Says);

    // A widget that can be clicked. X and Y are fractions of the picture's size, from its top left.
    sealed record Target(string Path, float X, float Y);

    string last = "";

    /// <summary>Prints a line if anything has changed. Must be called after each frame, or short changes would be
    /// missed.</summary>
    public void Update()
    {
        var line = JsonSerializer.Serialize(new
        {
            Texts = World.FindComponents<Label>().Where(l => l.IsActiveAndEnabled && l.ShownText != "")
                .Select(l => new Text(l.Object.Path, WeftText.StripSymbols(l.ShownText)!)),
            Targets = World.FindComponents<BoxCollider>().Select(FindTarget).OfType<Target>(),
            TakesText = Screen.TextInput != null,
        });
        if (line == last)
            return;
        to.WriteLine(line);
        last = line;
    }

    // Where a widget can be clicked. Null when something else covers its middle, or a click there wouldn't count yet.
    static Target? FindTarget(BoxCollider box)
    {
        if (EventCamera.Find(box.Object.Layer) is not { } camera)
            return null;
        var at = camera.Camera.WorldToScreen(box.Transform.ToWorld(box.center));
        return Pointers.ObjectAt(new(at.X, at.Y)) == box.Object && !Pointers.IsTooSoon(new(at.X, at.Y))
            ? new(box.Object.Path, MathF.Round(at.X / Screen.Width, 3), MathF.Round(1 - at.Y / Screen.Height, 3)) : null;
    }
}
