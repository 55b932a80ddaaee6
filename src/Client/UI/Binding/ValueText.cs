using System.Globalization;

namespace Larkfield;

/// Reads a number, a flag or a text out of a record, as text. Most values are the same at each binding: the text is kept, and
/// nothing is boxed or made anew.
abstract class ValueText
{
    public abstract string Read(object owner);

    /// None for members whose values are more than a text.
    public static ValueText? Of(Member member)
    {
        if (member is Member<string?> text)
            return new Plain(text);
        return member.Type.IsPrimitive || member.Type.IsEnum || member.Type == typeof(decimal)
            ? (ValueText)Activator.CreateInstance(typeof(Kept<>).MakeGenericType(member.Type), member)! : null;
    }

    /// The same on every system.
    public static string Write(object? value) => value switch
    {
        null => "",
        string text => text,
        IFormattable number => number.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString() ?? "",
    };

    sealed class Plain(Member<string?> member) : ValueText
    {
        public override string Read(object owner) => member.Read(owner) ?? "";
    }

    sealed class Kept<V>(Member<V> member) : ValueText where V : struct
    {
        V last;
        string? text;

        public override string Read(object owner)
        {
            var value = member.Read(owner);
            if (text != null && EqualityComparer<V>.Default.Equals(value, last))
                return text;
            last = value;
            return text = Write(value);
        }
    }
}
