using System.Numerics;

namespace Larkfield;

/// <summary>Finds a position for a short message on the screen where it hides nothing important. Searches from its
/// usual position downwards, then to the sides. If everything is covered, takes the position that hides the
/// least.</summary>
sealed class MessageRoom(SceneObject toast, Widget body, Vector3 margin)
{
    const float Step = 4, ScreenEdge = 4, LookEvery = 0.25f;

    // How bad it is to hide each kind of thing. The message appears where the sum is smallest.
    const float NeededWeight = 100, FigureWeight = 8, TextWeight = 4, FrameWeight = 0.5f;

    // A message should leave the title bars and edges of windows visible. These heights define their areas, in UI
    // units.
    const float HeaderHeight = 68, EdgeHeight = 8;

    // The width and height of the figure in a character's picture, as fractions of the picture's height.
    static readonly Vector3 figureSize = new(0.34f, 0.72f, 0);

    // How far to the sides to search, in UI units.
    static readonly float[] asides = [0, -60, 60, -120, 120, -180, 180, -240, 240];

    // Where there is room for a narrow message beside a window, in UI units from the middle of the screen.
    const float BesideWindow = 488;

    readonly record struct Taken(Bounds Rect, float Weight);

    readonly Vector3 usual = toast.Transform.LocalPosition;
    double nextLook;

    /// <summary>Moves the toast to the position where it covers the least. Returns how much it still hides.</summary>
    public float Take() => Take(asides);

    /// <summary>Moves a narrow toast to the left or right of the open window. Returns how much it hides there.</summary>
    public float TakeBesideWindow() => Take([-BesideWindow, BesideWindow]);

    float Take(ReadOnlySpan<float> sides)
    {
        nextLook = Clock.GameTime + LookEvery;
        toast.Transform.LocalPosition = usual;
        var (shift, hidden) = Find(OwnRect, FindTaken(), sides);
        toast.Transform.LocalPosition += shift;
        return hidden;
    }

    /// <summary>Checks again whether the message hides anything, because objects may appear below it later. Moves it if
    /// another position hides much less. Call this in every frame. Returns how much it still hides, or 0 between two
    /// checks.</summary>
    public float Keep()
    {
        if (Clock.GameTime < nextLook)
            return 0;
        nextLook = Clock.GameTime + LookEvery;
        var hidden = HiddenBy(OwnRect, default, FindTaken());
        if (hidden == 0)
            return 0;
        var present = toast.Transform.LocalPosition;
        toast.Transform.LocalPosition = usual;
        var (shift, least) = Find(OwnRect, FindTaken(), asides);
        var isBetter = least < hidden / 2;
        toast.Transform.LocalPosition = isBetter ? usual + shift : present;
        return isBetter ? least : hidden;
    }

    /// <summary>Whether there is at least `height` of free screen space below the message.</summary>
    public bool HasBelow(float height) => toast.Transform.LocalPosition.Y + OwnRect.Min.Y - height > -UIRoot.ScreenSize.Y / 2;

    Bounds OwnRect => RectOf(body, body.LocalBounds, margin);

    // Finds the place where the message hides as little as possible. Returns the shift from its usual position, and how
    // much it still hides.
    static (Vector3 Shift, float Hidden) Find(Bounds own, List<Taken> taken, ReadOnlySpan<float> sides)
    {
        var edge = UIRoot.ScreenSize / 2 - new Vector2(ScreenEdge);
        var (best, leastHidden) = (Vector3.Zero, float.MaxValue);
        foreach (var aside in sides)
            for (var down = 0f; own.Min.Y - down > -edge.Y; down += Step)
            {
                var shift = new Vector3(aside, -down, 0);
                if (aside != 0 && Math.Max(own.Max.X + aside, -own.Min.X - aside) > edge.X)
                    break;
                var hidden = HiddenBy(own, shift, taken, leastHidden);
                if (hidden == 0)
                    return (shift, 0);
                if (hidden < leastHidden)
                    (best, leastHidden) = (shift, hidden);
            }
        return (best, leastHidden);
    }

    // Returns how much of the screen's content the message would cover if it were moved by `shift`. Important content
    // counts more. Stops counting at `most`.
    static float HiddenBy(in Bounds message, Vector3 shift, List<Taken> taken, float most = float.MaxValue)
    {
        var hidden = 0f;
        for (var i = 0; i < taken.Count && hidden < most; i++)
            hidden += taken[i].Weight * Overlap(message, shift, taken[i].Rect);
        return hidden;
    }

    List<Taken> FindTaken()
    {
        var inView = (FrontOf().OrNull()?.GetComponentsBelow<Widget>() ?? []).Concat(OtherToasts()).Where(IsInView).ToList();
        return [.. inView.Select(Weigh).Concat(inView.SelectMany(FrameOf)).Where(thing => thing.Weight > 0)];
    }

    static SceneObject? FrontOf() => PopupManager.LastPopup().OrNull() ?? MainSceneItem.Top.OrNull()?.Object;

    // The labels of other toasts, which this one shouldn't cover. Toasts of the same stack are left out, because they
    // move out of each other's way.
    IEnumerable<Widget> OtherToasts()
        => PopupManager.listToast.Where(other => other.Alive() && other != toast && other.ActiveInHierarchy
                && !(IsStacked(other) && IsStacked(toast)))
            .SelectMany(static other => other.GetComponentsBelow<Label>());

    static bool IsStacked(SceneObject toast) => toast.GetComponent<StackedToast>().Alive();

    static bool IsInView(Widget widget) => widget.IsActiveAndEnabled
        && widget.GetComponentAbove<Panel>().OrNull()?.IsVisible(widget.Transform.ToWorld(widget.LocalBounds.Center)) == true;

    Taken Weigh(Widget widget)
    {
        var bounds = widget.LocalBounds;
        if (widget.Name is "Title" or "Price" || widget.GetComponent<InputField>().Alive()
            || widget.GetComponent<Button>() is { IsActiveAndEnabled: true, isEnabled: true })
            return new(RectOf(widget, bounds), NeededWeight);
        if (widget is Label label)
            return new(RectOf(widget, label.TextBounds), string.IsNullOrWhiteSpace(label.text) ? 0 : TextWeight);
        if (widget.Name == "Icon" || widget.GetComponent<Toggle>() is { IsActiveAndEnabled: true })
            return new(RectOf(widget, bounds), TextWeight);
        return new(RectOf(widget, new(bounds.Center, figureSize * widget.height)),
            widget.GetComponent<CameraView>().Alive() ? FigureWeight : 0);
    }

    // Returns the upper and lower edges of a window or list, because a message shouldn't cover them.
    IEnumerable<Taken> FrameOf(Widget widget)
    {
        if (widget is not Sprite sprite || widget.Name != "Window" && sprite.spriteName is not ("Well" or "AlbumPage"))
            yield break;
        var rect = RectOf(widget, widget.LocalBounds);
        yield return Strip(rect, rect.Min.Y - EdgeHeight, rect.Min.Y + EdgeHeight);
        yield return Strip(rect, rect.Max.Y - (widget.Name == "Window" ? HeaderHeight : EdgeHeight), rect.Max.Y + EdgeHeight);
    }

    static Taken Strip(Bounds rect, float low, float high)
        => new(new() { Min = rect.Min with { Y = low }, Max = rect.Max with { Y = high } }, FrameWeight);

    static float Overlap(in Bounds message, Vector3 shift, in Bounds other)
    {
        var size = Vector3.Min(message.Max + shift, other.Max) - Vector3.Max(message.Min + shift, other.Min);
        return Math.Max(size.X, 0) * Math.Max(size.Y, 0);
    }

    Bounds RectOf(Widget widget, Bounds bounds, Vector3 around = default)
    {
        var origin = toast.Transform;
        var (a, b) = (origin.ToLocal(widget.Transform.ToWorld(bounds.Min)), origin.ToLocal(widget.Transform.ToWorld(bounds.Max)));
        return new() { Min = Vector3.Min(a, b) - around, Max = Vector3.Max(a, b) + around };
    }
}
