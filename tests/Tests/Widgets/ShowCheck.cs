using System.Numerics;
using System.Text.RegularExpressions;
using Larkfield.Tests.Core;

namespace Larkfield.Tests.Widgets;

/// <summary>Finds visible faults on the current screen, such as cut-off texts and overlaps. Fixtures that show the
/// game's real layouts run it at each click and screenshot, and at the end of every test.</summary>
static partial class ShowCheck
{
    const float FaintestAlpha = 0.5f, SmallestShrink = 0.7f;

    // How many pixels texts may overlap each other or the window's edge. Allowed because a text's rectangle is higher
    // than its letters.
    const float Slack = 3;

    // A visible widget with its rectangle on the screen. Widgets with a higher `Order` are drawn later, on top of the
    // others.
    sealed record Placed(Widget Widget, Vector2 Min, Vector2 Max, (int Panel, int Widget) Order);

    /// <summary>Finds cut-off texts and missing sprites. Can be called at any time, even while the screen is still
    /// animating.</summary>
    public static IEnumerable<string> FindInContent()
    {
        foreach (var widget in VisibleWidgets())
            if (FaultOf(widget) is { } fault)
                yield return $"{widget.Object.Path}: {fault}";
    }

    /// <summary>Returns the visible faults of the current screen, such as cut-off texts. If there are any, waits for
    /// animations to end, and returns only those that remain.</summary>
    public static List<string> FindAll() => FindLasting(FindNow, frames: 20);

    /// <summary>Finds widgets that are hidden by a toast or tutorial. Call this during the test, because toasts and
    /// tutorials are gone at its end.</summary>
    public static List<string> FindHidden() => FindLasting(() => [.. FindHiding(PlaceAll()), .. FindCut(PlaceAll())], frames: 10);

    static List<string> FindLasting(Func<List<string>> find, int frames)
    {
        var found = find();
        if (found.Count == 0)
            return found;
        for (var i = 0; i < frames; i++)
            Frame.Step(0.03);
        return [.. find().Intersect(found)];
    }

    static List<string> FindNow() => [.. FindInContent(), .. FindInPlaces(), .. FindDeadButtons()];

    static IEnumerable<Widget> VisibleWidgets() => World.FindComponents<Widget>()
        .Where(widget => widget.IsActiveAndEnabled && widget.panel.Alive() && widget.FinalAlpha >= FaintestAlpha);

    static string? FaultOf(Widget widget) => widget switch
    {
        Sprite { spriteName.Length: > 0, Picture: null } sprite => $"there is no sprite {sprite.spriteName}",
        Label label when label.GetComponentAbove<InputField>().Alive() => null,
        Label label when Placeholder().IsMatch(label.text) => $"\"{label.text}\" has a placeholder in it",
        Label label when RawKey().IsMatch(label.text) => $"\"{label.text}\" is a key, not a text",
        Label label when ParticleCheck.FindMisfit(label.text) is { } misfit => $"\"{misfit}\" has a particle that doesn't fit",
        Label { Fits: false, overflow: not Overflow.Ellipsis } label => $"\"{label.text}\" is cut off",
        Label { Shrunk: < SmallestShrink } label => $"\"{label.text}\" fits only at {label.Shrunk:0%} of its size",
        _ => null,
    };

    static IEnumerable<string> FindInPlaces()
    {
        var placed = PlaceAll();
        foreach (var fault in FindHiding(placed).Concat(FindCut(placed)))
            yield return fault;
        var texts = placed.Where(IsText).ToList();
        foreach (var (i, text) in texts.Index())
        {
            var (min, max) = (text.Min + new Vector2(Slack), text.Max - new Vector2(Slack));
            if (min.X < 0 || min.Y < 0 || max.X > Screen.Width || max.Y > Screen.Height)
                yield return $"{text.Widget.Object.Path}: \"{((Label)text.Widget).text}\" lies outside the window";
            foreach (var above in texts.Skip(i + 1))
            {
                var from = Vector2.Max(min, above.Min + new Vector2(Slack));
                var to = Vector2.Min(max, above.Max - new Vector2(Slack));
                if (from.X < to.X && from.Y < to.Y && !placed.Exists(p => Separates(p, text, above, (from + to) / 2)))
                    yield return $"{above.Widget.Object.Path}: \"{((Label)above.Widget).text}\" lies over {text.Widget.Object.Path}";
            }
        }
    }

    static List<Placed> PlaceAll()
        => [.. VisibleWidgets().Where(widget => !FollowsTheWorld(widget)).Select(Place).OrderBy(p => p.Order)];

    static bool IsText(Placed p) => p.Widget is Label label && !string.IsNullOrWhiteSpace(label.text) && IsUnclipped(label);

    // Finds texts that the highlight frame of a tutorial cuts through. A text must be completely inside or outside the
    // frame.
    static IEnumerable<string> FindCut(List<Placed> placed)
        => from lesson in World.FindComponents<TutorialSpotlight>()
           where lesson.hole is { IsActiveAndEnabled: true, panel: not null }
           let hole = Place(lesson.hole!)
           from text in placed.Where(IsText)
           where !text.Widget.GetComponentAbove<TutorialSpotlight>().Alive()
           let min = text.Min + new Vector2(Slack)
           let max = text.Max - new Vector2(Slack)
           where min.X < hole.Max.X && max.X > hole.Min.X && min.Y < hole.Max.Y && max.Y > hole.Min.Y
               && (Vector2.Max(min, hole.Min) != min || Vector2.Min(max, hole.Max) != max)
               && !placed.Exists(p => Separates(p, text, hole, (Vector2.Max(min, hole.Min) + Vector2.Min(max, hole.Max)) / 2))
           select $"{lesson.Object.Path}: the frame cuts {text.Widget.Object.Path}";

    // Finds toasts that cover something important: title, prices and buttons on a screen, or the countdown and the
    // goals in the field. Only the faint rays of the level-up effect may overlap these.
    static IEnumerable<string> FindHiding(List<Placed> placed)
    {
        var isField = MainSceneItem.IsHome() && !PopupManager.IsFieldCovered;
        Func<Widget, bool> isMessage = isField ? IsAnnouncement : IsMessage, isNeeded = isField ? IsCountdownOrGoal : IsNeeded;
        foreach (var message in placed.Where(p => p.Widget is Sprite && isMessage(p.Widget)))
            foreach (var below in placed.Where(p => p.Order.CompareTo(message.Order) < 0 && isNeeded(p.Widget)))
            {
                var from = Vector2.Max(below.Min, message.Min) + new Vector2(Slack);
                var to = Vector2.Min(below.Max, message.Max) - new Vector2(Slack);
                if (from.X < to.X && from.Y < to.Y && !placed.Exists(p => Separates(p, below, message, (from + to) / 2)))
                    yield return $"{message.Widget.Object.Path}: the message hides {below.Widget.Object.Path}";
            }
    }

    // Whether the widget belongs to a toast. Excludes the banners for special events, which may cover the whole screen.
    static bool IsMessage(Widget widget)
        => widget.GetComponentAbove<ToastAlertMsg>() is { } toast && !toast.Object.Find("Band/Middle").Alive();

    static bool IsAnnouncement(Widget widget)
        => widget is not Sprite { spriteName: "LevelRays" } && widget.GetComponentAbove<AnnouncementTurn>().Alive();

    static bool IsCountdownOrGoal(Widget widget)
        => widget is Sprite && !IsMessage(widget)
            && (widget.GetComponentAbove<XUITimer>().Alive() || widget.GetComponentAbove<XUIStageGoals>().Alive());

    static bool IsNeeded(Widget widget)
        => !IsMessage(widget) && widget.panel!.IsVisible(widget.Transform.ToWorld(widget.LocalBounds.Center))
            && (widget.Object.Name is "Title" or "Price" || widget.GetComponent<InputField>().Alive()
                || widget.GetComponent<Button>() is { IsActiveAndEnabled: true, isEnabled: true });

    // Whether `cover` lies between two overlapping texts, so that the lower one can't be seen there.
    static bool Separates(Placed cover, Placed below, Placed above, Vector2 at)
        => cover.Widget is Sprite or TextureWidget
            && cover.Order.CompareTo(below.Order) > 0 && cover.Order.CompareTo(above.Order) < 0
            && Vector2.Clamp(at, cover.Min, cover.Max) == at;

    // Whether the widget follows a unit in the field, like names and damage numbers. These may overlap each other and
    // the window's edge.
    static bool FollowsTheWorld(Widget widget)
        => widget.Object.Layer != Layers.Find("UI") && widget.Object.Layer != 0 || widget.GetComponentAbove<OverWorld>().Alive();

    static bool IsUnclipped(Label label)
        => label.panel!.IsVisible(label.Transform.ToWorld(label.TextBounds.Min))
            && label.panel.IsVisible(label.Transform.ToWorld(label.TextBounds.Max));

    static Placed Place(Widget widget)
    {
        var bounds = widget is Label label ? label.TextBounds : widget.LocalBounds;
        var a = EventCamera.ToPixels(widget.Transform.ToWorld(bounds.Min), widget.Object.Layer);
        var b = EventCamera.ToPixels(widget.Transform.ToWorld(bounds.Max), widget.Object.Layer);
        return new(widget, Vector2.Min(a, b), Vector2.Max(a, b), (widget.panel!.sortIndex, widget.drawIndex));
    }

    static IEnumerable<string> FindDeadButtons()
        => World.FindComponents<Button>()
            .Where(button => button is { IsActiveAndEnabled: true, isEnabled: true, onClick.IsEmpty: true })
            .Where(button => !button.Object.GetComponents<Component>().Exists(AnswersTouches))
            .Select(button => $"{button.Object.Path}: the button is bound to nothing");

    static bool AnswersTouches(Component component) => component switch
    {
        Button or UIPlayGroupSound => false,
        UIButtonHandler handler => handler.handler != null || handler.handlerEx != null,
        _ => MemberTable.Of(component.GetType()) is var members
            && (members.Methods("OnClick").Any() || members.Methods("OnPress").Any()),
    };

    [GeneratedRegex(@"\{\d+([:,][^}]*)?\}")]
    private static partial Regex Placeholder();

    [GeneratedRegex("^[A-Z]+(_[A-Z0-9]+)+$")]
    private static partial Regex RawKey();
}
