namespace Larkfield;

/// <summary>A field or property of an object, whichever it is.</summary>
public interface IFieldOrPropertyXX
{
    Type FieldType { get; }
    object? GetValue(object? o);

    /// <summary>Sets the member. Does nothing when the value does not fit or the member can't be set.</summary>
    void SetValue(object? c, object? v);
}

public static class ReflectionUtil
{
    /// <summary>The public field of this name, else the public property, else none.</summary>
    public static IFieldOrPropertyXX? GetFieldOrProperty(Type ty, string name)
        => MemberTable.Of(ty).Find(name) is { } member ? new FieldOrProperty(member) : null;

    sealed class FieldOrProperty(Member member) : IFieldOrPropertyXX
    {
        public Type FieldType => member.Type;

        public object? GetValue(object? o) => member.Get(o);

        public void SetValue(object? c, object? v)
        {
            try
            {
                member.Set(c, v);
            }
            catch (Exception)
            {
                // presets may name members that a component lacks or has with another type
            }
        }
    }
}
