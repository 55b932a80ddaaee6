using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Larkfield.Tests.Serialization;

/// Our JSON against another library's, over every record of the game.
public class JsonRecordTests
{
    static readonly JsonSerializerOptions peer = new()
    {
        IncludeFields = true,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { FieldsOnly } },
    };

    static void FieldsOnly(JsonTypeInfo type)
    {
        if (type.Kind != JsonTypeInfoKind.Object)
            return;
        for (var i = type.Properties.Count - 1; i >= 0; i--)
            if (type.Properties[i].AttributeProvider is PropertyInfo)
                type.Properties.RemoveAt(i);
    }

    public static TheoryData<string> Cultures => ["", "de-DE", "ko-KR"];

    [Theory, MemberData(nameof(Cultures))]
    public void Records_pass_between_both_libraries(string culture)
    {
        var before = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new CultureInfo(culture);
        try
        {
            foreach (var type in RkTypes.maps.Values)
            {
                var theirs = JsonSerializer.Serialize(Sample(type, 0), type, peer);
                var record = VLJson.ToObject(type, new StringReader(theirs));
                Assert.Equal(theirs, JsonSerializer.Serialize(record, type, peer));

                var ours = VLJson.ToJson(record);
                Assert.Equal(theirs, JsonSerializer.Serialize(JsonSerializer.Deserialize(ours, type, peer), type, peer));
            }
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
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
        if (samples.TryGetValue(type, out var sample))
            return sample;
        if (depth > 3)
            return null;
        var record = Activator.CreateInstance(type)!;
        foreach (var field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
            field.SetValue(record, Sample(field.FieldType, depth + 1));
        return record;
    }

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
