using System.Numerics;

namespace Larkfield.Engine;

/// <summary>
/// Positions an object relative to the edges of a frame: the nearest widget or clipping panel above it, the screen, or
/// another object. Setting two opposite distances also determines its size:
/// <code><![CDATA[
///  <Anchor left="0" right="0" top="0" bottom="0" />   fills the frame
///  <Anchor right="16" top="16" />      in the upper right corner
///  <Anchor centerX="0" bottom="24" />     centred, near the lower edge
/// ]]></code>
/// </summary>
public sealed class Anchor : Component
{
    static readonly List<Anchor> following = [];

    /// <summary>The object's distances from the sides of the widget that it is anchored to. Null for a free
    /// side.</summary>
    public float? left, right, top, bottom;

    /// <summary>The position relative to the centre of the widget that this object is anchored to, to the right and
    /// up.</summary>
    public float? centerX, centerY;

    /// <summary>Whether distances are measured from the edges of the screen, not from those of the nearest widget or
    /// panel.</summary>
    public bool screen;

    /// <summary>If set, the anchor follows the widget of this object instead of the nearest widget or panel
    /// above.</summary>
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
        // Don't use `foreach`, because an update may show or hide other anchors and so change the list.
        for (var i = 0; i < following.Count; i++)
            following[i].Update();
    }

    /// <summary>Updates all anchors that depend on an object whose size has changed.</summary>
    internal static void UpdateChildren(SceneObject o)
    {
        foreach (var child in o.ChildList)
            if (child.GetComponent<Anchor>() is { Enabled: true, screen: false } anchor)
                anchor.Update();
            else if (!TryGetBox(child, out _))
                UpdateChildren(child);
    }

    /// <summary>Updates the anchor of an object whose size has changed.</summary>
    internal static void UpdateOwn(SceneObject o)
    {
        if (o.GetComponent<Anchor>() is { IsActiveAndEnabled: true, isUpdating: false } anchor)
            anchor.Update();
    }

    /// <summary>Updates the object's size and position now, for code that measures it before the next frame.</summary>
    internal static void CatchUp(SceneObject o)
    {
        foreach (var component in o.ComponentList)
            if (component is Label label)
                label.FollowSize();
            else if (component is Anchor { Enabled: true } anchor && !o.ActiveInHierarchy)
                anchor.Update();
    }

    /// <summary>Updates the object's position and size immediately.</summary>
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

    // Finds the rectangle to which this object is anchored, in the coordinates of its parent.
    bool FindFrame(out Bounds frame)
    {
        if (screen)
        {
            var root = Object.GetComponentAbove<UIRoot>() is { } found ? found.Object : Object.Root;
            // On a screen with an odd number of pixels, panels are shifted by half a pixel to stay sharp. Enlarge the
            // frame accordingly, so that a widget that fills the screen leaves no gap.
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
        // Round to remove small errors from the conversion through world space.
        (frame.Min, frame.Max) = (Round(frame.Min), Round(frame.Max));
        return true;

        static Vector3 Round(Vector3 v) => new(MathF.Round(v.X, 2), MathF.Round(v.Y, 2), v.Z);
    }

    // Gets the widget's rectangle, or the panel's clip rectangle without its scroll offset.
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
