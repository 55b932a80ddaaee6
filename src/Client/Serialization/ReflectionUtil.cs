namespace Larkfield;

/// <summary>Gives access to a field or a property, so that callers needn't distinguish between them.</summary>
[UnusedHere]
public interface IFieldOrPropertyXX
{
    Type FieldType { get; }
    object? GetValue(object? o);

    /// <summary>Sets the member. Does nothing if the value has the wrong type or the member is read-only.</summary>
    void SetValue(object? c, object? v);
}

[UnusedHere]
public static class ReflectionUtil
{
    /// <summary>Returns the public field with this name, or else the public property, or null if there is
    /// neither.</summary>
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
                // A preset may name a member that the component doesn't have or that has another type. Such members are
                // skipped.
            }
        }
    }
}
