using System.Text.Json;

namespace Larkfield.Desktop;

/// <summary>Prints the texts and clickable widgets on the screen, so that another program can play the game with a real
/// mouse and keyboard.</summary>
sealed class ScreenDescription(TextWriter to)
{
    sealed record Text(string Path, string Says);

    // A clickable widget. X and Y are its position as fractions of the window's size, from the top left.
    sealed record Target(string Path, float X, float Y);

    string last = "";

    /// <summary>Prints the texts and buttons on the screen as one line, if they have changed since the last
    /// call.</summary>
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

    // Returns the position at which a widget can be clicked. Returns null if something covers its centre, or if a click
    // may be ignored because it comes too soon.
    static Target? FindTarget(BoxCollider box)
    {
        if (EventCamera.Find(box.Object.Layer) is not { } camera)
            return null;
        var at = camera.Camera.WorldToScreen(box.Transform.ToWorld(box.center));
        return Pointers.ObjectAt(new(at.X, at.Y)) == box.Object && !Pointers.IsTooNew(box.Object)
            ? new(box.Object.Path, MathF.Round(at.X / Screen.Width, 3), MathF.Round(1 - at.Y / Screen.Height, 3)) : null;
    }
}
