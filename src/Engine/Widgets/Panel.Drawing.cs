using System.Numerics;

namespace Larkfield.Engine;

// Groups a panel's widgets into draw calls. Widgets with the same texture share a call, unless that would change which
// widget covers which. A call is only rebuilt if one of its widgets has changed or moved.
public sealed partial class Panel
{
    // A group of widgets that share a draw call.
    sealed class Batch
    {
        public readonly DrawCall Call = new();
        public readonly List<Widget> Widgets = [];
        public Bounds Bounds;
        public int Count;
        public bool Refill;
    }

    // Only this many of the last batches are searched for one that a widget can join, to save time.
    const int FarthestBatch = 12;

    readonly List<Widget> widgets = [];   // The widgets in the order of the object tree.
    readonly List<Widget> drawOrder = [];
    readonly List<Batch> batches = [];
    readonly List<DrawCall> calls = [];
    Panel? outer;
    Widget? outerWidget;
    int preparedIn, seenRevision, placedCalls;
    float placedPixelSize;
    bool orderChanged = true, isOnScreen;
    internal bool hasChanges = true;

    /// <summary>The panel's draw calls, from bottom to top.</summary>
    public IReadOnlyList<DrawCall> DrawCalls => calls;

    internal void AddCallsTo(List<DrawCall> all) => all.AddRange(calls);

    /// <summary>The panel's widgets, from bottom to top.</summary>
    internal IReadOnlyList<Widget> DrawOrder => drawOrder;

    /// <summary>The panel's opacity, multiplied by that of its parent widgets and panels.</summary>
    public float FinalAlpha { get; private set; } = 1;

    internal void MarkOrderChanged() => orderChanged = hasChanges = true;

    /// <summary>The first step of a refresh. Finds the widgets, computes their order and opacity, and builds their
    /// quads. Building text can change a font's texture, which requires another pass over all panels.</summary>
    internal void Prepare(int pass)
    {
        if (preparedIn == pass)
            return;
        preparedIn = pass;
        if (orderChanged)
            CollectWidgets();
        if (!ReferenceEquals(outer, null))
            outer.Prepare(pass);   // First update the outer panel, because this panel's opacity depends on it.
        FinalAlpha = alpha * (!ReferenceEquals(outerWidget, null)
            ? outerWidget.FinalAlpha : !ReferenceEquals(outer, null) ? outer.FinalAlpha : 1);
        foreach (var widget in widgets)
        {
            var inherited = widget.parentIndex < 0 ? 1 : widgets[widget.parentIndex].finalAlpha;
            var opacity = widget.alpha * widget.Tint.W * inherited;
            if (opacity != widget.finalAlpha)
            {
                widget.finalAlpha = opacity;
                widget.refill = hasChanges = true;
            }
            if (widget.geometryChanged && opacity > 0)
                BuildGeometry(widget);
            if (widget.seenRevision != widget.Transform.Revision)
                FollowTransform(widget);
        }
    }

    /// <summary>Only updates the order of the widgets. Needed to find the target of a touch on an object that has just
    /// been shown.</summary>
    internal void PrepareOrder()
    {
        if (orderChanged)
            CollectWidgets();
    }

    void CollectWidgets()
    {
        orderChanged = false;
        hasChanges = true;
        widgets.Clear();
        isOnScreen = GetComponentAbove<UIRoot>().Alive();
        FindOuter();
        Collect(Object, -1);
        drawOrder.Clear();
        foreach (var widget in widgets)   // Insertion sort, which keeps the tree order among widgets of equal depth.
        {
            var at = drawOrder.Count;
            while (at > 0 && drawOrder[at - 1].depth > widget.depth)
                at--;
            drawOrder.Insert(at, widget);
        }
        for (var i = 0; i < drawOrder.Count; i++)
            drawOrder[i].drawIndex = i;
    }

    void FindOuter()
    {
        outer = null;
        outerWidget = null;
        for (var at = Object.Parent; !ReferenceEquals(at, null); at = at.Parent)
            foreach (var component in at.ComponentList)
            {
                if (component is Widget { IsActiveAndEnabled: true } widget && ReferenceEquals(outerWidget, null))
                    outerWidget = widget;
                if (component is Panel { IsActiveAndEnabled: true } panel)
                {
                    outer = panel;
                    return;
                }
            }
    }

    void Collect(SceneObject o, int parent)
    {
        var first = parent;
        foreach (var component in o.ComponentList)
        {
            if (component is Panel { Enabled: true } && !ReferenceEquals(component, this))
                return;   // Another panel draws this object and everything below it.
            if (component is not Widget { Enabled: true } widget)
                continue;
            if (first == parent)
                first = widgets.Count;
            widget.panel = this;
            widget.parentIndex = parent;
            widget.seenRevision = -1;
            widgets.Add(widget);
        }
        foreach (var child in o.ChildList)
            if (child.ActiveInHierarchy)
                Collect(child, first);
    }

    void BuildGeometry(Widget widget)
    {
        widget.geometryChanged = false;
        widget.vertexCount = 0;
        widget.BuildGeometry();
        widget.drawnBounds = Bounds.Nothing;
        foreach (ref readonly var vertex in widget.vertices.AsSpan(0, widget.vertexCount))
            widget.drawnBounds.Enclose(vertex.Position);
        widget.refill = hasChanges = true;
        widget.panelBounds = widget.drawnBounds.Transformed(widget.toPanel);
    }

    void FollowTransform(Widget widget)
    {
        var toPanel = widget.Transform.LocalToWorld * Transform.WorldToLocal;
        widget.seenRevision = widget.Transform.Revision;
        if (IsSame(toPanel, widget.toPanel))
            return;   // The widget moved together with the panel, so its quads stay valid.
        widget.toPanel = toPanel;
        widget.panelBounds = widget.drawnBounds.Transformed(toPanel);
        widget.refill = hasChanges = true;
    }

    // Whether two matrices are equal except for rounding errors.
    static bool IsSame(in Matrix4x4 a, in Matrix4x4 b)
        => (a.Translation - b.Translation).LengthSquared() < 4e-6f
            && MathF.Abs(a.M11 - b.M11) + MathF.Abs(a.M12 - b.M12) + MathF.Abs(a.M13 - b.M13) < 2e-5f
            && MathF.Abs(a.M21 - b.M21) + MathF.Abs(a.M22 - b.M22) + MathF.Abs(a.M23 - b.M23) < 2e-5f;

    /// <summary>Completes the refresh that `Prepare` has begun. Updates the draw calls and their positions.</summary>
    internal void Finish()
    {
        if (hasChanges)
        {
            hasChanges = false;
            GroupWidgets();
        }
        var clip = ClipPixels;
        for (var i = 0; i < calls.Count; i++)
        {
            calls[i].Alpha = FinalAlpha;
            calls[i].Clip = clip;
            calls[i].ClipSoftness = clipping == Clipping.Soft ? clipSoftness / UIRoot.PixelSize : default;
        }
        if (seenRevision == Transform.Revision && placedCalls == calls.Count && placedPixelSize == UIRoot.PixelSize)
            return;
        PlaceCalls();
    }

    // Positions the draw calls. On the screen they are aligned to whole pixels, to keep text sharp while a view
    // scrolls. Names above heads and similar panels move smoothly instead.
    void PlaceCalls()
    {
        var matrix = Transform.LocalToWorld;
        (seenRevision, placedCalls, placedPixelSize) = (Transform.Revision, calls.Count, UIRoot.PixelSize);
        if (isOnScreen && matrix is { M12: 0, M21: 0 })
            matrix.Translation = EventCamera.SnapToPixels(matrix.Translation, Object.Layer);
        foreach (var call in calls)
            call.PanelToWorld = matrix;
    }

    void GroupWidgets()
    {
        var used = 0;
        foreach (var batch in batches)
            (batch.Count, batch.Refill, batch.Bounds) = (0, false, Bounds.Nothing);
        foreach (var widget in drawOrder)
            if (widget.finalAlpha > 0 && widget.vertexCount > 0)
                AddToBatch(widget, ref used);
        calls.Clear();
        for (var i = 0; i < used; i++)
        {
            var batch = batches[i];
            if (batch.Count < batch.Widgets.Count)
            {
                batch.Widgets.RemoveRange(batch.Count, batch.Widgets.Count - batch.Count);
                batch.Refill = true;
            }
            if (batch.Refill)
                Fill(batch);
            calls.Add(batch.Call);
        }
        for (var i = used; i < batches.Count; i++)
        {
            batches[i].Widgets.Clear();
            // Release the texture, or it would stay in memory as long as the panel exists.
            batches[i].Call.Texture = null;
        }
    }

    void AddToBatch(Widget widget, ref int used)
    {
        var batch = FindBatch(widget, used);
        if (batch == null)
        {
            if (used == batches.Count)
                batches.Add(new());
            batch = batches[used++];
            var effect = widget.gray ? UIEffect.Gray : UIEffect.None;
            if (!ReferenceEquals(batch.Call.Texture, widget.DrawnTexture) || batch.Call.Effect != effect)
                batch.Refill = true;
            (batch.Call.Texture, batch.Call.Effect) = (widget.DrawnTexture, effect);
        }
        if (batch.Count == batch.Widgets.Count)
            batch.Widgets.Add(null!);
        batch.Refill |= widget.refill || !ReferenceEquals(batch.Widgets[batch.Count], widget);
        batch.Widgets[batch.Count++] = widget;
        batch.Bounds.Enclose(widget.panelBounds);
        widget.refill = false;
    }

    // Finds a batch that the widget can join without changing which widgets cover each other.
    Batch? FindBatch(Widget widget, int used)
    {
        var texture = widget.DrawnTexture;
        var effect = widget.gray ? UIEffect.Gray : UIEffect.None;
        for (var i = used - 1; i >= Math.Max(0, used - FarthestBatch); i--)
        {
            var batch = batches[i];
            if (ReferenceEquals(batch.Call.Texture, texture) && batch.Call.Effect == effect)
                return batch;
            if (Covers(widget.panelBounds, batch))
                return null;
        }
        return null;
    }

    static bool Covers(in Bounds bounds, Batch batch)
    {
        if (!Overlap(bounds, batch.Bounds))
            return false;
        for (var i = 0; i < batch.Count; i++)
            if (Overlap(bounds, batch.Widgets[i].panelBounds))
                return true;
        return false;
    }

    static bool Overlap(in Bounds a, in Bounds b)
        => a.Min.X < b.Max.X && a.Max.X > b.Min.X && a.Min.Y < b.Max.Y && a.Max.Y > b.Min.Y;

    static void Fill(Batch batch)
    {
        var call = batch.Call;
        var count = 0;
        foreach (var widget in batch.Widgets)
            count += widget.vertexCount;
        if (call.Vertices.Length < count)
            call.Vertices = new UIVertex[Math.Max(count, call.Vertices.Length * 3 / 2)];
        call.VertexCount = count;
        call.Version++;
        var to = call.Vertices.AsSpan(0, count);
        foreach (var widget in batch.Widgets)
        {
            var from = widget.vertices.AsSpan(0, widget.vertexCount);
            widget.WriteTo(to[..from.Length], from);
            to = to[from.Length..];
        }
    }

    // The clipping rectangle in screen pixels, intersected with those of the outer panels.
    Vector4? ClipPixels
    {
        get
        {
            var around = ReferenceEquals(outer, null) ? null : outer.ClipPixels;
            if (clipping == Clipping.None)
                return around;
            var (min, max) = (ClipMin, ClipMax);
            var a = EventCamera.ToPixels(Transform.ToWorld(new(min, 0)), Object.Layer);
            var b = EventCamera.ToPixels(Transform.ToWorld(new(max, 0)), Object.Layer);
            (min, max) = (Vector2.Min(a, b), Vector2.Max(a, b));
            if (around is { } outside)
            {
                min = Vector2.Max(min, new(outside.X, outside.Y));
                max = Vector2.Min(max, new(outside.X + outside.Z, outside.Y + outside.W));
            }
            max = Vector2.Max(min, max);
            return new(min, max.X - min.X, max.Y - min.Y);
        }
    }

    internal static void RebuildAll()
    {
        foreach (var panel in all)
            foreach (var widget in panel.widgets)
                widget.MarkChanged();
    }

    internal static void ForgetAll()
    {
        all.Clear();
        Array.Clear(panelCountBySortingLayer);
    }

    /// <summary>Makes the panels sort their widgets again after objects have moved in the object tree.</summary>
    internal static void ForgetOrder()
    {
        isOrderKnown = false;
        foreach (var panel in all)
            panel.MarkOrderChanged();
    }
}
