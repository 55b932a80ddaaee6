using System.Numerics;

namespace Larkfield.Tests.Binding;

/// <summary>Tests components that use a bound value to hide, colour or otherwise change a widget, not as its
/// text.</summary>
public sealed class WidgetTargetTests : BindingTest
{
    sealed class Record(string value)
    {
        public string VALUE = value;
    }

    void Bind(string value) => Get<DataMapper>().setData(new Record(value));

    SceneObject ShowTarget(string target)
        => Show(
            $"<Layout name='L'><DataMapper /><Object name='T'><Widget width='10' height='10' />{target}<PropertyMapper property_name='VALUE' /></Object></Layout>").Find("T")!;

    [Theory]
    [InlineData("HideConditions=' A ,B'", "A", false)]
    [InlineData("HideConditions=' A ,B'", " B ", false)]
    [InlineData("HideConditions='A' DisplayConditions='A'", "C", true)]
    [InlineData("DisplayConditions='A,B'", "B", true)]
    [InlineData("DisplayConditions='A,B'", "B ", false)]
    [InlineData("", "A", true)]
    public void A_displayer_shows_for_some_values(string conditions, string value, bool expected)
    {
        var o = ShowTarget($"<UIDisplayer {conditions} />");
        Bind(value);
        Assert.Equal(expected, o.ActiveSelf);
    }

    [Fact]
    public void There_are_other_ways_to_hide()
    {
        var o = ShowTarget("<UIDisplayer HideConditions='off' ScaleZeroWhenOff='true' />");
        Bind("off");
        Assert.Equal((new Vector3(0, 1, 1), true), (o.Transform.LocalScale, o.ActiveSelf));
        var displayer = o.GetComponent<UIDisplayer>()!;
        (displayer.ScaleZeroWhenOff, displayer.UseAlpha) = (false, true);
        Bind("off");
        Assert.Equal((0.5f, true), (o.GetComponent<Widget>()!.alpha, o.ActiveSelf));
        displayer.uiOnOff = o.AddComponent<UIOnOff>();
        displayer.uiOnOff.actionType = UIOnOff.ActionType.Position;
        Bind("off");
        Assert.Equal(-10000, o.Transform.LocalPosition.X);
        Bind("on");
        Assert.Equal(0, o.Transform.LocalPosition.X);
    }

    [Fact]
    public void A_value_moves_its_object_and_lets_it_be_touched()
    {
        var o = ShowTarget("""
            <UIPositioner DefaultPos="1 1"><Cond><CondPosition Conditionds=" a,b" Pos="2 2" /><CondPosition Conditionds="a" Pos="3 3" /></Cond></UIPositioner>
            """);
        var places = new List<float>();
        foreach (var value in new[] { "b", "a", " a", "" })
        {
            Bind(value);
            places.Add(o.Transform.LocalPosition.X);
        }
        Assert.Equal([2, 2, 1, 1], places);

        var box = ShowTarget("<BoxCollider /><UIBoxColliderChecker DisplayConditions='1' HideConditions='1' />")
            .GetComponent<BoxCollider>()!;
        Bind("1");
        Assert.False(box.Enabled);
        Bind("2");
        Assert.True(box.Enabled);
    }

    [Fact]
    public void Textures_are_shown_by_their_names()
    {
        var o = ShowTarget("<TextureLinker /><TextureWidget />");
        var mapper = Get<PropertyMapper>("T");
        mapper.option = "snap";
        Texture Picture(string name, int width) => new(name, width, 8, TextureFormat.Color);
        o.GetComponent<TextureLinker>()!.textureList = [Picture("hill", 16), Picture("hill", 32)];
        Bind("sea");
        Assert.False(o.ActiveSelf);
        Bind("hill");
        Assert.Equal((true, 32, 32),
            (o.ActiveSelf, o.GetComponent<TextureWidget>()!.mainTexture!.Width, o.GetComponent<TextureWidget>()!.width));

        var model = new SceneObject("Model");
        model.AddComponent<MeshRenderer>().Material = new(Shader.Find("Scenery")!);
        var linker = model.AddComponent<TextureLinker>();
        linker.textureList = [Picture("hill", 16)];
        Assert.True(linker.setTexture("hill"));
        linker.resize("hill");
        Assert.Equal(("hill", new Vector3(16, 8, 1)),
            (model.GetComponent<MeshRenderer>()!.Material!.GetTexture("_MainTex")!.Name, model.Transform.LocalScale));
    }

    [Fact]
    public void A_number_counts_to_its_new_value()
    {
        Show("<Layout name='L'><Label text='-' /><LabelAnimation format='#,0' /></Layout>");
        var animation = Get<LabelAnimation>();
        Step();
        Assert.Equal("-", Read());
        animation.Set("1,000", "2,500");
        Assert.Equal("1,000", Read());
        Step(30);
        Assert.InRange(int.Parse(Read().Replace(",", "")), 1500, 2000);
        Step(40);
        Assert.Equal(("2,500", false), (Read(), animation.Enabled));
        animation.Set("0", "many");
        Step();
        Assert.Equal(("0", "System.Convert Exception [oldValue : 0, changeValue : many] L"), (Read(), Errors.Single()));
    }

    public sealed class Guild : Component, IToggleChecker
    {
        public bool IsMaster;
        public event EventManager.VoidDelegate? onToggleValueChanged;
        public bool getToggleValue(string type) => type == "MASTER" && IsMaster;
        public void checkToggleValue() => onToggleValueChanged.Raise();
    }

    [Fact]
    public void Looks_follow_the_flags_of_a_screen()
    {
        Show("""
            <Layout name="L"><Guild />
              <Object name="A"><CheckToggleController checkObj="L" type="MASTER" OnStatus="On" OffStatus="Off" /></Object>
              <Object name="B"><CheckToggleAlphaController checkObj="L" type="MASTER" OnStatus="Dim" /></Object>
              <Object name="C"><VLCheckBox OnStatus="Ticked" OffStatus="Empty" /></Object>
              <Object name="D"><ProgressBar value="1" /><ToggleBySliderValue Target="Low" Value="0.5" /></Object>
              <Object name="On" /><Object name="Off" /><Object name="Dim"><Widget /></Object><Object name="Ticked" /><Object name="Empty" /><Object name="Low" active="false" />
            </Layout>
            """);
        Assert.Equal((false, true, 0.6f), (Find("On").ActiveSelf, Find("Off").ActiveSelf, Get<Widget>("Dim").alpha));
        Assert.Equal((false, true), (Find("Ticked").ActiveSelf, Find("Empty").ActiveSelf));
        Get<Guild>().IsMaster = true;
        Get<Guild>().checkToggleValue();
        Assert.Equal((true, false, 1f), (Find("On").ActiveSelf, Find("Off").ActiveSelf, Get<Widget>("Dim").alpha));
        Get<ProgressBar>("D").value = 0.5f;
        Assert.True(Find("Low").ActiveSelf);
        Get<ProgressBar>("D").value = 0.51f;
        Assert.False(Find("Low").ActiveSelf);
    }
}
