using System.Globalization;
using System.Numerics;
using Larkfield.LocalWorld;

namespace Larkfield.ContentBuilder;

/// <summary>Writes a cell's text in the binary format that the client reads. Throws a `FormatException` if the text is
/// invalid.</summary>
delegate void Cell(WireWriter to, string text);

/// <summary>Writers for the types of cells. List elements are separated by spaces, the fields of a record by colons,
/// and lists inside a record by commas. An empty cell means 0, "" or an empty list.</summary>
static class Cells
{
    public static readonly Cell Text = (to, text) => to.Text(text);
    public static readonly Cell Flag = (to, text) =>
        to.Bool(text switch { "" or "0" => false, "1" => true, _ => throw new FormatException("1 or 0") });
    public static readonly Cell Byte = (to, text) => to.Byte(Number<byte>(text));
    public static readonly Cell Short = (to, text) => to.Short(Number<short>(text));
    public static readonly Cell UShort = (to, text) => to.UShort(Number<ushort>(text));
    public static readonly Cell Int = (to, text) => to.Int(Number<int>(text));
    public static readonly Cell Real = (to, text) => to.Float(Number<float>(text));

    public static Cell List(Cell element, char separator = ' ')
        => (to, text) => to.Array(text.Split(separator, StringSplitOptions.RemoveEmptyEntries), (_, item) => element(to, item));

    public static Cell Record(params Cell[] fields) => (to, text) =>
    {
        var parts = text == "" ? [.. fields.Select(_ => "")] : text.Split(':');
        if (parts.Length != fields.Length)
            throw new FormatException($"{fields.Length} parts with colons between");
        foreach (var (field, part) in fields.Zip(parts))
            field(to, part);
    };

    public static T Number<T>(string text) where T : INumber<T>
        => text == "" ? T.Zero : T.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number
            : throw new FormatException(typeof(T) == typeof(float) ? "a number"
                : $"a whole number that fits {8 * System.Runtime.InteropServices.Marshal.SizeOf<T>()} bits");
}
