/*
 * Pins down how `VLJson` and `JsonStreamReader` turn text into values, including which irregular
 * input they accept and which they refuse. The small classes at the top are targets for records,
 * arrays read by position, and fields chosen by attributes. Most tests go through
 * `VLJson.ToObject`, which picks the conversion from the requested type. The last test calls the
 * reader's own methods instead, where each call consumes the next value and the order of calls
 * must therefore follow the text. The two ways differ in places, such as in how fractions become
 * integers.
 */
namespace Larkfield.Tests.Serialization;

public class JsonReaderTests
{
    public class Node
    {
        public int Id;
        public Node? Next;
        public List<Node>? Children;
    }

    /// <summary>
    /// Read from an array, whose elements go to the fields in order of declaration. Fields beyond
    /// the array's end keep their initial value: [4,"n"] leaves Z at 9.
    /// </summary>
    public class Positional : IDecodeJsonAsList
    {
        public int X;
        public string? Name;
        public int Z = 9;
    }

    /// <summary>
    /// Each field differs in the directions it takes part in. `ToObject` and `ToJson` follow the
    /// attributes, but `FromJsonOverwrite` sets `Own` all the same and doesn't take "id" for
    /// `Number`.
    /// </summary>
    public class Attributed
    {
        [VLJsonName("id")] public int Number;
        [VLJsonToObject(false)] public int WriteOnly = 1;
        [VLJsonToJson(false)] public int ReadOnly = 1;
        [VLJsonConvert(false)] public int Own = 1;
    }

    /// <summary>
    /// Fields of this class are written only if an attribute asks for it, so `A` is missing from
    /// the output.
    /// </summary>
    [VLJsonNoDefaultToJson]
    public class OptIn
    {
        public int A = 1;
        [VLJsonToJson(true)] public int B = 2;
        [VLJsonConvert(true)] public int C = 3;
    }

    static readonly DateTime noon = new(2024, 5, 6, 12, 30, 15);

    public static TheoryData<string, object?> Values => new()
    {
        { " 12345678901 ", 12345678901 }, { "-7", -7 }, { "+7", 7 }, { "-", 0 }, { "2.5", 2 }, { "3.5", 4 }, { "-2.5e0", -2 },
        { "18446744073709551615", ulong.MaxValue }, { "-9223372036854775808", long.MinValue },
        { "1e-3", 0.001 }, { "1E+20", 1e20 }, { "0.1", 0.1 }, { "0.1", 0.1f }, { "16777217", 16777217.0 }, { "3", 3f },
        { "true", true }, { "false", false }, { "1", true }, { "0", false }, { "\"x\"", 'x' }, { "120", 'x' },
        { "\"\\u0041\\q\\/\\n\\uD83C\\uDFEE\"", "Aq/\n🏮" }, { "null", null }, { "", "" },
        { "\"AQID\"", new byte[] { 1, 2, 3 } },
        { "\"2024-05-06T12:30:15\"", noon }, { "\"2024-05-06 12:30:15\"", noon },
        { "[1,2,]", new[] { 1, 2 } }, { "[]", new List<string>() },
        {
            "{\"7\":\"a\",\"-2\":\"b\",}", new Dictionary<int, string> { [7] = "a", [-2] = "b" }
        },
        { "{\"1\":2}", new Dictionary<Session.PacketType, long> { [Session.PacketType.CIPHER] = 2 } },
    };

    /// <summary>
    /// The expected value's own type is the one requested, so "0.1" is read both as a double and as
    /// a float. Null has no type, so those cases are read as a string.
    /// </summary>
    [Theory, MemberData(nameof(Values))]
    public void Values_are_read_as_their_type(string json, object? expected)
        => Assert.Equal(expected, VLJson.ToObject(expected?.GetType() ?? typeof(string), new StringReader(json)));

    [Fact]
    public void Any_value_is_read_by_its_own_kind()
    {
        // With `object` as the type, the text decides: whole numbers become long, while fractions
        // and whole numbers too large for a long become double. Arrays become object[], and
        // objects become dictionaries with string keys.
        var any = (object?[])VLJson.ToObject<object>("""[1, 1.5, 99999999999999999999, "s", null, true, [], {"a":{"b":[2]}}]""");
        Assert.Equal([1L, 1.5, 1e20, "s", null, true], any[..6]);
        Assert.Empty((object[])any[6]!);
        Assert.Equal([2L], (object[])((Dictionary<string, object>)((Dictionary<string, object>)any[7]!)["a"])["b"]);
    }

    /// <summary>
    /// The whole message is compared, so a changed wording fails here. The "Other" case shows that
    /// the value of an unknown key is still checked while it is skipped.
    /// </summary>
    [Theory]
    [InlineData("", typeof(Node), "End of stream")]
    [InlineData("{\"Id\":1", typeof(Node), "End of stream")]
    [InlineData("\"open", typeof(string), "End of stream")]
    [InlineData("[1]", typeof(Node), "Exceptected '{': [")]
    [InlineData("{\"Id\" 1}", typeof(Node), "Expected :")]
    [InlineData("{\"Id\":1 \"Next\":null}", typeof(Node), "Unexpected \"")]
    [InlineData("{\"Id\":null}", typeof(Node), "Unexpected number char: n")]
    [InlineData("{\"Other\":nil}", typeof(Node), "nil")]
    [InlineData("word", typeof(string), "Unexpected : word")]
    [InlineData("1.2.3", typeof(double), "Duplicated dot in number")]
    [InlineData("1-2", typeof(int), "1-2")]
    [InlineData("null", typeof(bool), "Illegal bool type: null")]
    [InlineData("\"\\u00g1\"", typeof(string), "Illegal char in hex: -1")]
    public void Malformed_text_is_refused(string json, Type type, string message)
        => Assert.Equal(message, Assert.ThrowsAny<JsonParseError>(() => VLJson.ToObject(type, new StringReader(json))).Message);

    [Fact]
    public void What_does_not_fit_its_type_is_refused()
    {
        // The largest int is 2147483647, and the value must not wrap around.
        Assert.Throws<OverflowException>(() => VLJson.ToObject<int>("12345678901"));
        Assert.Throws<OverflowException>(() => VLJson.ToObject<ulong>("-1"));
        Assert.Throws<OverflowException>(() => VLJson.ToObject<long>("99999999999999999999"));
        Assert.Throws<ArgumentException>(() => VLJson.ToObject<Dictionary<int, int>>("{\"x\":1}"));
        // This type refuses null, whereas a field such as `Node.Next` accepts it.
        Assert.Throws<JsonParseError>(() => VLJson.ToObject<RC.match.get_match_info_res>("null"));
    }

    // The reader's buffer holds 1,024 characters. Values must be read correctly even if they cross its end.
    [Fact]
    public void Values_across_the_window_are_whole()
    {
        for (var pad = 980; pad < 1030; pad++)
        {
            // In this raw string, the first of the three braces is literal and the other two open
            // the interpolation. The number starts at index pad + 8, so with a pad of 1010 it
            // takes up indexes 1018 to 1027 and crosses the buffer's end.
            var json =
                $$"""{{{new string(' ', pad)}}"Id" : -123456789 , "Next":{"Id":1.5e1}, "Unknown":["a\u0041\"b", true ], "Children":[{"Id":4}]}""";
            var node = VLJson.ToObject<Node>(json);
            Assert.Equal((-123456789, 15 + 1, 4), (node.Id, node.Next!.Id + 1, node.Children![0].Id));

            // Once written, the line break is the escape \n at indexes pad + 1 and pad + 2. A pad
            // of 1022 puts its two characters on either side of the buffer's end. The 2,000
            // characters at the end are longer than a whole buffer.
            var text = new string('가', pad) + "\n\"끝\"" + new string('x', 2000);
            Assert.Equal(text, VLJson.ToObject<string>(VLJson.ToJson(text)));
            Assert.Equal([text[..pad], "b"], VLJson.ToObject<string[]>($"[\"{text[..pad]}\",\"b\"]"));
        }
    }

    [Fact]
    public void Depth_is_limited_but_not_by_the_types()
    {
        string Nested(int depth) => string.Concat(Enumerable.Repeat("{\"Next\":", depth)) + "null" + new string('}', depth);

        var node = VLJson.ToObject<Node>(Nested(200));
        // The writer also puts out the unset fields, which are cut away here to get back to the
        // nested text.
        Assert.Equal(Nested(200), VLJson.ToJson(node).Replace("\"Id\":0,", "").Replace(",\"Children\":null", ""));
        // The limit must hold for typed values and for skipped ones. Without it, such depth could
        // overflow the stack, which can't be caught and would end the process.
        foreach (var text in new[] { Nested(100_000), "{\"Unknown\":" + new string('[', 100_000) })
            Assert.Equal("Nested too deeply", Assert.Throws<JsonParseError>(() => VLJson.ToObject<Node>(text)).Message);

        // A cycle has no end to reach, so the writer has to give up by itself.
        var endless = new Node();
        endless.Next = endless;
        Assert.Throws<InvalidOperationException>(() => VLJson.ToJson(endless));
    }

    [Fact]
    public void Attributes_choose_fields_and_keys()
    {
        var read = VLJson.ToObject<Attributed>("""{"id":5,"Number":6,"WriteOnly":5,"ReadOnly":5,"Own":5}""");
        Assert.Equal((5, 1, 5, 1), (read.Number, read.WriteOnly, read.ReadOnly, read.Own));
        Assert.Equal("""{"id":5,"WriteOnly":1}""", VLJson.ToJson(read));
        Assert.Equal("""{"B":2,"C":3}""", VLJson.ToJson(VLJson.ToObject<OptIn>("""{"A":9}""")));

        var positional = VLJson.ToObject<Positional>("""[4,"n"]""");
        Assert.Equal((4, "n", 9), (positional.X, positional.Name, positional.Z));
    }

    [Fact]
    public void Dates_with_a_zone_are_local_and_null_is_now()
    {
        var utc = new DateTime(2024, 5, 6, 3, 4, 5, 678, DateTimeKind.Utc);
        Assert.Equal(utc.ToLocalTime(), VLJson.ToObject<DateTime>(VLJson.ToJson(utc)));
        // 12:04:05 at +09:00 is 03:04:05 in UTC, the same moment as `utc`.
        Assert.Equal(utc.ToLocalTime(), VLJson.ToObject<DateTime>("\"2024-05-06T12:04:05.678+09:00\""));
        Assert.InRange(VLJson.ToObject<DateTime>("null"), DateTime.Now.AddMinutes(-1), DateTime.Now);
    }

    [Fact]
    public void Overwriting_changes_only_the_fields_that_are_named()
    {
        var community = new rk.Community { NPC_IDX = 5 };
        // Empty text changes nothing, so NPC_IDX must still be 5 below.
        VLJson.FromJsonOverwrite("", community);
        VLJson.FromJsonOverwrite("""{"Unknown":[{}],"FAVOR_ITEM_LIST":[{"IDX":7}]}""", community);
        Assert.Equal((5, 7), (community.NPC_IDX, community.FAVOR_ITEM_LIST![0].IDX));

        var attributed = new Attributed { Number = 3 };
        VLJson.FromJsonOverwrite("""{"id":1,"Own":8}""", attributed);
        Assert.Equal((3, 8), (attributed.Number, attributed.Own));
        Assert.Equal([1, 2], VLJson.ToJsonList<int>("[1,2]")!);
        Assert.Null(VLJson.ToJsonList<int>(""));
    }

    public class Pair : IFJsonObject
    {
        public int Max;
        public string? Seen;

        /// <summary>
        /// Called for each key, with the reader standing at its value. Every branch must consume
        /// that value, or the reader would take it for what follows the member.
        /// </summary>
        public void __FastSet(JsonStreamReader r, int hash, JsonKeyString key)
        {
            // Different keys can share a hash, so a match is confirmed by comparing the key
            // itself.
            if (hash == VLFromJson.QHash("maxvalue") && key.CheckEqual("maxvalue"))
                Max = r.ParseNumber<int>();
            else
            {
                Seen += key.CheckEqual("abc") ? "abc" : "?";
                r.ParseAny();
            }
        }
    }

    static JsonStreamReader Over(string json) => new(new StringReader(json));

    [Fact]
    public void Code_that_knows_what_comes_reads_it_directly()
    {
        Assert.Equal(205042048, VLFromJson.QHash("abc"));
        // `ParseInt` cuts off the fraction, so 2.9 gives 2 and -2.9 gives -2. `ToObject` rounds
        // instead.
        foreach (var (text, number) in new[] { (" -42", -42), ("+5", 5), ("2.9", 2), ("-2.9", -2), ("1e3", 1000) })
            Assert.Equal(number, Over(text).ParseInt());
        // One reader takes the three values in turn. A missing comma between elements is accepted,
        // and null gives no list rather than an empty one.
        var list = Over("[1 2, 3,] [] null");
        Assert.Equal([1, 2, 3], list.ParseList(list.ParseInt)!);
        Assert.Equal([], list.ParseArray(list.ParseInt)!);
        Assert.Null(list.ParseList(list.ParseInt));
        // The key "1" occurs twice, and the later value wins.
        var members = Over("""{"1":2,"1":3}{"a":"b"}{"x":1}""");
        Assert.Equal(new() { [1] = 3 }, members.ParseDictLong(members.ParseInt));
        Assert.Equal(new() { ["a"] = "b" }, members.ParseDict(members.ParseString));
        Assert.Equal("Exceped Number: x", Assert.Throws<JsonParseError>(() => members.ParseDictInt(members.ParseInt)).Message);
        var pair = Over("""[{"abc":[1,{}],"maxvalue":7,"ab":1}]""").ParseListObjectWithType<Pair>()![0]!;
        // The "?" stands for "ab", which proves that `CheckEqual` doesn't accept a mere beginning
        // of "abc".
        Assert.Equal((7, "abc?"), (pair.Max, pair.Seen));
        Assert.Equal("Exceped: { found:[", Assert.Throws<JsonParseError>(() => Over("[").ParseObject<Pair>()).Message);
        Assert.Equal("Exceped null?? k", Assert.Throws<JsonParseError>(() => Over("nulk").IsBeginWith('{')).Message);
    }
}
