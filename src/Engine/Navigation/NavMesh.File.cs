/*
 * Turns a mesh's data into a compact byte array and back. `Write` and `Load` must handle the same
 * values in the same order, because nothing in the stream labels them; a change to one needs the
 * same change in the other. Lengths come before the lists they describe, so that `Load` knows how
 * much to read next.
 */
using System.IO.Compression;
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The file format: a signature, followed by compressed variable-length integers. Positions are in
/// millimetres. Most numbers are stored as the difference from the previous one.</summary>
public sealed partial class NavMesh
{
    static ReadOnlySpan<byte> Mark => "nav1"u8;

    public byte[] Save()
    {
        var file = new MemoryStream();
        file.Write(Mark);
        // Disposing the writer also finishes the compressed stream, so this has to happen before
        // `ToArray` copies the bytes.
        using (var writer = new BinaryWriter(new BrotliStream(file, CompressionLevel.SmallestSize, leaveOpen: true)))
            Write(writer);
        return file.ToArray();
    }

    void Write(BinaryWriter writer)
    {
        writer.Write7BitEncodedInt(Millimetres(Radius));
        writer.Write7BitEncodedInt(Millimetres(Height));
        writer.Write7BitEncodedInt(Data.Points.Length);
        // Goes through the points once per axis, because neighbouring values of one axis tend to
        // differ less than the X, Y and Z of one point. The differences start from 0 again for
        // each axis.
        for (var axis = 0; axis < 3; axis++)
            WriteDifferences(writer, Data.Points.Select(p => Millimetres(p[axis])));
        writer.Write7BitEncodedInt(Data.Polygons.Length);
        foreach (var polygon in Data.Polygons)
            writer.Write7BitEncodedInt(polygon.Length);
        WriteDifferences(writer, Data.Polygons.SelectMany(p => p));
        foreach (var count in Data.TrianglesPerPolygon)
            writer.Write7BitEncodedInt(count);
        // The length isn't stored: it is three times the sum of the counts above.
        WriteDifferences(writer, Data.Triangles);
    }

    /// <summary>Loads a navigation mesh. Throws a FormatException if the file isn't one.</summary>
    public static NavMesh Load(string name, ReadOnlyMemory<byte> file)
    {
        // The signature is not compressed, so a wrong or too short file is rejected before
        // anything is unpacked.
        if (!file.Span.StartsWith(Mark))
            throw new FormatException($"{name} is no navigation mesh");
        try
        {
            using var reader = new BinaryReader(new BrotliStream(new MemoryStream(file[Mark.Length..].ToArray()),
                CompressionMode.Decompress));
            var data = new NavMeshData
            {
                Radius = reader.Read7BitEncodedInt() / 1000f, Height = reader.Read7BitEncodedInt() / 1000f
            };
            var points = ReadCount(reader);
            var (x, y, z) = (ReadDifferences(reader, points), ReadDifferences(reader, points), ReadDifferences(reader, points));
            data.Points = [.. x.Select((_, i) => new Vector3(x[i] / 1000f, y[i] / 1000f, z[i] / 1000f))];
            var sizes = ReadCounts(reader, ReadCount(reader));
            var corners = ReadDifferences(reader, sizes.Sum());
            var first = 0;
            // `first` moves on with each polygon: sizes 3 and 4 take corners 0 to 2, then 3 to 6.
            data.Polygons = [.. sizes.Select(size => corners[first..(first += size)])];
            data.TrianglesPerPolygon = ReadCounts(reader, sizes.Length);
            data.Triangles = ReadDifferences(reader, data.TrianglesPerPolygon.Sum() * 3);
            return new(name, data);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or OverflowException or InvalidOperationException)
        {
            // A file that ends early arrives here as an EndOfStreamException, which is an
            // IOException.
            throw new FormatException($"The navigation mesh {name} is damaged", e);
        }
    }

    static int Millimetres(float metres) => (int)MathF.Round(metres * 1000);

    static void WriteDifferences(BinaryWriter writer, IEnumerable<int> numbers)
    {
        var before = 0;
        foreach (var number in numbers)
        {
            // For example, -3 becomes 5 and 3 becomes 6.
            var difference = number - before;
            // Zigzag encoding, so that small negative numbers also take only one byte.
            writer.Write7BitEncodedInt(difference << 1 ^ difference >> 31);
            before = number;
        }
    }

    static int[] ReadDifferences(BinaryReader reader, int count)
    {
        var numbers = new int[count];
        var before = 0;
        for (var i = 0; i < count; i++)
        {
            var packed = reader.Read7BitEncodedInt();
            // Undoes the zigzag encoding, then adds the previous number: 5 gives 2 ^ -1 = -3, and
            // 6 gives 3 ^ 0 = 3.
            numbers[i] = before += (int)((uint)packed >> 1) ^ -(packed & 1);
        }
        return numbers;
    }

    static int[] ReadCounts(BinaryReader reader, int count)
    {
        var counts = new int[count];
        for (var i = 0; i < count; i++)
            counts[i] = ReadCount(reader);
        return counts;
    }

    /// <summary>
    /// The limit of 16,777,215 stops a damaged count before an array of that size is allocated.
    /// </summary>
    static int ReadCount(BinaryReader reader)
        => reader.Read7BitEncodedInt() is >= 0 and < 1 << 24 and var count ? count : throw new InvalidDataException();
}
