using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A rectangle on a panel. This base class draws nothing: it only gives an object a size and a position in the
/// drawing order. Layouts set the members in lower case. A width or height that isn't set is the natural one, such as
/// the size of a picture or text. Widgets are drawn in the order of their panel's depth, then their own depth, then the
/// scene tree. They inherit opacity.</summary>
public class Widget : Component, ILayoutSize
{
    const int Natural = -1;

    [Kept] int ownWidth = Natural, ownHeight = Natural, ownDepth;
    [Kept] Pivot ownPivot = Pivot.Center;
    [Kept] Vector4 ownColor = Vector4.One;
    [Kept] bool isGray;
    Vector4 tint = Vector4.One;

    // Set and used by the panel that draws this widget.
    internal Panel? panel;
    internal int drawIndex, parentIndex, seenRevision;
    internal float finalAlpha = 1;
    internal Matrix4x4 toPanel;
    internal bool geometryChanged = true, refill;
    internal UIVertex[] vertices = [];
    internal int vertexCount;
    internal Bounds drawnBounds, panelBounds;

    public int width
    {
        get => HasOwnWidth ? ownWidth : NaturalSize.Width;
        set => Resize(Math.Max(0, value), ownHeight);
    }

    public int height
    {
        get => HasOwnHeight ? ownHeight : NaturalSize.Height;
        set => Resize(ownWidth, Math.Max(0, value));
    }

    /// <summary>The drawing order within a panel. Higher values are drawn on top.</summary>
    public int depth
    {
        get => ownDepth;
        set
        {
            if (ownDepth == value)
                return;
            ownDepth = value;
            MarkOrderChanged();
        }
    }

    /// <summary>The point of the rectangle that is placed at the object's position.</summary>
    public Pivot pivot
    {
        get => ownPivot;
        set => Change(ref ownPivot, value);
    }

    public Vector4 color
    {
        get => ownColor;
        set
        {
            var sameHue = ownColor with { W = 0 } == value with { W = 0 };
            ownColor = value;   // If only the opacity has changed, the widget's quads stay the same.
            if (!sameHue)
                MarkChanged();
        }
    }

    public float alpha
    {
        get => ownColor.W;
        set => ownColor.W = value;
    }

    /// <summary>Whether to draw the widget in grey, to show that it is unavailable.</summary>
    public bool gray
    {
        get => isGray;
        set => Change(ref isGray, value);
    }

    /// <summary>A colour that is multiplied with the widget's own. Controls such as buttons use it to show their
    /// state.</summary>
    internal Vector4 Tint
    {
        get => tint;
        set => Change(ref tint, value);
    }

    internal bool HasOwnWidth => ownWidth >= 0;
    internal virtual bool HasOwnHeight => ownHeight >= 0;
    protected virtual (int Width, int Height) NaturalSize => (0, 0);

    public Vector2 LocalSize => new(width, height);

    /// <summary>The rectangle relative to the object's origin.</summary>
    public Bounds LocalBounds
    {
        get
        {
            var size = new Vector3(width, height, 0);
            var min = -size * new Vector3(ownPivot.Fraction(), 0);
            return new() { Min = min, Max = min + size };
        }
    }

    /// <summary>The widget's opacity, multiplied by that of all widgets and panels above it in the tree. Updated at
    /// each drawing.</summary>
    public float FinalAlpha => finalAlpha * (panel.Alive() ? panel.FinalAlpha : 1);

    public void SetSize(float width, float height) => Stretch(width, height);

    /// <summary>Sets the width and the height. Null leaves a value unchanged.</summary>
    internal void Stretch(float? width, float? height)
        => Resize(width is { } w ? (int)MathF.Round(Math.Max(0, w)) : ownWidth,
            height is { } h ? (int)MathF.Round(Math.Max(0, h)) : ownHeight);

    void Resize(int width, int height)
    {
        if (ownWidth == width && ownHeight == height)
            return;
        (ownWidth, ownHeight) = (width, height);
        MarkChanged();
        OnResized();
    }

    /// <summary>Updates the anchors of this widget and of its children after its size has changed.</summary>
    protected void OnResized()
    {
        if (ReferenceEquals(Object, null))
            return;
        Anchor.UpdateOwn(Object);
        Anchor.UpdateChildren(Object);
    }

    /// <summary>Resets the size to the natural one. For pictures, that is their size in pixels.</summary>
    public virtual void MakePixelPerfect() => Resize(Natural, Natural);

    /// <summary>Requests that the geometry is rebuilt before the next drawing.</summary>
    public void MarkChanged() => geometryChanged = true;

    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        MarkChanged();
    }

    void MarkOrderChanged()
    {
        if (!ReferenceEquals(panel, null))
            panel.MarkOrderChanged();
    }

    protected override void OnEnabled()
    {
        geometryChanged = true;
        Panel.Join(this);
    }

    protected override void OnDisabled()
    {
        MarkOrderChanged();
        panel = null;
    }

    /// <summary>The texture for all quads of this widget, or null for a plain colour.</summary>
    internal virtual Texture? DrawnTexture => null;

    /// <summary>Writes the quads into `vertices`, relative to the object's origin. Doesn't apply the widget's
    /// opacity.</summary>
    internal virtual void BuildGeometry() => vertexCount = 0;

    /// <summary>The colour in which the widget is drawn, without its opacity.</summary>
    private protected uint VertexColor => Pack((Theme.Current.Colors.Soften(ownColor) * tint) with { W = 1 });

    private protected Span<UIVertex> Reserve(int count)
    {
        if (vertices.Length < vertexCount + count)
            Array.Resize(ref vertices, vertexCount == 0 ? count : (vertexCount + count) * 3 / 2);
        vertexCount += count;
        return vertices.AsSpan(vertexCount - count, count);
    }

    private protected void AddQuad(Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax, uint color)
    {
        var quad = Reserve(4);
        quad[0] = new(new(min, 0), uvMin, color);
        quad[1] = new(new(min.X, max.Y, 0), new(uvMin.X, uvMax.Y), color);
        quad[2] = new(new(max, 0), uvMax, color);
        quad[3] = new(new(max.X, min.Y, 0), new(uvMax.X, uvMin.Y), color);
    }

    /// <summary>Whether to align the widget to whole pixels. Texts need this to look sharp.</summary>
    private protected virtual bool SnapsToPixels => false;

    /// <summary>Writes the vertices, transformed into the panel's space and with the widget's opacity.</summary>
    internal void WriteTo(Span<UIVertex> to, ReadOnlySpan<UIVertex> from)
    {
        var matrix = toPanel;
        if (SnapsToPixels && matrix is { M12: 0, M21: 0 })
        {
            var pixel = UIRoot.PixelSize;
            (matrix.M41, matrix.M42) = (MathF.Round(matrix.M41 / pixel) * pixel, MathF.Round(matrix.M42 / pixel) * pixel);
        }
        var opacity = (uint)(Math.Clamp(finalAlpha, 0, 1) * 255 + 0.5f);
        for (var i = 0; i < from.Length; i++)
        {
            var color = from[i].Color;
            to[i] = new(Vector3.Transform(from[i].Position, matrix), from[i].UV,
                color & 0xFFFFFF | ((color >> 24) * opacity + 127) / 255 << 24);
        }
    }

    internal static uint Pack(Vector4 color)
    {
        var c = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return (uint)c.X | (uint)c.Y << 8 | (uint)c.Z << 16 | (uint)c.W << 24;
    }
}
