using System.Collections;
using System.Reflection;

namespace Larkfield.LocalWorld;

public sealed partial class WireWriter
{
    /// <summary>Writes any battle message by reflection. This is slow and allocates, so use it only for rare
    /// messages.</summary>
    public WireWriter Message(vq.IServerMessage message)
        => Byte(message.GetType().GetCustomAttribute<vq.CodeAttribute>()!.Code).Value(message.GetType(), message);

    // Writes a value of any type. Null is written like an empty value.
    WireWriter Value(Type type, object? value) => value switch
    {
        bool flag => Bool(flag),
        byte number => Byte(number),
        short number => Short(number),
        ushort number => UShort(number),
        int number => Int(number),
        uint number => UInt(number),
        long number => Long(number),
        ulong number => ULong(number),
        float number => Float(number),
        string text => Text(text),
        byte[] bytes => Bytes(bytes),
        IDictionary map => Pairs(type.GenericTypeArguments, map),
        IList list => Array(list.Cast<object?>().ToList(), (to, item) => to.Value(type.GetElementType()!, item)),
        null when type.IsAssignableTo(typeof(IEnumerable)) => Leb(0),
        _ => Fields(value ?? Activator.CreateInstance(type)!),
    };

    WireWriter Pairs(Type[] types, IDictionary map)
    {
        Leb((ulong)map.Count);
        foreach (DictionaryEntry pair in map)
            Value(types[0], pair.Key).Value(types[1], pair.Value);
        return this;
    }

    WireWriter Fields(object record)
    {
        foreach (var field in record.GetType().GetFields(BindingFlags.Public | BindingFlags.Instance))
            Value(field.FieldType, field.GetValue(record));
        return this;
    }
}
