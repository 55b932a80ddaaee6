using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Larkfield;

/// <summary>Writes the values of one type. Chooses how to write them only at the first write, so that a type may
/// contain itself.</summary>
abstract class JsonWriter(VLToJson json)
{
    protected readonly VLToJson json = json;

    public abstract void WriteObject(JsonText text, object? o);
    public abstract void Replace(Action<TextWriter, object?> f);
    public abstract void ReplaceByPrettyDictionary();

    public static JsonWriter Of(Type type, VLToJson json)
        => (JsonWriter)Activator.CreateInstance(typeof(JsonWriter<>).MakeGenericType(type), json)!;
}

sealed class JsonWriter<V> : JsonWriter
{
    Action<JsonText, V> write;

    public JsonWriter(VLToJson json) : base(json)
        => write = (text, value) =>
        {
            write = json.customJson?.Invoke(typeof(V)) is { } custom
                ? (text, value) => custom(text, value)
                : (Action<JsonText, V>)JsonShapes.Of(typeof(V), json);
            write(text, value);
        };

    public void Write(JsonText text, V value) => write(text, value);
    public override void WriteObject(JsonText text, object? o) => write(text, (V)o!);
    public override void Replace(Action<TextWriter, object?> f) => write = (text, value) => f(text, value);
    public override void ReplaceByPrettyDictionary() => write = (Action<JsonText, V>)JsonShapes.PrettyDictionary(typeof(V), json);
}

/// <summary>Creates for each type the function that writes its values as JSON.</summary>
static class JsonShapes
{
    static readonly Dictionary<Type, Delegate> scalars = new Delegate[]
    {
        (JsonText text, string? value) => { if (value == null) text.Write("null"); else text.Quoted(value); },
        (JsonText text, bool value) => text.Write(value ? "true" : "false"),
        (JsonText text, char value) => text.Quoted([value]),
        Number<sbyte>, Number<short>, Number<int>, Number<long>,
        Number<byte>, Number<ushort>, Number<uint>, Number<ulong>,
        Real<float>, Real<double>,
        Date,
        (JsonText text, byte[]? value) => text.Write(value == null ? "null" : $"\"{Convert.ToBase64String(value)}\""),
        (JsonText text, UUID? value) => text.Write(value == null ? "null" : $"\"{value}\""),
        (JsonText text, JsonRawMessage? value) => text.Write(value?.rawMessage ?? "null"),
    }.ToDictionary(write => write.Method.GetParameters()[1].ParameterType);

    public static Delegate Of(Type type, VLToJson json)
    {
        if (scalars.TryGetValue(type, out var scalar))
            return scalar;
        if (type == typeof(object))
            return json.Write;
        if (type.IsEnum)
            return Make(nameof(Enumeration), json, type, Enum.GetUnderlyingType(type));
        if (VLJsonBase.GetDictionaryKeyType(type) != null)
            return Dictionary(type, json, ",");
        if (VLJsonBase.Arguments(type, typeof(ICollection<>)) is [var element])
            return Make(nameof(Sequence), json, type, element);
        return Make(nameof(Record), json, type);
    }

    public static Delegate PrettyDictionary(Type type, VLToJson json) => Dictionary(type, json, ",\n");

    static Delegate Dictionary(Type type, VLToJson json, string separator)
        => (Delegate)Generic(nameof(Dictionary), type, VLJsonBase.GetDictionaryKeyType(type)!,
            VLJsonBase.GetDictionaryValueType(type)!).Invoke(null, [json, separator])!;

    static Delegate Make(string shape, VLToJson json, params Type[] arguments)
        => (Delegate)Generic(shape, arguments).Invoke(null, [json])!;

    static MethodInfo Generic(string shape, params Type[] arguments)
        => typeof(JsonShapes).GetMethods(BindingFlags.Static | BindingFlags.NonPublic)
            .Single(m => m.Name == shape && m.IsGenericMethod).MakeGenericMethod(arguments);

    static void Number<T>(JsonText text, T value) where T : ISpanFormattable => text.Value(value);

    static void Real<T>(JsonText text, T value) where T : IFloatingPointIeee754<T>
    {
        if (!T.IsFinite(value))
            throw new ArgumentException($"JSON has no number for {value}.");
        text.Value(value);
    }

    // Writes a date as yyyy-MM-ddTHH:mm:ss.fffK. Writes it in parts, because the runtime has a fast path only for the
    // format "s".
    static void Date(JsonText text, DateTime value)
    {
        text.Write('"');
        text.Value(value, "s");
        text.Write('.');
        text.Value(value.Millisecond, "D3");
        if (value.Kind != DateTimeKind.Unspecified)
            text.Value(value, "%K");
        text.Write('"');
    }

    static Action<JsonText, T> Enumeration<T, N>(VLToJson json) where T : struct where N : struct, ISpanFormattable
        => (text, value) => text.Value(Unsafe.BitCast<T, N>(value));

    static Action<JsonText, C> Sequence<C, E>(VLToJson json) where C : IEnumerable<E>
    {
        var element = json.Writer<E>();
        return (text, sequence) =>
        {
            if (sequence == null)
            {
                text.Write("null");
                return;
            }
            text.Open('[');
            foreach (var item in sequence)
            {
                text.Separate(",");
                element.Write(text, item);
            }
            text.Close(']');
        };
    }

    static Action<JsonText, D> Dictionary<D, K, V>(VLToJson json, string separator) where D : IDictionary<K, V>
    {
        var name = json.Writer<K>();
        var element = json.Writer<V>();
        return (text, dictionary) =>
        {
            if (dictionary == null)
            {
                text.Write("null");
                return;
            }
            text.Open('{');
            foreach (var (key, value) in dictionary)
            {
                text.Separate(separator);
                // JSON keys must be strings. The types named here are written with quotation marks anyway; others, such
                // as numbers, need them added.
                var quote = key is string or char or DateTime or UUID ? "" : "\"";
                text.Write(quote);
                name.Write(text, key);
                text.Write(quote);
                text.Write(':');
                element.Write(text, value);
            }
            text.Close('}');
        };
    }

    static Action<JsonText, T> Record<T>(VLToJson json)
    {
        var fields = VLJsonBase.Fields<VLJsonToJson, VLJsonNoDefaultToJson>(typeof(T))
            .Select(f => (Action<JsonText, object>)Generic(nameof(Field), f.Field.FieldType)
                .Invoke(null, [json, f.Key, MemberTable.Of(f.Field)])!).ToArray();
        return (text, value) =>
        {
            if (value is not { } record)
            {
                text.Write("null");
                return;
            }
            object owner = record;
            (owner as IVLToJsonPreProcess)?.PreProcess();
            if (owner is IVLToJsonMarshaler marshaler)
            {
                marshaler.Marshal(json, text);
                return;
            }
            text.Open('{');
            foreach (var field in fields)
                field(text, owner);
            text.Close('}');
        };
    }

    static Action<JsonText, object> Field<F>(VLToJson json, string name, FieldMember<F> field)
    {
        var writer = json.Writer<F>();
        var key = $",{VLJson.ToJson(name)}:";
        return (text, record) =>
        {
            text.Key(key);
            writer.Write(text, field.Ref(record));
        };
    }
}
