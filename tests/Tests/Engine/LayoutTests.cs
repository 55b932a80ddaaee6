using System.Numerics;

namespace Larkfield.Tests.Engine;

public class LayoutTests : EngineTest, ILayoutSource
{
    readonly Dictionary<string, SceneObject> templates = [];

    public enum Mood { Calm, Merry }

    [LayoutData]
    public class Entry
    {
        public string tag = "none";
        public SceneObject[]? objects;
    }

    public class Holder : Component, ILayoutSize
    {
        public int count = 7;
        public string? text;
        public Mood mood;
        public float[]? weights;
        public Vector3 place;
        public SceneObject? target;
        public Holder? friend;
        public Holder[]? friends;
        public Entry[]? entries;
        public EventList onClick = new();
        public readonly List<object?> heard = [];
        public Vector2 size;
        public ILayoutSize? sized;
        public int Rank { get; set; }

        public void Hear(string what) => heard.Add(what);
        public void Hear(int what) => heard.Add(what);
        public void Both(SceneObject o, string? what) => heard.Add((o.Name, what));
        public void Numbers(int id, long seq, float share, bool flag) => heard.Add((id, seq, share, flag));
        public void SetSize(float width, float height) => size = new(width, height);
    }

    public LayoutTests() => TypeTable.Add(typeof(LayoutTests).Assembly);

    public SceneObject? FindTemplate(string name) => templates.GetValueOrDefault(name);
    public object? FindAsset(Type type, string name) => null;

    SceneObject Build(string xml) => LayoutBuilder.Build(new("test.xml", xml), this);

    [Fact]
    public void A_copy_of_a_layout_has_its_values_and_references_to_itself()
    {
        var template = Build("""
            <Layout name="Popup">
              <Holder text="알림\n둘째 줄" mood="Merry" weights="1 2.5" place="1 2" sized="Window" Rank="4" friend="Window/Ok" friends="Window/Ok, Window">
                <entries>
                  <Entry tag="A" objects="Window, Window/Ok" />
                  <Entry />
                </entries>
              </Holder>
              <Object name="Window" at="10 20" active="false">
                <Holder />
                <Object name="Ok"><Holder target=".." count="3" /></Object>
              </Object>
            </Layout>
            """);
        var copy = template.Instantiate();
        var holder = copy.GetComponent<Holder>()!;
        Assert.Equal(("알림\n둘째 줄", Mood.Merry, 7, 2.5f), (holder.text, holder.mood, holder.count, holder.weights![1]));
        Assert.Same(copy.Find("Window/Ok"), holder.friend!.Object);
        Assert.Same(copy.Find("Window"), holder.friends![1].Object);
        Assert.Same(copy.Find("Window"), holder.friend.target);
        Assert.Same(holder.friends[1], holder.sized);
        Assert.Equal(4, holder.Rank);
        Assert.Same(copy.Find("Window/Ok"), holder.entries![0].objects![1]);
        Assert.Equal("none", holder.entries[1].tag);
        Assert.Null(holder.entries[1].objects);
        Assert.False(copy.Find("Window")!.ActiveSelf);
        Assert.Equal(new Vector3(10, 20, 0), copy.Find("Window")!.Transform.LocalPosition);
    }

    [Fact]
    public void A_shared_piece_is_taken_over_and_changed_in_parts()
    {
        templates["Button"] = Build("""
            <Layout name="Button">
              <Holder text="확인" friend="Text" />
              <Object name="Text"><Holder text="label" /></Object>
              <Object name="Glow"><Holder /></Object>
            </Layout>
            """);
        var copy = Build("""
            <Layout name="Window">
              <Object name="Yes" use="Button" size="200 56">
                <Holder count="1" />
                <Object name="Text"><Holder text="예" /></Object>
                <Object name="Glow" remove="true" />
              </Object>
              <Object name="No" use="Button" />
              <Object name="No/Glow" active="false" />
            </Layout>
            """).Instantiate();
        var yes = copy.Find("Yes")!.GetComponent<Holder>()!;
        Assert.Equal(("확인", 1, "예", new Vector2(200, 56)), (yes.text, yes.count, yes.friend!.text, yes.size));
        Assert.Same(copy.Find("Yes/Text"), yes.friend.Object);
        Assert.Null(copy.Find("Yes/Glow"));
        Assert.False(copy.Find("No/Glow")!.ActiveSelf);
        Assert.Equal("label", copy.Find("No")!.GetComponent<Holder>()!.friend!.text);
    }

    [Fact]
    public void Events_call_methods_with_arguments_read_at_the_time()
    {
        var copy = Build("""
            <Layout name="Tabs">
              <Holder text="now" />
              <Object name="Ok">
                <Holder onClick="Holder.Hear('hi, (you)'); Tabs:Holder.Hear(3); Tabs:Holder.Both(#Ok, #Tabs:Holder.text); Tabs:Holder.Both(#Ok, ^Holder.text)" />
              </Object>
            </Layout>
            """).Instantiate();
        var ok = copy.Find("Ok")!.GetComponent<Holder>()!;
        var top = copy.GetComponent<Holder>()!;
        top.text = "later";
        ok.onClick.Run();
        Assert.Equal(["hi, (you)"], ok.heard);
        Assert.Equal<object?>([3, ("Ok", "later"), ("Ok", (string?)null)], top.heard);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Numbers_arrive_exactly_and_as_the_method_takes_them()
    {
        var holder = Build("""<Layout name="a"><Holder onClick="Holder.Numbers(100100001, 5, 2, true)" /></Layout>""")
            .Instantiate().GetComponent<Holder>()!;
        holder.onClick.Run();
        Assert.Equal((100100001, 5L, 2f, true), Assert.Single(holder.heard));
    }

    [Theory]
    [InlineData("<Layout name='a'><Object name='Glow'/>\n<Object name='Glov' remove='true'/></Layout>",
        "test.xml(2): a has no object Glov. Did you mean Glow?")]
    [InlineData("<Layout name='a'><Holder onClick='Holder.Hear(0.5)'/></Layout>",
        "test.xml(1): onClick: Holder.Hear takes other arguments: (String) or (Int32)")]
    [InlineData("<Layout name='a'><Holder onClick='Holder.Both(^Holder.text)'/></Layout>",
        "test.xml(1): onClick: Holder.Both takes other arguments")]
    [InlineData("<Layout name='a'><Holder><weights>\n<w>1</w>\n<w>heavy</w></weights></Holder></Layout>", "test.xml(3): ")]
    [InlineData("<Layout name='a'>\n<Holdr/></Layout>", "test.xml(2): There is no component Holdr. Did you mean Holder?")]
    [InlineData("<Layout name='a'>\n<Holder\n cuont='1'/></Layout>",
        "test.xml(3): Holder has no field cuont. Did you mean count?")]
    [InlineData("<Layout name='a'><Holder count='many'/></Layout>", "test.xml(1): count: ")]
    [InlineData("<Layout name='a'><Holder friend='Windo'/></Layout>",
        "test.xml(1): friend: There is no object Windo in this layout")]
    [InlineData("<Layout name='a'>\n\n<Object name='x' use='Lost'/></Layout>", "test.xml(3): There is no layout Lost to use.")]
    [InlineData("<Layout name='a'><Holder onClick='Holder.Shout()'/></Layout>",
        "test.xml(1): onClick: Holder has no method Shout")]
    [InlineData("<Layout name='a'><Holder></Layout>", "test.xml(1): This is not well-formed XML")]
    public void Mistakes_name_file_line_and_what_to_do(string xml, string message)
        => Assert.StartsWith(message, Assert.Throws<LayoutException>(() => Build(xml)).Message);
}
