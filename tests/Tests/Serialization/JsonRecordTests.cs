/*
 * Uses System.Text.Json as a second opinion on how `VLJson` reads and writes the game's types,
 * which are found by reflection. `Sample` builds a filled object of any such type, and `Theirs`
 * turns objects into text, so that two objects can be compared without an equality of their own.
 * One test passes samples back and forth between the libraries. Another first sends the text
 * through `Disturbed`, and expects both libraries to read the same values from the result. The
 * last test checks irregular input against values written by hand.
 */
using System.Collections;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization.Metadata;
using Larkfield.Tests.Core;

namespace Larkfield.Tests.Serialization;

/// <summary>Compares the game's JSON code with another library, for all of the game's records and replies.</summary>
public class JsonRecordTests
{
    /// <summary>
    /// System.Text.Json uses properties and skips fields by default. These options turn that
    /// around, as the records keep their data in fields.
    /// </summary>
    static readonly JsonSerializerOptions peer = new()
    {
        IncludeFields = true,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { FieldsOnly } },
    };

    static void FieldsOnly(JsonTypeInfo type)
    {
        if (type.Kind != JsonTypeInfoKind.Object)
            return;
        // Goes backwards, because a removal shifts the entries after it.
        for (var i = type.Properties.Count - 1; i >= 0; i--)
            if (type.Properties[i].AttributeProvider is PropertyInfo)
                type.Properties.RemoveAt(i);
    }

    static readonly Type[] Replies =
    [
        .. typeof(RC.user).Assembly.GetTypes().Where(type => type is { Namespace: "RC", IsNested: true })
    ];

    static string Theirs(object? value, Type type) => JsonSerializer.Serialize(value, type, peer);
    static object? Read(string json, Type type) => VLJson.ToObject(type, new StringReader(json));

    [Fact]
    public void Records_and_replies_pass_between_both_libraries() => Cultures.Each(() =>
    {
        foreach (var type in RkTypes.maps.Values.Concat(Replies))
        {
            var theirs = Theirs(Sample(type, 0), type);
            var record = Read(theirs, type);
            // Checks reading: what `VLJson` has read must give the same text again. The next line
            // checks writing, with the other library reading the result.
            Assert.Equal(theirs, Theirs(record, type));
            Assert.Equal(theirs, Theirs(JsonSerializer.Deserialize(VLJson.ToJson(record), type, peer), type));
        }
    });

    // Servers of other versions may omit, add or reorder keys, also in nested records.
    [Fact]
    public void Every_reply_is_read_by_its_keys()
    {
        // Pins the number of types found, since a filter that matched nothing would let the loops
        // pass without a check.
        Assert.Equal(338, Replies.Length);
        // Keeps all members, those at even places, those at odd places, and none. Each member is
        // thus both present and missing at least once.
        foreach (var reply in Replies)
            foreach (var keeps in new Func<int, bool>[]
            {
                _ => true, place => place % 2 == 0, place => place % 2 == 1, _ => false
            })
            {
                var type = typeof(Session.APIReturn<>).MakeGenericType(reply);
                var value = Disturbed(JsonNode.Parse(Theirs(Sample(reply, 0), reply)), reply, keeps);
                var text = new JsonObject { ["Value"] = value, ["NEW"] = 1, ["Err"] = null }.ToJsonString();
                var read = type.GetField("Value")!.GetValue(Read(text, type));
                Assert.Equal(Theirs(value.Deserialize(reply, peer), reply), Theirs(read, reply));
            }
    }

    // Simulates JSON from another version: removes members, adds unknown ones, and reverses their order.
    static JsonNode? Disturbed(JsonNode? node, Type type, Func<int, bool> keeps)
    {
        if (node is JsonArray elements)
            return new JsonArray([.. elements.Select(element => Disturbed(element, type.GetElementType()!, keeps))]);
        // Plain values are copied, because a `JsonNode` can have only one parent.
        if (node is not JsonObject members)
            return node?.DeepClone();
        // The keys of a dictionary are data rather than field names, so all entries stay and only
        // their values are disturbed.
        if (type.IsGenericType)
            return new JsonObject(members.Select(
                entry => KeyValuePair.Create(entry.Key, Disturbed(entry.Value, type.GenericTypeArguments[1], keeps))));
        var disturbed = new JsonObject();
        foreach (var (key, value) in members.Where((_, place) => keeps(place)).Reverse())
        {
            // Puts an unknown member before each known one. For LEVEL it is
            // "NEWLEVEL":{"LEVEL":[1,"}"]}, which would mislead a reader that searches for the key
            // or counts braces inside strings.
            disturbed["NEW" + key] = new JsonObject { [key] = new JsonArray(1, "}") };
            disturbed[key] = Disturbed(value, type.GetField(key)!.FieldType, keeps);
        }
        return disturbed;
    }

    static object? Sample(Type type, int depth)
    {
        if (type.IsEnum)
            return Enum.GetValues(type).Cast<object>().Last();
        if (type.IsArray)
        {
            var array = Array.CreateInstance(type.GetElementType()!, 2);
            array.SetValue(Sample(type.GetElementType()!, depth + 1), 0);
            array.SetValue(Sample(type.GetElementType()!, depth + 1), 1);
            return array;
        }
        // Comes before the generic case, so that the two ready-made dictionaries are used as they
        // are.
        if (samples.TryGetValue(type, out var sample))
            return sample;
        if (type.IsGenericType)
        {
            var map = (IDictionary)Activator.CreateInstance(type)!;
            map[samples[type.GenericTypeArguments[0]]] = Sample(type.GenericTypeArguments[1], depth + 1);
            return map;
        }
        // Ends the recursion for records that contain themselves. Plain values are handled above,
        // so they are filled in at any depth.
        if (depth > 3)
            return null;
        var record = Activator.CreateInstance(type)!;
        foreach (var field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
            field.SetValue(record, Sample(field.FieldType, depth + 1));
        return record;
    }

    /// <summary>
    /// Values that are easily damaged: limits of their types, a double that needs 17 digits (0.1 +
    /// 0.2), characters with and without escapes, and a leap day with milliseconds. They are looked
    /// up by type, so a second value of the same type would make `ToDictionary` throw.
    /// </summary>
    static readonly Dictionary<Type, object> samples = new object[]
    {
        int.MinValue, long.MaxValue, (short)-5, (byte)200, 3_000_000_000u, true, 1.5e20f, 0.1 + 0.2,
        "한글 \"q\" \\ / \u001e\u007f\t🏮", new DateTime(2024, 2, 29, 23, 59, 58, 7),
        new Dictionary<int, string> { [7] = "a", [-2] = "b" }, new Dictionary<string, string> { ["k\"ey"] = "v" },
    }.ToDictionary(value => value.GetType());

    public class Reply
    {
        public int Level = 7;
        public string? Name;
        public rk.UnitSkill[]? Skills;
        public Session.PacketType Type;
    }

    [Fact]
    public void Missing_reordered_repeated_and_unknown_keys_are_fine()
    {
        // The "Name" inside "Unknown" must not reach the record, "name" is a different key, and
        // the last "Name" wins. Level is absent and keeps its 7. Text after the closing brace is
        // ignored.
        var reply = VLJson.ToObject<Reply>("""
            { "Skills": [ { "LEVEL": 3, "UNIT_SEQ": 9000000000, }, null, ],
              "Unknown": { "a": [ 1, { "b": "}" }, true, null, -1.5E+3 ], "Name": "inner" },
              "Type": 2, "Name": "first", "name": "other", "Name": "second" } and more
            """);
        Assert.Equal((7, "second", Session.PacketType.COMPRESS), (reply.Level, reply.Name, reply.Type));
        Assert.Equal((9000000000, 0, 3), (reply.Skills![0].UNIT_SEQ, reply.Skills[0].SKILL_GROUP, reply.Skills[0].LEVEL));
        Assert.Null(reply.Skills[1]);
    }
}
