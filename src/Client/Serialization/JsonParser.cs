using System.Globalization;
using System.Runtime.CompilerServices;

namespace Larkfield;

/// <summary>Marks a record type whose JSON is an array with the field values in order.</summary>
public interface IDecodeJsonAsList;

/// <summary>Reads the values of one type. Looks up the parsers of its members or elements only at the first read, so
/// that a type may contain itself.</summary>
abstract class JsonParser
{
    public abstract object? ReadObject(JsonStreamReader reader);

    public static JsonParser Of(Type type)
        => (JsonParser)typeof(JsonParser<>).MakeGenericType(type).GetField(nameof(JsonParser<int>.Shared))!.GetValue(null)!;

    static readonly Dictionary<Type, JsonParser> scalars = new JsonParser[]
    {
        new Scalar<object?>(VLFromJson.ParseAny),
        new Scalar<string?>(VLFromJson.ParseString),
        new Scalar<bool>(VLFromJson.ParseBool),
        new Scalar<char>(VLFromJson.ParseChar),
        new Scalar<sbyte>(VLFromJson.ParseInteger<sbyte>),
        new Scalar<short>(VLFromJson.ParseInteger<short>),
        new Scalar<int>(VLFromJson.ParseInteger<int>),
        new Scalar<long>(VLFromJson.ParseInteger<long>),
        new Scalar<byte>(VLFromJson.ParseInteger<byte>),
        new Scalar<ushort>(VLFromJson.ParseInteger<ushort>),
        new Scalar<uint>(VLFromJson.ParseInteger<uint>),
        new Scalar<ulong>(VLFromJson.ParseInteger<ulong>),
        new Scalar<float>(VLFromJson.ParseReal<float>),
        new Scalar<double>(VLFromJson.ParseReal<double>),
        new Scalar<byte[]?>(VLFromJson.ParseByteArray),
        new Scalar<DateTime>(VLFromJson.ParseDateTime),
        new Scalar<UUID?>(VLFromJson.ParseUUID),
    }.ToDictionary(parser => parser.GetType().GetGenericArguments()[0]);

    private protected static JsonParser Create(Type type)
    {
        if (scalars.TryGetValue(type, out var scalar))
            return scalar;
        if (type.IsEnum)
            return Make(typeof(EnumParser<,>), type, Enum.GetUnderlyingType(type));
        if (typeof(IDecodeJsonAsList).IsAssignableFrom(type))
            return Make(typeof(RecordParser<>), type);
        if (VLJsonBase.GetDictionaryKeyType(type) is { } key)
            return Make(typeof(DictionaryParser<,,>), type, key, VLJsonBase.GetDictionaryValueType(type)!);
        if (type.IsSZArray)
            return Make(typeof(ArrayParser<>), type.GetElementType()!);
        if (VLJsonBase.GetListElementType(type) is { } element)
            return Make(typeof(ListParser<,>), type, element);
        return Make(typeof(RecordParser<>), type);
    }

    static JsonParser Make(Type kind, params Type[] arguments)
        => (JsonParser)Activator.CreateInstance(kind.MakeGenericType(arguments))!;

    sealed class Scalar<T>(Func<JsonStreamReader, T> read) : JsonParser<T>
    {
        public override T Read(JsonStreamReader reader) => read(reader);
    }
}

abstract class JsonParser<T> : JsonParser
{
    public static readonly JsonParser<T> Shared = (JsonParser<T>)Create(typeof(T));

    public abstract T Read(JsonStreamReader reader);
    public override object? ReadObject(JsonStreamReader reader) => Read(reader);
}

/// <summary>Reads enumeration values, which JSON contains as numbers.</summary>
sealed class EnumParser<T, N> : JsonParser<T> where T : struct where N : struct
{
    public override T Read(JsonStreamReader reader) => Unsafe.BitCast<N, T>(JsonParser<N>.Shared.Read(reader));
}

sealed class ArrayParser<E> : JsonParser<E[]?>
{
    readonly ListParser<List<E>, E> list = new();

    public override E[]? Read(JsonStreamReader reader) => list.Read(reader)?.ToArray();
}

sealed class ListParser<L, E> : JsonParser<L?> where L : class, IList<E>
{
    JsonParser<E>? element;

    public override L? Read(JsonStreamReader reader)
    {
        if (VLFromJson.IsNull(reader, '['))
            return null;
        var parser = element ??= JsonParser<E>.Shared;
        var list = Activator.CreateInstance<L>();
        while (reader.Next(']'))
            list.Add(parser.Read(reader));
        return list;
    }
}

sealed class DictionaryParser<D, K, V> : JsonParser<D?> where D : class, IDictionary<K, V>
{
    JsonParser<V>? element;

    public override D? Read(JsonStreamReader reader)
    {
        if (VLFromJson.IsNull(reader, '{'))
            return null;
        var parser = element ??= JsonParser<V>.Shared;
        var dictionary = Activator.CreateInstance<D>();
        while (reader.Next('}'))
        {
            var key = Key(reader);
            VLFromJson.ExpectColon(reader);
            dictionary[key] = parser.Read(reader);
        }
        return dictionary;
    }

    static K Key(JsonStreamReader reader)
    {
        var text = VLFromJson.ParseKeyString(reader, out _);
        if (typeof(K) == typeof(string))
            return (K)(object)reader.Intern(text);
        if ((typeof(K) == typeof(int) || typeof(K) == typeof(long) || typeof(K).IsEnum)
            && long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number))
            return typeof(K).IsEnum ? (K)Enum.ToObject(typeof(K), number) : (K)Convert.ChangeType(number, typeof(K));
        throw new ArgumentException($"\"{text}\" is no key of type {typeof(K)}.");
    }
}

sealed class RecordParser<T> : JsonParser<T?>
{
    static readonly bool asList = typeof(IDecodeJsonAsList).IsAssignableFrom(typeof(T));

    RecordFields? fields;

    public override T? Read(JsonStreamReader reader) => ReadObject(reader) is T record ? record : default;

    public override object? ReadObject(JsonStreamReader reader)
    {
        if (VLFromJson.IsNull(reader, asList ? '[' : '{'))
            return null;
        fields ??= RecordFields.ToRead(typeof(T));
        object record = Activator.CreateInstance<T>()!;
        if (asList)
            fields.FillInOrder(record, reader);
        else
            fields.Fill(record, reader);
        return record;
    }
}
