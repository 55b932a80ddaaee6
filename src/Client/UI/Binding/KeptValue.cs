namespace Larkfield;

/// <summary>Reads one member of many records. If a number hasn't changed since the last read, it returns the same boxed
/// object, so that callers only need to compare references.</summary>
abstract class KeptValue
{
    public abstract object? Read(object owner);

    public static KeptValue Of(Member member)
        => member is Member<bool> flag
            ? new Flag(flag) : member.Type.IsPrimitive || member.Type.IsEnum || member.Type == typeof(decimal)
        ? (KeptValue)Activator.CreateInstance(typeof(Number<>).MakeGenericType(member.Type), member)! : new Plain(member);

    sealed class Plain(Member member) : KeptValue
    {
        public override object? Read(object owner) => member.Get(owner);
    }

    sealed class Flag(Member<bool> member) : KeptValue
    {
        static readonly object yes = true, no = false;

        public override object? Read(object owner) => member.Read(owner) ? yes : no;
    }

    sealed class Number<V>(Member<V> member) : KeptValue where V : struct
    {
        V last;
        object? kept;

        public override object? Read(object owner)
        {
            var value = member.Read(owner);
            if (kept != null && EqualityComparer<V>.Default.Equals(value, last))
                return kept;
            last = value;
            return kept = value;
        }
    }
}
