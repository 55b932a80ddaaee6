using System.Reflection;

namespace Larkfield;

/// <summary>The fields of a record type that can be read from JSON, by their keys.</summary>
sealed class RecordFields
{
    readonly List<FieldReader> fields = [];
    readonly Dictionary<string, FieldReader>.AlternateLookup<ReadOnlySpan<char>> byKey;

    RecordFields(Type type, IEnumerable<(string Key, FieldInfo Field)> selected)
    {
        var asList = typeof(IDecodeJsonAsList).IsAssignableFrom(type);
        var found = new Dictionary<string, FieldReader>();
        byKey = found.GetAlternateLookup<ReadOnlySpan<char>>();
        foreach (var (key, field) in selected)
        {
            var reader = FieldReader.Of(key, fields.Count, field);
            if (found.TryAdd(key, reader) || asList)
                fields.Add(reader);
            else
                Log.Warning($"{key} is duplciated. in {type.FullName}");
        }
    }

    /// <summary>Returns the fields selected by the type's JSON attributes, with the keys that these define.</summary>
    public static RecordFields ToRead(Type type) => new(type, VLJsonBase.Fields<VLJsonToObject, VLJsonNoDefaultToObject>(type));

    /// <summary>Returns all public fields. Their names are the keys in the JSON.</summary>
    public static RecordFields ByName(Type type)
        => new(type, type.GetFields(BindingFlags.Public | BindingFlags.Instance).Select(field => (field.Name, field)));

    /// <summary>Reads the members of an object into the record. The opening bracket has already been read. Skips
    /// members without a matching field.</summary>
    public void Fill(object record, JsonStreamReader reader)
    {
        var next = 0;
        while (reader.Next('}'))
        {
            var key = VLFromJson.ParseKeyString(reader, out _);
            FieldReader? field;
            // Most JSON texts list the members in the order of the fields, so compare with the next field first.
            if (next < fields.Count && key.SequenceEqual(fields[next].Key))
                field = fields[next];
            else
                byKey.TryGetValue(key, out field);
            VLFromJson.ExpectColon(reader);
            if (field == null)
            {
                VLFromJson.Skip(reader);
                continue;
            }
            field.Read(record, reader);
            next = field.Index + 1;
        }
    }

    /// <summary>Reads the elements of an array into the fields, in order. The opening bracket has already been
    /// read.</summary>
    public void FillInOrder(object record, JsonStreamReader reader)
    {
        for (var i = 0; reader.Next(']'); i++)
            fields[i].Read(record, reader);
    }

    abstract class FieldReader(string key, int index)
    {
        public readonly string Key = key;
        public readonly int Index = index;

        public abstract void Read(object record, JsonStreamReader reader);

        public static FieldReader Of(string key, int index, FieldInfo field)
            => (FieldReader)Activator.CreateInstance(typeof(FieldReader<>).MakeGenericType(field.FieldType), key, index,
                MemberTable.Of(field))!;
    }

    sealed class FieldReader<V>(string key, int index, FieldMember<V> field) : FieldReader(key, index)
    {
        JsonParser<V>? parser;

        public override void Read(object record, JsonStreamReader reader)
        {
            var value = (parser ??= JsonParser<V>.Shared).Read(reader);
            field.Ref(record) = value;
        }
    }
}
