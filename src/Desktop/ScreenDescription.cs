using System.Text.Json;

namespace Larkfield.Desktop;

/// <summary>Tells a program outside what a player can read and tap, so that it can play with a real mouse and keyboard.</summary>
sealed class ScreenDescription(TextWriter to)
{
    sealed record Text(string Path, string Says);

    // In shares of the picture, from its top left.
    sealed record Target(string Path, float X, float Y);

    string last = "";

    /// <summary>After each frame: nothing is on show so briefly that it isn't told.</summary>
    public void Update()
    {
        var line = JsonSerializer.Serialize(new
        {
            Texts = World.FindComponents<Label>().Where(l => l.IsActiveAndEnabled && l.ShownText != "")
                .Select(l => new Text(l.Object.Path, WeftText.StripSymbols(l.ShownText)!)),
            Targets = World.FindComponents<BoxCollider>().Select(Reach).OfType<Target>(),
            TakesText = Screen.TextInput != null,
        });
        if (line != last)
            to.WriteLine(last = line);
    }

    // None when something else lies over its middle.
    static Target? Reach(BoxCollider box)
    {
        if (EventCamera.Find(box.Object.Layer) is not { } camera)
            return null;
        var at = camera.Camera.WorldToScreen(box.Transform.ToWorld(box.center));
        return Pointers.ObjectAt(new(at.X, at.Y)) == box.Object
            ? new(box.Object.Path, MathF.Round(at.X / Screen.Width, 3), MathF.Round(1 - at.Y / Screen.Height, 3)) : null;
    }
}
