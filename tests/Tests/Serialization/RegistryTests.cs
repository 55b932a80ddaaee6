using System.Text;

namespace Larkfield.Tests.Serialization;

public class RegistryTests
{
    // Returns one byte at a time, so that every token crosses the end of the reader's buffer.
    sealed class Trickle(string text) : MemoryStream(Encoding.UTF8.GetBytes(text))
    {
        public override int Read(byte[] buffer, int offset, int count) => base.Read(buffer, offset, 1);
    }

    static JsonToken Over(string json) => new(new Trickle(json));

    static object? Read(Type type, string json)
    {
        var value = Over(json).Parse(type);
        Assert.Equal(value, new JsonToken(new MemoryStream(Encoding.UTF8.GetBytes(json))).Parse(type));
        return value;
    }

    public static TheoryData<object, string> Values => new()
    {
        { true, "true" }, { (byte)44, "300" }, { uint.MaxValue, "-1" }, { 7, " 7 " }, { 0, "2.5" }, { 12345678901,
            "12345678901" },
        { 0.1, "0.1" }, { 1e20f, "1E+20" }, { Session.PacketType.CIPHER, "1" }, { new byte[] { 1, 2, 3 }, "\"AQID\"" },
        { "가\u007f\u0080\u07ff\u0800🏮�/\n\"", "\"\\uac00\\u007F\\u0080\\u07ff\\u0800\\uD83C\\uDFEE\\ud83c\\/\\n\\\"\"" },
        { new DateTime(2024, 5, 6, 7, 8, 9), "\"2024-05-06T07:08:09\"" },
        { new[] { 1, 2 }, "[1, 2]" }, { new List<string> { "a" }, "[\"a\"]" },
        {
            new Dictionary<int, string> { [7] = "a" }, "{\"7\":\"a\"}"
        },
    };

    [Theory, MemberData(nameof(Values))]
    public void Values_are_read_as_their_type(object expected, string json)
        => Assert.Equal(expected, Read(expected.GetType(), json));

    [Fact]
    public void Records_skip_what_they_lack_and_long_texts_come_whole()
    {
        var text = new string('긴', 3000);
        var record =
            Over($$"""{"Unknown":{"a":[1,"}",{}],"b":null},"ITEM_IDX":5,"ITEM_NAME":"{{text}}","ITEM_OPT_TYPE_LIST":[3,4],"ITEM_OPTION_LIST":[{"OPT_VALUE":6}]}""").ParseT<rk.Item>()!;
        Assert.Equal((5, text, 6), (record.ITEM_IDX, record.ITEM_NAME, record.ITEM_OPTION_LIST![0].OPT_VALUE));
        Assert.Equal([3, 4], record.ITEM_OPT_TYPE_LIST!);
        Assert.Null(Over("null").ParseT<rk.Item>());
    }

    [Fact]
    public void Any_value_and_raw_text_keep_what_they_are()
    {
        var any = (object?[])Over("""[1, 5000000000, 1.5, 1e5, "a", null, false, [], {"k":[2]}]""").ParseAny()!;
        Assert.Equal([1, 5000000000, 1.5, 1e5, "a", null, false], any[..7]);
        Assert.Equal([2], (object[])((Dictionary<string, object>)any[8]!)["k"]);
        Assert.Equal("!", Assert.Throws<JsonToken.JsonError>(() => Over("[1 2]").ParseAny()).Message);
        Assert.Equal("""{"a":{},"b":[]}""", VLJson.ToJson(Over("""{ "a": { }, "b": [ ] }""").ParseAny()));

        var raw = new MemoryStream();
        Over("""{ "a\"\u0041" : [ 1.50 , true , null , { } , "x\\\n" ] }""").ParseToRaw(raw);
        Assert.Equal("""{"a\"\u0041":[1.50,true,null,{},"x\\\n"]}""", Encoding.UTF8.GetString(raw.ToArray()));
    }

    [Theory]
    [InlineData(typeof(rk.Item), "{\"ITEM_IDX\":1 \"X\":2}", "Expected Close: \"")]
    [InlineData(typeof(rk.Item), "[1]", " [")]
    [InlineData(typeof(bool), "truth", "...")]
    [InlineData(typeof(string), "\"\\q\"", "...")]
    [InlineData(typeof(int), "null", "! n 0")]
    [InlineData(typeof(long), "null", "!")]
    [InlineData(typeof(rk.Item), "{\"Unknown\":{\"a\" 1}}", "!")]
    [InlineData(typeof(rk.Item), "{\"Unknown\":[1 2]}", "")]
    [InlineData(typeof(string), "\"open", "End of stream")]
    public void Malformed_text_is_refused(Type type, string json, string message)
        => Assert.Equal(message, Assert.ThrowsAny<JsonParseError>(() => Over(json).Parse(type)).Message);

    [Fact]
    public void Depth_is_limited()
        => Assert.Equal("Nested too deeply",
            Assert.ThrowsAny<JsonParseError>(() => Over(new string('[', 100_000)).SkipElement()).Message);

    [Fact]
    public void Every_record_type_has_its_fields()
    {
        RkTypes.InitTypes();
        // Ignore "ItemType", because it is registered only if another test has loaded the static data.
        Assert.Equal(176, RkTypes.maps.Keys.Count(name => name != "ItemType"));
        Assert.Equal(typeof(rk.Category), VLReflection.getTypeByCName("Category"));
        Assert.False(VLReflection.isVLDataStruct("category"));
        Assert.Equal(["UNIT_SEQ", "SKILL_GROUP", "LEVEL"], VLRG_C<rk.UnitSkill>.flds.Keys);
        Assert.Empty(VLRG_C<rk.DropRoute>.flds);
        Assert.Empty(VLRG_C<rk.LuaData>.flds);
        Assert.DoesNotContain("OPT_ORI_VALUE", VLRG_C<rk.ItemOption>.flds.Keys);

        var level = VLReflectMgr.Get(typeof(rk.UnitSkill)).GetFieldMeta("LEVEL")!;
        var skill = new rk.UnitSkill();
        level.SetAsObject(skill, 5);
        Assert.Equal(5, level.GetAsObject(skill));
        Assert.Throws<InvalidCastException>(() => level.SetAsObject(skill, 5L));
        Assert.Throws<InvalidCastException>(() => level.SetAsObject(new rk.Item(), 5));
        Assert.Null(VLReflectMgr.Get<rk.UnitSkill>().GetFieldMetaT("level"));
    }
}
