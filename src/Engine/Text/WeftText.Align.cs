using System.Numerics;

namespace Larkfield.Engine;

public static partial class WeftText
{
    static readonly VLList<Vector3> alignedLine = new();

    /// <summary>Aligns one line of text according to `alignment`. The line consists of all vertices from `indexOffset`
    /// on. `elements` is the number of vertices per glyph: 1, 2 or 4.</summary>
    public static void Align(IList<Vector3> verts, int indexOffset, float printedWidth, int elements)
    {
        alignedLine.Clear();
        for (var i = indexOffset; i < verts.Count; i++)
            alignedLine.Add(verts[i]);
        Align2(alignedLine, 0, printedWidth, elements);
        for (var i = 0; i < alignedLine.size; i++)
            verts[indexOffset + i] = alignedLine[i];
    }

    /// <summary>Aligns a line like `Align`, but directly in the list instead of in a copy.</summary>
    public static void Align2(VLList<Vector3> verts, int indexOffset, float printedWidth, int elements)
        => AlignLine(verts.buf.AsSpan(indexOffset, verts.size - indexOffset), printedWidth, elements, 0);

    static void AlignLine(Span<Vector3> line, float printedWidth, int elements, float lineLeft)
    {
        switch (alignment)
        {
            case Alignment.Center:
                var shift = (rectWidth - printedWidth) * 0.5f;
                var isOdd = ((int)MathF.Round(rectWidth - printedWidth) & 1) != (rectWidth & 1);
                if (shift >= 0)
                    // If the middle lies between two pixels, add half a pixel, so that the letters stay sharp.
                    Shift(line, isOdd ? shift + 0.5f * fontScale : shift);
                break;
            case Alignment.Right:
                Shift(line, Math.Max(0, rectWidth - printedWidth));
                break;
            case Alignment.Justified:
                Justify(line, printedWidth, elements, lineLeft);
                break;
        }
    }

    static void Shift(Span<Vector3> line, float shift)
    {
        foreach (ref var vertex in line)
            vertex.X += shift;
    }

    // Distributes the glyphs over the full width. The first one keeps its position. Short lines aren't changed.
    static void Justify(Span<Vector3> line, float printedWidth, int elements, float lineLeft)
    {
        var glyphs = line.Length / elements;
        if (printedWidth < rectWidth * 0.65f || (rectWidth - printedWidth) * 0.5f < 1 || glyphs < 1)
            return;
        var scale = rectWidth / printedWidth;
        for (var k = 1; k < glyphs; k++)
        {
            var vertices = line.Slice(k * elements, elements);
            var x0 = vertices[0].X - lineLeft;
            var x1 = vertices[elements / 2].X - lineLeft;
            var width = x1 - x0;
            var progress = k / (glyphs - 1f);
            var left = MathF.Round(float.Lerp(x0 * scale, x1 * scale - width, progress)) + lineLeft;
            var right = MathF.Round(float.Lerp(x0 * scale + width, x1 * scale, progress)) + lineLeft;
            for (var i = 0; i < elements; i++)
                vertices[i].X = elements > 1 && i >= elements / 2 ? right : left;
        }
    }
}
