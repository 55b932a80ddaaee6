/*
 * Fixes the exact text that `VLJson.ToJson` produces for each kind of value, and checks that the
 * string, byte and `TextWriter` variants agree. The nested classes show which members are written
 * and how a type can take over its own output. The last test works on a `VLToJson` of its own,
 * because it registers writers there and needs them to affect that one instance.
 */
using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Larkfield.Tests.Serialization;

public class JsonWriterTests
{
    public class Base { public int A = 1; }
    /// <summary>
    /// Its own field comes before the inherited one. The static field, the private field and the
    /// property are left out.
    /// </summary>
    public class Derived : Base
    {
        public string B = "x\"y";
        public static int S = 5;
        int hidden = 3;
        public int Property => hidden;
    }
    /// <summary>
    /// A field is written by its declared type, so `Declared` loses B. Only `object` makes the
    /// writer look at the actual type.
    /// </summary>
    public class Holder { public Base Declared = new Derived(); public object Any = new Derived(); }

    /// <summary>
    /// `PreProcess` runs before `Marshal`, which is why "a" is written as "A".
    /// </summary>
    public class Preset(string text) : IVLToJsonMarshaler, IVLToJsonPreProcess
    {
        string text = text;
        public void PreProcess() => text = text.ToUpperInvariant();

        public void Marshal(VLToJson toJson, TextWriter w)
        {
            w.Write("{\"Name\":");
            VLToJson.EscapeString(w, text);
            w.Write(",\"Rate\":");
            w.Write(1.5f);
            w.Write(",\"Parts\":");
            // The inner `ToJson` returns a string, so the 2 ends up in quotes.
            toJson.ToJsonAny(w, new object[] { 1, VLJson.ToJson(2) });
            w.Write('}');
        }
    }

    public static TheoryData<object?, string> Values => new()
    {
        { new object[] { new() }, "[{}]" },
        { null, "null" }, { new Derived(), """{"B":"x\"y","A":1}""" },
        {
            new Holder(), """{"Declared":{"A":1},"Any":{"B":"x\"y","A":1}}"""
        },
        { new Preset("a"), """{"Name":"A","Rate":1.5,"Parts":[1,"2"]}""" },
        {
            new object?[] { 1, "a", null, true, new byte[] { 1, 2, 3 } }, """[1,"a",null,true,"AQID"]"""
        },
        { "\b\t\n\f\r\"\\\u0001\u001f/한\u007f", "\"\\b\\t\\n\\f\\r\\\"\\\\\\u0001\\u001f/한\u007f\"" }, { '"', "\"\\\"\"" },
        { new Dictionary<int, string> { [1] = "a", [2] = "[" }, """{"1":"a","2":"["}""" },
        {
            new Dictionary<string, int[]> { ["{"] = [] }, """{"{":[]}"""
        },
        { new Dictionary<UUID, int> { [new()] = 1 },
            """{"00000000-0000-0000-0000-000000000000":1}""" }, { new Dictionary<char, int> { ['"'] = 1 }, """{"\"":1}""" },
            {
                new HashSet<long> { 5 }, "[5]"
            },
        { 1e20f, "1E+20" }, { -0.5, "-0.5" }, { Session.PacketType.COMPRESS, "2" },
        {
            new JsonRawMessage { rawMessage = "[ 1]" }, "[ 1]"
        },
        { new DateTime(2020, 1, 2, 0, 0, 3, 7, DateTimeKind.Utc), "\"2020-01-02T00:00:03.007Z\"" },
    };

    [Theory, MemberData(nameof(Values))]
    public void Values_become_compact_json(object? value, string json)
    {
        var before = CultureInfo.CurrentCulture;
        // German writes 1.5 with a comma, so a number formatted by the current culture would break
        // the JSON.
        CultureInfo.CurrentCulture = new CultureInfo("de-DE");
        try
        {
            Assert.Equal(json, VLJson.ToJson(value));
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
        Assert.Equal(json, Encoding.UTF8.GetString(VLJson.ToJsonBytes(value)));
        var writer = new StringWriter();
        VLJson.ToJson(writer, value);
        Assert.Equal(json, writer.ToString());
        // Throws if the expected text itself isn't valid JSON.
        JsonDocument.Parse(json);
    }

    [Fact]
    public void What_json_cannot_hold_is_refused()
        => Assert.Throws<ArgumentException>(() => VLJson.ToJson(new[] { double.NaN }));

    [Fact]
    public void Registered_writers_replace_those_in_use()
    {
        var toJson = new VLToJson();
        string Write(object o)
        {
            var raw = new JsonRawMessage();
            toJson.ToJsonAny(raw, o);
            return raw.rawMessage!;
        }
        var owner = new Dictionary<string, Dictionary<int, Base>> { ["k"] = new() { [1] = new(), [2] = new() } };
        // This first call matters: it makes `toJson` use its default writers for these types,
        // nested ones included, before others are registered.
        Assert.Equal("""{"k":{"1":{"A":1},"2":{"A":1}}}""", Write(owner));
        toJson.RegisterPrettyDic(typeof(Dictionary<int, Base>));
        toJson.RegisterType(typeof(Base), (w, o) => w.Write(((Base)o!).A + 0.5));
        // The inner dictionary now has a line break after its comma, and each `Base` is written as
        // 1 + 0.5.
        Assert.Equal("{\"k\":{\"1\":1.5,\n\"2\":1.5}}", Write(owner));
    }
}
