/*
 * Tests text helpers, counters, ID lookup over HTTP and the focusing of scene objects. LangTests
 * mostly compares results of static calls. Its counter and ID tests change static state and put
 * back the counter and the server address. FocusTests builds a small scene on top of EngineTest
 * and reads the errors that were logged.
 */
using System.Net;
using System.Text;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Core;

public class LangTests
{
    /// <summary>
    /// The particles stand in the order ro, ga, lul, eun. 서울 ends in ㄹ, so it takes 로 like a word
    /// ending in a vowel, but 이, 을 and 은 like 집. For an empty or null word only the three
    /// separating spaces remain.
    /// </summary>
    [Theory]
    [InlineData("서울", "로 이 을 은")]
    [InlineData("집", "으로 이 을 은")]
    [InlineData("바다", "로 가 를 는")]
    [InlineData("아이템3", "으로 이 을 은")]
    [InlineData("나무 (Lv.2)", "로 가 를 는")]
    [InlineData("ABC", "로 가 을 은")]
    [InlineData("", "   ")]
    [InlineData(null, "   ")]
    public void Particles(string? word, string particles)
        => Assert.Equal(particles,
            $"{LangUtil.Get_ro(word)} {LangUtil.Get_ga(word)} {LangUtil.Get_lul(word)} {LangUtil.Get_eun(word)}");

    /// <summary>
    /// Only the inside of a link is kept, and the text around it is dropped. The match runs from
    /// the first opening tag to the last closing tag, so two links leave the tags between them. It
    /// doesn't cross a line break.
    /// </summary>
    [Theory]
    [InlineData("[url=item/5]Notice[/url]", "Notice")]
    [InlineData("see [url=a]one[/url], [url=b]two[/url] now", "one[/url], [url=b]two")]
    [InlineData("plain [b]text[/b]", "plain [b]text[/b]")]
    [InlineData("[url=a]cut\n[/url]", "[url=a]cut\n[/url]")]
    [InlineData("first\n[url=a]second[/url]", "second")]
    [InlineData("[url=never closed[/url]", "[url=never closed[/url]")]
    public void Links_in_chat(string message, string shown) => Assert.Equal(shown, LangUtil.FilterUrlex(message));

    [Fact]
    public void A_placeholder_is_filled_only_where_it_stands()
    {
        Assert.Equal("hero_3_3", VLUtil.ConvertKR("hero_{i}_{i}", "{i}", () => "3"));
        // The callback throws, so this passes only if it isn't called when the placeholder is
        // absent.
        Assert.Equal("hero", VLUtil.ConvertKR("hero", "{i}", () => throw new InvalidOperationException()));
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 4)]
    [InlineData(3, -1)]
    public void The_nth_place(int n, int index) => Assert.Equal(index, SoftStringIntern.NthIndexOf("a.a\na.a", "a.a", n));

    /// <summary>
    /// Digits beyond the second are cut, not rounded: 0.99999 is 99.999 percent and shows as
    /// 99.99%. Otherwise an unfinished value would read as 100.00%.
    /// </summary>
    [Theory]
    [InlineData(0, "0.00%")]
    [InlineData(0.01f, "1.00%")]
    [InlineData(0.5f, "50.00%")]
    [InlineData(0.99999f, "99.99%")]
    [InlineData(0.9999999f, "99.99%")]
    [InlineData(1, "100.00%")]
    public void Percentages(float value, string text)
        => Cultures.Each(() => Assert.Equal(text, SoftStringIntern.PercentText(value)));

    /// <summary>
    /// 0.5 becomes 127.5 of 255 and is cut to 7F. The alpha of 0.3 doesn't appear in the result.
    /// </summary>
    [Fact]
    public void Colours_as_markup() => Assert.Equal("FF7F00", ColorUtil.GetHexaDecimal(new(1, 0.5f, 0, 0.3f)));

    [Fact]
    public void Counters_start_at_nothing()
    {
        Assert.Equal(0, CountChecker.getCount("TEST_CNT"));
        CountChecker.setCount("TEST_CNT", 3);
        Assert.Equal((3, 0), (CountChecker.getCount("TEST_CNT"), CountChecker.getCount("test_cnt")));
        // Counters are static, so the value would otherwise outlive this test.
        CountChecker.setCount("TEST_CNT", 0);
    }

    /// <summary>
    /// The name " hp " finds HP, so spaces and case don't matter. GetGUIDNonUpdate gives 0 for an
    /// unknown name without asking, while GetGUIDX asks the server and remembers 77. The list of
    /// requests proves this: the second lookup of the same name adds none. An answer that is no
    /// number gives -1.
    /// </summary>
    [Fact]
    public void Ids_come_from_the_table_and_then_from_the_server()
    {
        var asked = new List<string>();
        using var server = new HttpListener();
        var address = $"http://127.0.0.1:{TestPorts.Next()}";
        server.Prefixes.Add(address + "/");
        server.Start();
        server.BeginGetContext(Answer, null);
        GlobalUniqueID.ServerAddress = address;
        try
        {
            Assert.Equal(12, GlobalUniqueID.GetGUIDNonUpdate(" hp "));
            Assert.Equal(0, GlobalUniqueID.GetGUIDNonUpdate("새 것"));
            Assert.Equal(77, GlobalUniqueID.GetGUIDX("새 것"));
            Assert.Equal(77, GlobalUniqueID.GetGUIDX("새 것"));
            Assert.Equal(-1, GlobalUniqueID.GetGUIDX("a&b"));
            Assert.Equal(["/gu/getall", "/gu/query?type=ttoi&q=%EC%83%88%20%EA%B2%83", "/gu/query?type=ttoi&q=a%26b"], asked);
        }
        finally
        {
            GlobalUniqueID.ServerAddress = null;
        }

        void Answer(IAsyncResult result)
        {
            // Closing the listener also completes the pending call, and EndGetContext would then
            // throw.
            if (!server.IsListening) return;
            var context = server.EndGetContext(result);
            asked.Add(context.Request.RawUrl!);
            // The request has already been added to the list, so the first one is number 1.
            var body = asked.Count switch { 1 => """[{"GUKEY":"HP","GUIDX":"12"}]""", 2 => "77", _ => "unknown" };
            context.Response.Close(Encoding.UTF8.GetBytes(body), false);
            server.BeginGetContext(Answer, null);
        }
    }
}

public class FocusTests : EngineTest
{
    sealed class Slot : Component
    {
        public int Clicks;
        void OnClick() => Clicks++;
    }

    sealed class Row
    {
        public int IDX = 7;
        public string Name => "b";
    }

    [Theory]
    [InlineData("IDX", "", "slot_7")]
    [InlineData("", "Name", "slot_b")]
    public void A_record_focuses_its_slot(string field, string property, string slotName)
    {
        var grid = new SceneObject("grid").AddComponent<GridMapper>();
        grid.property_name = field;
        grid.property_name2 = property;
        grid.name_exp = "slot_{}";
        // The name must equal name_exp with {} replaced by the record's value, here the field's 7
        // or the property's "b". The slot starts inactive, so the test can see that focusing
        // switches it on before the click.
        var slot = new SceneObject(slotName, grid.Object, active: false).AddComponent<Slot>();
        SoftStringIntern.FocusOnObject(grid, new Row());
        Assert.True(slot.Object.ActiveSelf);
        Assert.Equal(1, slot.Clicks);

        // A record with neither member and a null target are passed over without an error.
        // Focusing the grid's own transform logs exactly one.
        SoftStringIntern.FocusOnObject(grid, "no such row");
        SoftStringIntern.Focus(null);
        Assert.Empty(Errors);
        SoftStringIntern.Focus(grid.Transform);
        Assert.Single(Errors);
    }
}
