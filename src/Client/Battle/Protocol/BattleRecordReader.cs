using System.Reflection;

namespace Larkfield;

/// Reads the records that battles speak in: their public fields in the order they are declared, with nothing between them.
/// Nothing tells a record's length, so a class must name each field of its form, needed or not.
public static class BattleRecordReader
{
    public static T Read<T>(BinaryReader from) => Form<T>.Read(from);

    public static T Read<T>(byte[] bytes)
    {
        using var from = new BinaryReader(new MemoryStream(bytes));
        return Read<T>(from);
    }

    static readonly Dictionary<Type, Delegate> plain = new Delegate[]
    {
        (BinaryReader from) => from.ReadBoolean(), (BinaryReader from) => from.ReadByte(), (BinaryReader from) => from.ReadSByte(),
        (BinaryReader from) => from.ReadInt16(), (BinaryReader from) => from.ReadUInt16(),
        (BinaryReader from) => from.ReadInt32(), (BinaryReader from) => from.ReadUInt32(),
        (BinaryReader from) => from.ReadInt64(), (BinaryReader from) => from.ReadUInt64(),
        (BinaryReader from) => from.ReadSingle(), (BinaryReader from) => from.ReadDouble(),
        VLUtil.ReadStringI, VLUtil.ReadByteArray,
    }.ToDictionary(read => read.Method.ReturnType);

    static class Form<T>
    {
        public static readonly Func<BinaryReader, T> Read = (Func<BinaryReader, T>)Make(typeof(T));
    }

    static Delegate Make(Type type)
    {
        if (plain.TryGetValue(type, out var read))
            return read.Method.IsStatic ? read.Method.CreateDelegate(typeof(Func<,>).MakeGenericType(typeof(BinaryReader), type))
                : read.Method.CreateDelegate(typeof(Func<,>).MakeGenericType(typeof(BinaryReader), type), read.Target);
        if (type.IsSZArray)
            return Call(nameof(ArrayOf), type.GetElementType()!);
        return type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Dictionary<,>)
            ? Call(nameof(MapOf), type.GetGenericArguments()) : Call(nameof(RecordOf), type);
    }

    static Delegate Call(string maker, params Type[] types)
        => (Delegate)typeof(BattleRecordReader).GetMethod(maker, BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(types).Invoke(null, null)!;

    static Func<BinaryReader, E[]> ArrayOf<E>() => from => VLUtil.ReadArray(from, () => Form<E>.Read(from));

    static Func<BinaryReader, Dictionary<K, V>> MapOf<K, V>() where K : notnull
        => from => VLUtil.ReadDic(from, () => Form<K>.Read(from), () => Form<V>.Read(from));

    static Func<BinaryReader, R> RecordOf<R>() where R : new()
    {
        var fields = typeof(R).GetFields(BindingFlags.Public | BindingFlags.Instance)
            .Select(field => (Field)Activator.CreateInstance(typeof(Field<>).MakeGenericType(field.FieldType), MemberTable.Of(field))!).ToArray();
        return from =>
        {
            object record = new R();
            foreach (var field in fields)
                field.Fill(record, from);
            return (R)record;
        };
    }

    abstract class Field
    {
        public abstract void Fill(object record, BinaryReader from);
    }

    sealed class Field<V>(FieldMember<V> field) : Field
    {
        public override void Fill(object record, BinaryReader from)
        {
            var value = Form<V>.Read(from);
            field.Ref(record) = value;
        }
    }
}
