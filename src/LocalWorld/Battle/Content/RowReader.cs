using System.Globalization;
using System.Reflection;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Sets the public fields of a row from the texts of its cells. An empty cell doesn't change its field. The
/// content builder and the server both use this class, so they accept the same texts.</summary>
public static class RowReader
{
    public static FieldInfo[] Columns(Type row) => row.GetFields(BindingFlags.Public | BindingFlags.Instance);

    /// <summary>Creates a row. Throws a FormatException with the column's name if a cell is invalid.</summary>
    public static object Read(Type type, Func<string, string> cell, BattleNames names)
    {
        var row = Activator.CreateInstance(type)!;
        foreach (var column in Columns(type))
        {
            var text = cell(column.Name);
            try
            {
                if (text != "")
                    column.SetValue(row, Parse(column.FieldType, text, names));
            }
            catch (FormatException e)
            {
                throw new FormatException($"{column.Name} should be {e.Message}, not \"{text}\"");
            }
        }
        if (row is LookRow look)
            names.Looks[look.NAME] = look;
        return row;
    }

    static object? Parse(Type type, string text, BattleNames names)
    {
        if (type.IsArray)
            return ParseList(type.GetElementType()!, text, names);
        if (type.IsEnum)
            return char.IsLetter(text[0]) && Enum.TryParse(type, text, ignoreCase: true, out var value) ? value
                : throw new FormatException("one of " + string.Join(", ", Enum.GetNames(type)).ToLowerInvariant());
        return type.Name switch
        {
            nameof(String) => text,
            nameof(Int32) => int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number
                : throw new FormatException("a whole number"),
            nameof(Single) => float.Parse(text, CultureInfo.InvariantCulture),
            nameof(AssetId) => new AssetId((ushort)names.Number(BattleNames.Asset, text)),
            nameof(TextId) => new TextId((ushort)names.Number(BattleNames.Text, text)),
            nameof(StateId) => new StateId((byte)names.Number(BattleNames.State, text)),
            nameof(StatId) => new StatId((ushort)names.Number(BattleNames.Stat, text)),
            nameof(Formula) => new Formula(text, names),
            nameof(LookRow) => names.Looks.GetValueOrDefault(text) ?? throw new FormatException("a NAME of S_LOOK"),
            _ => null,   // The server doesn't use columns of other types.
        };
    }

    static Array ParseList(Type element, string text, BattleNames names)
    {
        var items = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var list = Array.CreateInstance(element, items.Length);
        for (var i = 0; i < items.Length; i++)
            list.SetValue(Parse(element, items[i], names), i);
        return list;
    }
}
