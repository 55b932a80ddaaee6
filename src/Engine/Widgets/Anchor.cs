using System.Numerics;

namespace Larkfield.Engine;

/// <summary>
/// Keeps an object at the edges of what it lies in: the nearest widget or clipping panel above it, the screen, or another
/// object. Two opposite distances also set its size:
/// <code><![CDATA[
///     <Anchor left="0" right="0" top="0" bottom="0" />   fills it
///     <Anchor right="16" top="16" />                     sits in its upper right corner
///     <Anchor centerX="0" bottom="24" />                 in the middle, near the lower edge
/// ]]></code>
/// </summary>
public sealed class Anchor : Component
{
    static readonly List<Anchor> following = [];

    /// <summary>Distances inwards from the sides of the frame; null leaves a side free.</summary>
    public float? left, right, top, bottom;

    /// <summary>Offsets of the middle, to the right and up.</summary>
    public float? centerX, centerY;

    /// <summary>Anchors to the screen instead of the nearest widget or panel.</summary>
    public bool screen;

    /// <summary>Anchors to this object's widget instead, and follows it.</summary>
    public SceneObject? target;

    bool isUpdating;

    protected override void OnEnabled()
    {
        Update();
        if (screen || target.Alive())
            following.Add(this);
    }

    protected override void OnDisabled() => following.Remove(this);

    /// <summary>Called in each frame. Updates anchors to a `target`, which doesn't notify them when it moves.</summary>
    internal static void UpdateFollowing()
    {
        for (var i = 0; i < following.Count; i++)   // an update may show or hide others
            following[i].Update();
    }

    /// <summary>Updates all that is anchored to an object whose size has changed.</summary>
    internal static void UpdateChildren(SceneObject o)
    {
        foreach (var child in o.ChildList)
            if (child.GetComponent<Anchor>() is { Enabled: true, screen: false } anchor)
                anchor.Update();
            else if (!TryGetBox(child, out _))
                UpdateChildren(child);
    }

    /// <summary>Updates the object's own anchor after its size has changed.</summary>
    internal static void UpdateOwn(SceneObject o)
    {
        if (o.GetComponent<Anchor>() is { IsActiveAndEnabled: true, isUpdating: false } anchor)
            anchor.Update();
    }

    /// <summary>Applies outstanding anchors, for code that measures an object before it is drawn: anchors don't follow
    /// a new text at once, and in hidden trees not at all.</summary>
    internal static void CatchUp(SceneObject o)
    {
        foreach (var component in o.ComponentList)
            if (component is Label label)
                label.FollowSize();
            else if (component is Anchor { Enabled: true } anchor && !o.ActiveInHierarchy)
                anchor.Update();
    }

    /// <summary>Positions the object now.</summary>
    public void Update()
    {
        if (!FindFrame(out var frame))
            return;
        var widget = Object.GetComponent<Widget>();
        var panel = Object.GetComponent<Panel>();
        TryGetBox(Object, out var own);
        var scale = Transform.LocalScale;
        var width = left is { } l && right is { } r ? Math.Max(0, frame.Size.X - l - r) / scale.X : (float?)null;
        var height = top is { } t && bottom is { } b ? Math.Max(0, frame.Size.Y - t - b) / scale.Y : (float?)null;
        if (widget.Alive())
        {
            isUpdating = true;
            widget.Stretch(width, height);
            isUpdating = false;
            own = widget.LocalBounds;
        }
        else if (panel.Alive())
        {
            own = new(own.Center, new(width ?? own.Size.X, height ?? own.Size.Y, 0));
            panel.SetSize(own.Size.X, own.Size.Y);
        }
        var scrolled = !widget.Alive() && panel.Alive() ? panel.clipOffset : default;
        var position = Transform.LocalPosition;
        position.X = Align(frame.Min.X, frame.Max.X, left, right, centerX, own.Min.X * scale.X, own.Max.X * scale.X,
            position.X + scrolled.X) - scrolled.X;
        position.Y = Align(frame.Min.Y, frame.Max.Y, bottom, top, centerY, own.Min.Y * scale.Y, own.Max.Y * scale.Y,
            position.Y + scrolled.Y) - scrolled.Y;
        Transform.LocalPosition = position;
    }

    static float Align(float from, float to, float? low, float? high, float? middle, float ownLow, float ownHigh, float unchanged)
        => low is { } l ? from + l - ownLow
        : high is { } h ? to - h - ownHigh
        : middle is { } m ? (from + to) / 2 + m - (ownLow + ownHigh) / 2
        : unchanged;

    // The rectangle to which it is anchored, in the space of this object's parent.
    bool FindFrame(out Bounds frame)
    {
        if (screen)
        {
            var root = Object.GetComponentAbove<UIRoot>() is { } found ? found.Object : Object.Root;
            // On a screen with an odd number of pixels, panels are drawn half a pixel aside to stay sharp. The frame is
            // larger by that on both sides, or a widget that fills the screen would leave a stripe.
            var slack = new Vector2(Screen.Width % 2, Screen.Height % 2) * UIRoot.PixelSize;
            frame = new(default, new(UIRoot.ScreenSize + slack, 0));
            return ToParent(root, ref frame);
        }
        if (target.Alive())
            return TryGetBox(target, out frame) && ToParent(target, ref frame);
        for (var at = Object.Parent; !ReferenceEquals(at, null); at = at.Parent)
            if (TryGetBox(at, out frame))
                return ToParent(at, ref frame);
        frame = default;
        return false;
    }

    bool ToParent(SceneObject from, ref Bounds frame)
    {
        var parent = Object.Parent;
        if (ReferenceEquals(parent, null))
            return false;
        if (ReferenceEquals(parent, from))
            return true;
        frame = frame.Transformed(from.Transform.LocalToWorld * parent.Transform.WorldToLocal);
        // removes the rounding errors of the conversion through world space
        (frame.Min, frame.Max) = (Round(frame.Min), Round(frame.Max));
        return true;

        static Vector3 Round(Vector3 v) => new(MathF.Round(v.X, 2), MathF.Round(v.Y, 2), v.Z);
    }

    // The widget's rectangle, or the panel's clip rectangle without its scrolling.
    static bool TryGetBox(SceneObject o, out Bounds box)
    {
        box = default;
        if (o.GetComponent<Widget>() is { } widget)
            box = widget.LocalBounds;
        else if (o.GetComponent<Panel>() is { clipping: not Clipping.None } panel)
            box = new(new(panel.baseClipRegion.X, panel.baseClipRegion.Y, 0),
                new(panel.baseClipRegion.Z, panel.baseClipRegion.W, 0));
        else
            return false;
        return true;
    }
}
