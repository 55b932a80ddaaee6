using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>Draws the layers of a sprite: its fills, lines and shadows. Each is drawn on the shape that surrounds it in
/// the XML file or, without one, on the sprite's rounded box. Lengths are in UI units.
/// <code>
///   Shapes and their attributes:
///     Box       a rounded rectangle: inset (left, top, right, bottom), corner, place (left, top, width, height)
///     Round     an ellipse: inset, place
///     Path      any outline: d (written as in SVG files)
///     Icon      an icon: of (its name), inset, turn (in degrees)
///     Text      a text in the middle of its area: of (the text), font, size, apart (extra space between letters)
///     Hills     a row of hills: top (from the area's upper edge to their middle height), rough (how far they rise
///               above it and fall below it), long (the length of a hill), seed (of the random numbers)
///     Scatter   boxes at random places, each with the layers inside: count, seed, size (smallest and largest), place,
///               lower (on hills: how far below the hills' outline the boxes may stand)
///   Layers and their attributes:
///     Fill      colors, turn, center
///     Line      colors, width, side (in, out or on the edge)
///     Shadow    color, blur, down, right, grow
///     Inner     a shadow inside the shape: color, blur, down, right
/// </code></summary>
sealed class Painter(SKCanvas canvas, Palette palette, IconSet icons)
{
    // A shape to paint. For hills, `Top` returns the y of their outline at an x.
    readonly record struct Shape(SKPath Path, SKRect Area, float Corner, Func<float, float>? Top = null);

    /// <summary>The sprite's parameters by name. "$name" in a layer's attribute is replaced by the parameter's
    /// value.</summary>
    public IReadOnlyDictionary<string, string> Parameters = new Dictionary<string, string>();

    public void Draw(IEnumerable<Node> layers, SKRect box, float corner) => DrawAll(layers, BoxShape(box, corner));

    void DrawAll(IEnumerable<Node> layers, Shape shape)
    {
        foreach (var node in layers)
            try
            {
                Draw(InsertValues(node), shape);
            }
            catch (Exception e) when (e is FormatException or ArgumentException)
            {
                throw node.Error(e.Message);
            }
    }

    // Replaces each "$name" in the attributes of a layer by the value of the sprite's parameter with this name.
    Node InsertValues(Node node)
    {
        if (!node.Element.Attributes().Any(a => a.Value.Contains('$')))
            return node;
        var filled = new System.Xml.Linq.XElement(node.Element);
        foreach (var attribute in filled.Attributes())
            foreach (var (name, value) in Parameters.OrderByDescending(p => p.Key.Length))
                attribute.Value = attribute.Value.Replace("$" + name, value);
        if (filled.Attributes().FirstOrDefault(a => a.Value.Contains('$')) is { } left)
            throw node.Error($"{left.Name.LocalName}: the sprite has no value for {left.Value}");
        return node with { Element = filled };
    }

    void Draw(Node node, Shape shape)
    {
        switch (node.Kind)
        {
            case "Box":
                node.AllowOnly("inset", "corner", "place");
                var area = Inset(ReadArea(node, shape.Area), node);
                DrawAll(node.Children,
                    BoxShape(area, node.Number("corner", Math.Max(0, shape.Corner - (area.Left - shape.Area.Left)))));
                break;
            case "Round":
                node.AllowOnly("inset", "place");
                var round = Inset(ReadArea(node, shape.Area), node);
                using (var oval = new SKPathBuilder())
                {
                    oval.AddOval(round);
                    DrawAll(node.Children, new(oval.Detach(), round, 0));
                }
                break;
            case "Path":
                node.AllowOnly("d");
                var path = SKPath.ParseSvgPathData(node.Text("d")) ?? throw new FormatException("d is no path as in SVG files");
                path.Transform(SKMatrix.CreateTranslation(shape.Area.Left, shape.Area.Top));
                DrawAll(node.Children, new(path, path.Bounds, 0));
                break;
            case "Icon":
                node.AllowOnly("of", "inset", "turn");
                DrawAll(node.Children, IconShape(node, Inset(shape.Area, node)));
                break;
            case "Text":
                node.AllowOnly("of", "font", "size", "apart");
                DrawAll(node.Children, TextShape(node, shape.Area));
                break;
            case "Hills":
                node.AllowOnly("top", "rough", "long", "seed");
                DrawAll(node.Children, HillShape(node, shape.Area));
                break;
            case "Scatter":
                node.AllowOnly("count", "seed", "size", "place", "lower");
                foreach (var (box, _) in Scatter(node, shape))
                    DrawAll(node.Children, BoxShape(box, 0));
                break;
            case "Fill":
                node.AllowOnly("colors", "turn", "center");
                DrawFill(node, shape);
                break;
            case "Line":
                node.AllowOnly("colors", "width", "side", "turn");
                DrawLine(node, shape);
                break;
            case "Shadow":
                node.AllowOnly("color", "blur", "down", "right", "grow", "under");
                DrawShadow(node, shape);
                break;
            case "Inner":
                node.AllowOnly("color", "blur", "down", "right");
                DrawInner(node, shape);
                break;
            default:
                throw node.Error(
                    $"There is no layer <{node.Kind}>.{Engine.TypeTable.Suggest(node.Kind, ["Box", "Round", "Path", "Icon", "Text", "Hills", "Scatter", "Fill", "Line", "Shadow", "Inner"])}");
        }
    }

    static SKRect Inset(SKRect area, Node node)
    {
        if (!node.Has("inset"))
            return area;
        var n = node.Numbers("inset", 4);   // The order of the values is left, top, right, bottom.
        return new(area.Left + n[0], area.Top + n[1], area.Right - n[2], area.Bottom - n[3]);
    }

    // Returns the part of an area selected by the attribute `place` (left, top, width, height), or all of it.
    static SKRect ReadArea(Node node, SKRect area)
    {
        if (!node.Has("place"))
            return area;
        var n = node.Numbers("place", 4);
        return SKRect.Create(area.Left + n[0], area.Top + n[1], n[2], n[3]);
    }

    static Shape BoxShape(SKRect area, float corner)
    {
        using var path = new SKPathBuilder();
        path.AddRoundRect(new SKRoundRect(area, corner));
        return new(path.Detach(), area, corner);
    }

    Shape IconShape(Node node, SKRect area)
    {
        var path = new SKPath(icons.Find(node.Text("of")));
        var scale = Math.Min(area.Width, area.Height) / IconSet.Size;
        path.Transform(SKMatrix.CreateRotationDegrees(node.Number("turn", 0), IconSet.Size / 2, IconSet.Size / 2)
            .PostConcat(SKMatrix.CreateScale(scale, scale))
            .PostConcat(SKMatrix.CreateTranslation(area.MidX - IconSet.Size / 2 * scale, area.MidY - IconSet.Size / 2 * scale)));
        return new(path, area, 0);
    }

    Shape TextShape(Node node, SKRect area)
    {
        using var font = new SKFont(icons.Typeface(node.Text("font")), node.Number("size", 40));
        var (text, apart) = (node.Text("of"), node.Number("apart", 0));
        using var letters = new SKPathBuilder();
        var x = 0f;
        foreach (var letter in text.EnumerateRunes())
        {
            using var outline = font.GetTextPath(letter.ToString(), new SKPoint(x, 0));
            letters.AddPath(outline);
            x += font.MeasureText(letter.ToString()) + apart;
        }
        var path = letters.Detach();
        path.Transform(SKMatrix.CreateTranslation(area.MidX - (x - apart) / 2, area.MidY - path.Bounds.MidY));
        return new(path, path.Bounds, 0);
    }

    // Creates a row of hills that fills the area down to its lower edge. Their outline is random, but always the same
    // for the same `seed`.
    static Shape HillShape(Node node, SKRect area)
    {
        var (middle, rough, length) = (node.Number("top", area.Height / 2), node.Number("rough", 20), node.Number("long", 400));
        var random = new Random((int)node.Number("seed", 1));
        // The hills are the sum of three sine waves with these random phases.
        var (a, b, c) = (random.NextSingle() * 9, random.NextSingle() * 9, random.NextSingle() * 9);
        using var path = new SKPathBuilder();
        path.MoveTo(area.Left, area.Bottom);
        for (var x = area.Left; x <= area.Right + 4; x += 4)
            path.LineTo(x, Top(x));
        path.LineTo(area.Right, area.Bottom);
        path.Close();
        return new(path.Detach(), new(area.Left, area.Top + middle - rough, area.Right, area.Bottom), 0, Top);

        float Top(float x)
        {
            var at = x / length * MathF.Tau;
            return area.Top + middle - rough * (0.62f * MathF.Sin(at + a) + 0.27f * MathF.Sin(at * 2.3f + b)
                + 0.11f * MathF.Sin(at * 5.1f + c));
        }
    }

    // Returns random boxes in which copies of a drawing are scattered, from back to front. On hills, the copies stand
    // on the ground. In any other shape, they can be anywhere in its area.
    static IEnumerable<(SKRect Box, float Depth)> Scatter(Node node, Shape shape)
    {
        var random = new Random((int)node.Number("seed", 1));
        var area = ReadArea(node, shape.Area);
        var (sizes, lower) = (node.Numbers("size", 2), node.Number("lower", 0));
        var boxes = new List<(SKRect Box, float Depth)>();
        for (var i = 0; i < (int)node.Number("count", 10); i++)
        {
            var size = float.Lerp(sizes[0], sizes[1], random.NextSingle());
            var x = area.Left + random.NextSingle() * area.Width;
            var down = random.NextSingle();
            var y = shape.Top is { } top ? top(x) + down * lower - size * 0.94f : area.Top + down * area.Height - size / 2;
            boxes.Add((SKRect.Create(x - size / 2, y, size, size), y + size));
        }
        return boxes.OrderBy(b => b.Depth);
    }

    // Creates the gradient that the node describes: from top to bottom, rotated by its `turn` in degrees. If the node
    // has a `center` (x, y and radius as fractions of the area's size), the gradient is radial.
    SKShader Shader(Node node, SKRect area)
    {
        var (colors, positions) = palette.Gradient(node.Text("colors"));
        if (node.Has("center"))
        {
            var c = node.Numbers("center", 3);
            return SKShader.CreateRadialGradient(new(area.Left + c[0] * area.Width, area.Top + c[1] * area.Height),
                c[2] * area.Width, colors, positions, SKShaderTileMode.Clamp);
        }
        var angle = node.Number("turn", 0) * MathF.PI / 180;
        var (x, y) = (MathF.Sin(angle), MathF.Cos(angle));
        var half = (Math.Abs(x) * area.Width + Math.Abs(y) * area.Height) / 2;
        return SKShader.CreateLinearGradient(new(area.MidX - x * half, area.MidY - y * half),
            new(area.MidX + x * half, area.MidY + y * half), colors, positions, SKShaderTileMode.Clamp);
    }

    void DrawFill(Node node, Shape shape)
    {
        using var shader = Shader(node, shape.Area);
        using var paint = new SKPaint { IsAntialias = true, Shader = shader, IsDither = true };
        canvas.DrawPath(shape.Path, paint);
    }

    // Draws a line along the shape's edge: inside it, outside it or on it. With "out", fill the shape afterwards,
    // because the line also covers the inner side.
    void DrawLine(Node node, Shape shape)
    {
        var side = node.Text("side", "in");
        var width = node.Number("width", 1);
        using var shader = Shader(node, shape.Area);
        using var paint = new SKPaint
        {
            IsAntialias = true, Shader = shader, IsStroke = true, StrokeWidth = side == "on" ? width : width * 2,
            StrokeJoin = SKStrokeJoin.Round, StrokeCap = SKStrokeCap.Round
        };
        canvas.Save();
        if (side == "in")
            canvas.ClipPath(shape.Path, SKClipOperation.Intersect, antialias: true);
        else if (side is not ("out" or "on"))
            throw new FormatException("side should be in, out or on");
        canvas.DrawPath(shape.Path, paint);
        canvas.Restore();
    }

    // Draws the shape's shadow. With the attribute `under`, it is also visible through a transparent shape.
    void DrawShadow(Node node, Shape shape)
    {
        using var paint = Blurred(node);
        canvas.Save();
        if (node.Text("under", "false") != "true")
            canvas.ClipPath(shape.Path, SKClipOperation.Difference, antialias: true);
        canvas.Translate(node.Number("right", 0), node.Number("down", 0));
        if (node.Number("grow", 0) is > 0 and var grow)
        {
            paint.Style = SKPaintStyle.StrokeAndFill;
            paint.StrokeWidth = grow * 2;
            paint.StrokeJoin = SKStrokeJoin.Round;
        }
        canvas.DrawPath(shape.Path, paint);
        canvas.Restore();
    }

    // Draws a shadow or glow inside the shape, starting at its edge.
    void DrawInner(Node node, Shape shape)
    {
        using var paint = Blurred(node);
        using var around = new SKPathBuilder();
        around.AddRect(SKRect.Inflate(shape.Path.Bounds, 60, 60));
        using var rect = around.Detach();
        using var outside = rect.Op(shape.Path, SKPathOp.Difference);
        canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, antialias: true);
        canvas.Translate(node.Number("right", 0), node.Number("down", 0));
        canvas.DrawPath(outside, paint);
        canvas.Restore();
    }

    SKPaint Blurred(Node node)
    {
        var paint = new SKPaint { IsAntialias = true, Color = palette.Find(node.Text("color")) };
        if (node.Number("blur", 0) is > 0 and var blur)
            paint.MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur / 2);
        return paint;
    }
}
