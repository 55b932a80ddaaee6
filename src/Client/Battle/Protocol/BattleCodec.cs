using System.Reflection;

namespace Larkfield;

/// A record that battles speak in. It gets `Read` and `EncodeBody` from BattleCodec.
public interface IBattleRecord;

/// The form of the records that battles speak in: their public fields in the order they are declared, with nothing between them.
/// Nothing tells a record's length, so a class must name each field of its form, needed or not.
/// Counts are read as the server writes them and written as it reads them: from 128 on, what is written here can't be read here.
public static class BattleCodec
{
    public static T Read<T>(BinaryReader from) => Form<T>.Coding.Read(from);

    public static T Read<T>(byte[] bytes)
    {
        using var from = new BinaryReader(new MemoryStream(bytes));
        return Read<T>(from);
    }

    /// Fills this record, and gives it back.
    public static T Read<T>(this T record, BinaryReader from) where T : class, IBattleRecord => Fields<T>.Fill(record, from);

    public static void EncodeBody<T>(this T record, BinaryWriter to) where T : class, IBattleRecord => Fields<T>.Write(record, to);

    sealed record Coding<T>(Func<BinaryReader, T> Read, Action<BinaryWriter, T> Write);

    static readonly Dictionary<Type, object> plain = new object[]
    {
        new Coding<bool>(from => from.ReadBoolean(), (to, value) => to.Write(value)),
        new Coding<byte>(from => from.ReadByte(), (to, value) => to.Write(value)),
        new Coding<sbyte>(from => from.ReadSByte(), (to, value) => to.Write(value)),
        new Coding<short>(from => from.ReadInt16(), (to, value) => to.Write(value)),
        new Coding<ushort>(from => from.ReadUInt16(), (to, value) => to.Write(value)),
        new Coding<int>(from => from.ReadInt32(), (to, value) => to.Write(value)),
        new Coding<uint>(from => from.ReadUInt32(), (to, value) => to.Write(value)),
        new Coding<long>(from => from.ReadInt64(), (to, value) => to.Write(value)),
        new Coding<ulong>(from => from.ReadUInt64(), (to, value) => to.Write(value)),
        new Coding<float>(from => from.ReadSingle(), (to, value) => to.Write(value)),
        new Coding<double>(from => from.ReadDouble(), (to, value) => to.Write(value)),
        new Coding<string>(VLUtil.ReadStringI, VLUtil.WriteString),
        new Coding<byte[]>(VLUtil.ReadByteArray, (to, bytes) => VLUtil.WriteByteArray(to, bytes ?? [])),
    }.ToDictionary(coding => coding.GetType().GenericTypeArguments[0]);

    static class Form<T>
    {
        public static readonly Coding<T> Coding = (Coding<T>)Make(typeof(T));
    }

    static object Make(Type type)
    {
        if (plain.TryGetValue(type, out var coding))
            return coding;
        if (type.IsSZArray)
            return Call(nameof(ArrayOf), type.GetElementType()!);
        return type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Dictionary<,>)
            ? Call(nameof(MapOf), type.GetGenericArguments()) : Call(nameof(RecordOf), type);
    }

    static object Call(string maker, params Type[] types)
        => typeof(BattleCodec).GetMethod(maker, BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(types).Invoke(null, null)!;

    static Coding<E[]> ArrayOf<E>() => new(
        from => VLUtil.ReadArray(from, () => Read<E>(from)),
        (to, all) => VLUtil.Write(to, all, element => Form<E>.Coding.Write(to, element)));

    static Coding<Dictionary<K, V>> MapOf<K, V>() where K : notnull => new(
        from => VLUtil.ReadDic(from, () => Read<K>(from), () => Read<V>(from)),
        (to, all) => VLUtil.Write(to, all, key => Form<K>.Coding.Write(to, key), value => Form<V>.Coding.Write(to, value)));

    /// The form has no way to say "none": an absent record is written as an empty one.
    static Coding<R> RecordOf<R>() where R : notnull, new()
        => new(from => Fields<R>.Fill(new R(), from), (to, record) => Fields<R>.Write((object?)record ?? new R(), to));

    static class Fields<R>
    {
        static readonly Field[] all = [.. typeof(R).GetFields(BindingFlags.Public | BindingFlags.Instance)
            .Select(field => (Field)Activator.CreateInstance(typeof(Field<>).MakeGenericType(field.FieldType), MemberTable.Of(field))!)];

        public static R Fill(object record, BinaryReader from)
        {
            foreach (var field in all)
                field.Fill(record, from);
            return (R)record;
        }

        public static void Write(object record, BinaryWriter to)
        {
            foreach (var field in all)
                field.Write(record, to);
        }
    }

    abstract class Field
    {
        public abstract void Fill(object record, BinaryReader from);
        public abstract void Write(object record, BinaryWriter to);
    }

    sealed class Field<V>(FieldMember<V> field) : Field
    {
        public override void Fill(object record, BinaryReader from)
        {
            var value = Read<V>(from);
            field.Ref(record) = value;
        }

        public override void Write(object record, BinaryWriter to) => Form<V>.Coding.Write(to, field.Ref(record));
    }
}
