using System.Numerics;

namespace Larkfield;

/// <summary>Darkens the screen except for one control, and shows an instruction next to it. Follows the control when it
/// moves.</summary>
public class TutorialSpotlight : Component
{
    // `Gap` is the space for the arrow between the highlighted control and the text. `Edge` is the text's minimum
    // distance from the edge of the screen.
    const float Gap = 84, Edge = 24;

    // The height of the skip button, which is above the window with the text, in UI units. Where the window is at the top
    // of the screen, the button is below it, because it would cover the screen's tabs.
    const float SkipHeight = 34;

    // The width of the frame's golden line, plus a small gap to the text beside it.
    const float LineWidth = 3;

    /// <summary>The path of the control to highlight. If empty, the `TutorialItemController` on this object finds the
    /// control.</summary>
    public string path = "";

    public float margin = 8;

    /// <summary>The frame around the highlighted control.</summary>
    public Widget? hole;

    /// <summary>The four parts that darken the screen on each side of the highlighted control.</summary>
    public Widget? left, right, above, below;

    /// <summary>The window with the tutorial's text. It is above the highlighted control if that is in the lower half
    /// of the screen, otherwise below it.</summary>
    public Widget? bubble;

    public SceneObject? skip;

    /// <summary>By how many UI units the window with the text is moved away from its automatic position.</summary>
    public Vector2 shift;

    /// <summary>Whether the control isn't on show any more, because the player has opened another screen.</summary>
    internal bool IsAway { get; private set; }

    // How long the player has seen the text, and how long he needs to read it, in seconds.
    float seenFor;
    const float ToRead = 3;

    // The space between the highlighted control and the left and right side of its frame. Calculated again only when
    // the control or its bounds have changed.
    float room;
    (SceneObject? Control, Vector3 Min, Vector3 Max) measured;

    static bool IsHeroAttacked => KBattleScript.s_instance.OrNull()?.Attackers.Any() == true;

    protected override void OnEnabled() => Show(false);
    protected override void OnDisabled() => GiveWay(false);

    protected override void OnUpdate()
    {
        if (!bubble.Alive() || bubble is { IsActiveAndEnabled: true, FinalAlpha: > 0 })
            seenFor += Clock.SeenDelta;
    }

    /// <summary>Whether the tutorial may hide because the player attacks somebody. Who goes on striking after a fight would
    /// otherwise never see it. So he first gets the time to read it, unless he is attacked.</summary>
    internal bool MayHideForFight => IsHeroAttacked || IsAway || seenFor >= ToRead;

    /// <summary>Moves the text a little, so that the player sees that the game has noticed his key, and where to
    /// look.</summary>
    internal void Nudge()
    {
        if (bubble.OrNull()?.GetComponent<TweenScale>() is not { } opening)
            return;
        opening.ResetToBeginning();
        opening.PlayForward();
    }

    protected override void OnLateUpdate()
    {
        if (GetComponent<FieldCover>() is { Enabled: false } cover)
        {
            // The player fights instead. The tutorial returns when he has time for it. Otherwise it would only darken the
            // screen between two fights.
            GiveWay(true);
            cover.Enabled = !AnnouncementTurn.IsTelling && !AnnouncementTurn.IsTellingUrgentNews
                && !(seenFor < ToRead ? IsHeroAttacked : AnnouncementTurn.IsHeroFighting || KBattleScript.IsPlayerStriking);
            return;
        }
        if (path == "" && !GetComponent<TutorialItemController>().Alive())
        {
            GiveWay(false);
            if (bubble.Alive())
                bubble.Transform.LocalPosition = new(shift, 0);
            bubble.OrNull()?.Object.SetActive(true);
            return;
        }
        var target = path != "" ? TransformUtil.Find(path) : GetComponent<TutorialItemController>().OrNull()?.targetObject;
        var isThere = target.Alive() && target.ActiveInHierarchy;
        // A step without a `path` may still be looking for its control.
        IsAway = !isThere && (path != "" || !ReferenceEquals(target, null));
        var isCovered = isThere && PopupManager.IsCovered(target!);
        GiveWay(isCovered);
        if (isThere && !isCovered)
            Surround(target!);
        else
            Show(false);
    }

    // Hides the tutorial while a popup covers the control that it explains, or while the player fights. Otherwise, the
    // tutorial would be drawn above the popup or the fight, and take its touches.
    void GiveWay(bool isHidden)
    {
        if (GetComponentAbove<Panel>() is { } tutorial)
            tutorial.alpha = isHidden ? 0 : 1;
    }

    void Show(bool isShown)
    {
        foreach (var part in (Widget?[])[hole, bubble])
            part.OrNull()?.Object.SetActive(isShown);
    }

    Bounds BoundsOf(SceneObject target)
    {
        var own = target.GetComponent<BoxCollider>() is { } box ? new Bounds(box.center, box.size)
            : Bounds.OfWidgets(target, target.Transform);
        return own.Transformed(target.Transform.LocalToWorld * Transform.WorldToLocal);
    }

    void Surround(SceneObject control)
    {
        Show(true);
        var target = BoundsOf(control);
        if (measured != (control, target.Min, target.Max))
        {
            measured = (control, target.Min, target.Max);
            room = MarginBeside(control, target);
        }
        var size = 2 * ToPixels(new Vector2(target.Size.X, target.Size.Y) / 2 + new Vector2(room, margin));
        var center = ToPixels(new(target.Center.X, target.Center.Y));
        Place(hole, size, center);
        // Twice the screen size, so that the dark areas around the highlighted control always reach the edges of the
        // screen.
        var screen = UIRoot.ScreenSize * 2;
        Place(left, new(screen.X, size.Y), new(-(size.X + screen.X) / 2, 0));
        Place(right, new(screen.X, size.Y), new((size.X + screen.X) / 2, 0));
        Place(above, new(2 * screen.X, screen.Y), new(0, (size.Y + screen.Y) / 2));
        Place(below, new(2 * screen.X, screen.Y), new(0, -(size.Y + screen.Y) / 2));
        if (!bubble.Alive())
            return;
        var most = UIRoot.ScreenSize / 2 - new Vector2(Edge) - bubble.LocalSize / 2;
        var up = (size.Y + bubble.height) / 2 + Gap;
        var at = new Vector2(center.X, center.Y < 0 ? center.Y + up : center.Y - up) + shift;
        var highest = most.Y - SkipHeight;
        bubble.Transform.LocalPosition = new(Vector2.Clamp(at, -most, most with { Y = highest }), 0);
        if (skip.Alive())
        {
            var place = skip.Transform.LocalPosition;
            skip.Transform.LocalPosition = place with { Y = at.Y < highest ? Math.Abs(place.Y) : -Math.Abs(place.Y) };
        }
    }

    // Rounds to whole pixels of the screen. Otherwise bright lines could appear between the dark areas around the spotlight.
    static Vector2 ToPixels(Vector2 length) => Vector2.Round(length / UIRoot.PixelSize) * UIRoot.PixelSize;

    // Returns the horizontal margin of the frame. It is reduced where the frame would cover the text of a neighbouring
    // menu entry.
    float MarginBeside(SceneObject control, Bounds target)
    {
        var free = margin;
        foreach (var neighbour in control.Parent.OrNull()?.Children ?? [])
            if (neighbour != control)
                foreach (var label in neighbour.GetComponentsBelow<Label>())
                {
                    var text = label.TextBounds.Transformed(label.Transform.LocalToWorld * Transform.WorldToLocal);
                    var gap = Math.Max(text.Min.X - target.Max.X, target.Min.X - text.Max.X);
                    if (gap > 0 && label.text != "" && text.Min.Y < target.Max.Y && text.Max.Y > target.Min.Y)
                        free = Math.Min(free, gap - LineWidth);
                }
        return free;
    }

    void Place(Widget? part, Vector2 size, Vector2 at)
    {
        if (!part.Alive())
            return;
        if (part.LocalSize != size)
            part.SetSize(size.X, size.Y);
        if (part != hole)   // a widget is whole units large, and would miss the spotlight's edge by half a pixel
            part.Transform.LocalScale = new(size / part.LocalSize, 1);
        part.Transform.LocalPosition = new(at, 0);
    }
}
