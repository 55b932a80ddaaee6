using System.Linq.Expressions;
using System.Reflection;

namespace Larkfield;

/// <summary>Marks a data record of the battle protocol. `BattleCodec` provides its `Read` and `EncodeBody`
/// methods.</summary>
public interface IBattleRecord;

/// <summary>Reads and writes battle records: all public fields in the order of their declaration, so even unused fields
/// must be declared. `Read` can't read lists of 128 or more entries from `Write`, because the two directions of the
/// protocol encode the length differently.</summary>
public static class BattleCodec
{
    public static T Read<T>(BinaryReader from) => Reader<T>.Read(from);

    public static T Read<T>(byte[] bytes)
    {
        using var from = new BinaryReader(new MemoryStream(bytes));
        return Read<T>(from);
    }

    /// <summary>Reads all fields of this record from the stream, and returns the record.</summary>
    public static T Read<T>(this T record, BinaryReader from) where T : class, IBattleRecord
        => Filler<T>.Fill(record, from);

    public static void Write<T>(BinaryWriter to, T value) => Writer<T>.Write(to, value);

    public static void EncodeBody<T>(this T record, BinaryWriter to) where T : class, IBattleRecord => Write(to, record);

    /// <summary>Compiles a function that reads a value of the given type.</summary>
    internal static Func<BinaryReader, object> ReaderOf(Type type)
        => Expression.Lambda<Func<BinaryReader, object>>(Reading(type), reader).Compile();

    internal static Action<BinaryWriter, object> WriterOf(Type type)
    {
        var value = Expression.Parameter(typeof(object));
        var body = Writing(Expression.Convert(value, type));
        return Expression.Lambda<Action<BinaryWriter, object>>(body, writer, value).Compile();
    }

    static readonly ParameterExpression reader = Expression.Parameter(typeof(BinaryReader));
    static readonly ParameterExpression writer = Expression.Parameter(typeof(BinaryWriter));

    static class Reader<T>
    {
        public static readonly Func<BinaryReader, T> Read
            = Expression.Lambda<Func<BinaryReader, T>>(Reading(typeof(T)), reader).Compile();
    }

    static class Filler<T>
    {
        static readonly ParameterExpression record = Expression.Parameter(typeof(T));

        public static readonly Func<T, BinaryReader, T> Fill = Expression.Lambda<Func<T, BinaryReader, T>>(
            Expression.Block([
                .. FieldsOf(typeof(T)).Select(f => Expression.Assign(Expression.Field(record, f), Reading(f.FieldType))),
                record]),
            record, reader).Compile();
    }

    static class Writer<T>
    {
        static readonly ParameterExpression value = Expression.Parameter(typeof(T));

        public static readonly Action<BinaryWriter, T> Write
            = Expression.Lambda<Action<BinaryWriter, T>>(Writing(value), writer, value).Compile();
    }

    static Expression Reading(Type type)
    {
        if (type.IsPrimitive)
            return Expression.Call(reader, "Read" + type.Name, null);
        if (type == typeof(string))
            return Expression.Call(typeof(VLUtil), nameof(VLUtil.ReadStringI), null, reader);
        if (type == typeof(byte[]))
            return Expression.Call(typeof(VLUtil), nameof(VLUtil.ReadByteArray), null, reader);
        if (type.IsSZArray)
            return Expression.Call(typeof(BattleCodec), nameof(ReadArray), [type.GetElementType()!], reader);
        if (IsMap(type))
            return Expression.Call(typeof(BattleCodec), nameof(ReadMap), type.GenericTypeArguments, reader);
        var fields = FieldsOf(type).Select(field => Expression.Bind(field, Reading(field.FieldType)));
        return Expression.MemberInit(Expression.New(type), fields);
    }

    static Expression Writing(Expression value)
    {
        var type = value.Type;
        if (type.IsPrimitive)
            return Expression.Call(writer, typeof(BinaryWriter).GetMethod(nameof(BinaryWriter.Write), [type])!, value);
        if (type == typeof(string))
            return Expression.Call(typeof(VLUtil), nameof(VLUtil.WriteString), null, writer, value);
        if (type == typeof(byte[]))
            return Expression.Call(typeof(BattleCodec), nameof(WriteBytes), null, writer, value);
        if (type.IsSZArray)
            return Expression.Call(typeof(BattleCodec), nameof(WriteArray), [type.GetElementType()!], writer, value);
        if (IsMap(type))
            return Expression.Call(typeof(BattleCodec), nameof(WriteMap), type.GenericTypeArguments, writer, value);

        // The protocol can't represent null, so a null record is written as an empty one.
        var record = Expression.Variable(type);
        return Expression.Block(typeof(void), [record], [
            Expression.Assign(record, type.IsValueType ? value : Expression.Coalesce(value, Expression.New(type))),
            .. FieldsOf(type).Select(field => Writing(Expression.Field(record, field)))]);
    }

    static bool IsMap(Type type) => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Dictionary<,>);

    static IEnumerable<FieldInfo> FieldsOf(Type type)
        => type.GetFields(BindingFlags.Public | BindingFlags.Instance).OrderBy(field => field.MetadataToken);

    static E[] ReadArray<E>(BinaryReader from) => VLUtil.ReadArray(from, () => Read<E>(from));

    static Dictionary<K, V> ReadMap<K, V>(BinaryReader from) where K : notnull
        => VLUtil.ReadDic(from, () => Read<K>(from), () => Read<V>(from));

    static void WriteBytes(BinaryWriter to, byte[]? bytes) => VLUtil.WriteByteArray(to, bytes ?? []);

    static void WriteArray<E>(BinaryWriter to, E[]? all) => VLUtil.Write(to, all, element => Write(to, element));

    static void WriteMap<K, V>(BinaryWriter to, Dictionary<K, V>? all) where K : notnull
        => VLUtil.Write(to, all, key => Write(to, key), value => Write(to, value));
}
