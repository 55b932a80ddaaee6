using System.Numerics;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Checks whether the player sees the field and can click on it. It knows no names: whatever lies over most of the
/// screen is in the way, be it a movie, a fade, a popup or a camera that a scene has left behind.</summary>
static class FieldView
{
    // The HUD takes up to a third of the screen.
    const float Most = 0.5f, LeastAlpha = 0.3f;
    const int Columns = 12, Rows = 7;

    /// <summary>Returns what lies over the field, or null if the field is free. Quick enough to be called at each
    /// step.</summary>
    public static string? FindCover() => FindClickEater() ?? FindVeil();

    // Returns the object that takes most of the clicks, if hardly any reach the field. The HUD always takes some.
    static string? FindClickEater()
    {
        var hit = (from x in Enumerable.Range(0, Columns) from y in Enumerable.Range(0, Rows)
                   select Pointers.ObjectAt(Screen.Size * new Vector2((x + 0.5f) / Columns, (y + 0.5f) / Rows)))
            .OfType<SceneObject>().ToList();
        if (hit.Count == 0)
            return "The HUD is missing";
        return hit.Count < Most * Columns * Rows ? null
            : $"{hit.GroupBy(o => o.Path).MaxBy(same => same.Count())!.Key} takes the clicks";
    }

    static string? FindVeil() => World.FindComponents<Widget>()
        .FirstOrDefault(widget => widget is Sprite or TextureWidget && widget.IsActiveAndEnabled && widget.FinalAlpha > LeastAlpha
            && EventCamera.Find(widget.Object.Layer).Alive() && ShareOfScreen(widget) > Most) is { } veil
        ? $"{veil.Object.Path} lies over the field" : null;

    static float ShareOfScreen(Widget widget)
    {
        var bounds = widget.LocalBounds;
        var (a, b) = (ToPixels(bounds.Min), ToPixels(bounds.Max));
        var size = Vector2.Max(a, b) - Vector2.Min(a, b);
        return size.X * size.Y / (Screen.Size.X * Screen.Size.Y);

        Vector2 ToPixels(Vector3 corner)
            => Vector2.Clamp(EventCamera.ToPixels(widget.Transform.ToWorld(corner), widget.Object.Layer), default, Screen.Size);
    }

    /// <summary>Whether most of the picture on the screen isn't the field's. Draws the field with and without everything
    /// else, so call it rarely.</summary>
    public static bool IsHidden()
    {
        const int EachPixel = 4 * 7, Visible = 30, Colours = 30;
        var shown = Renderer.Current!.Read();
        var others = Camera.All.Where(camera => camera.Enabled && !camera.Target.Alive() && camera != KBattleScript.s_instance!.mainCamera)
            .ToList();
        others.ForEach(camera => camera.Enabled = false);
        var field = Renderer.Current.Read();
        others.ForEach(camera => camera.Enabled = true);
        var (same, colours) = (0, new HashSet<int>());
        for (var i = 0; i < shown.Length; i += EachPixel)
        {
            var light = field[i] + field[i + 1] + field[i + 2];
            // A lesson darkens the field a little.
            if (Math.Abs(shown[i] + shown[i + 1] + shown[i + 2] - light) < Visible + light * LeastAlpha)
                same++;
            colours.Add(field[i] >> 3 << 16 | field[i + 1] >> 3 << 8 | field[i + 2] >> 3);
        }
        return same < (1 - Most) * shown.Length / EachPixel || colours.Count < Colours;
    }
}
