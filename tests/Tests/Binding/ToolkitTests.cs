/*
 * Tests small, independent helpers of the toolkit: placing pieces in a row, drawing atlas pictures
 * on meshes, layers for empty lists, turning a model by swipe, centring a clicked row, shader
 * property numbers and named places in templates. Some tests build `SceneObject` instances
 * directly, others show a layout from text. Most act through a component's public methods or
 * simulated touches and then compare positions, active flags or angles. Apart from the helpers of
 * the base class, the tests share nothing within the class.
 */
using System.Numerics;

namespace Larkfield.Tests.Binding;

public sealed class ToolkitTests : BindingTest
{
    [Fact]
    public void Pieces_over_a_head_stay_in_the_middle()
    {
        var row = new SceneObject("Row").AddComponent<AlignPosition>();
        SceneObject Piece(float width)
        {
            var o = new SceneObject("Piece", row.Object);
            o.AddComponent<MeshRenderer>().Mesh = Shapes.Cube;
            o.Transform.LocalScale = new(width, 1, 1);
            // Turned by 90 degrees, a piece reaches along the row by its depth of 1. The row must
            // still count its own width and give the rotation back afterwards.
            o.Transform.LocalEuler = new(0, 90, 0);
            return o;
        }
        var (sign, hidden, name) = (Piece(2), Piece(5), Piece(1));
        hidden.SetActive(false);
        row.Reposition();
        // The visible widths are 2 and 1 with a gap of 0.1, so the row is 3.1 long and starts at
        // -1.55. The centres are then -1.55 + 1 = -0.55 and -1.55 + 2 + 0.1 + 0.5 = 1.05. The
        // hidden piece of width 5 takes no room.
        Assert.Equal(-0.55f, sign.Transform.LocalPosition.X, 1e-5);
        Assert.Equal(1.05f, name.Transform.LocalPosition.X, 1e-5);
        Assert.Equal(90, sign.Transform.LocalEuler.Y, 1e-3);
        sign.SetActive(false);
        row.Reposition();
        // A single piece stands exactly in the middle.
        Assert.Equal(0, name.Transform.LocalPosition.X, 1e-6);
    }

    [Fact]
    public void Pictures_of_an_atlas_stand_in_the_world()
    {
        AtlasRendererEx Sign()
        {
            var o = new SceneObject("Sign");
            o.AddComponent<MeshRenderer>();
            var sign = o.AddComponent<AtlasRendererEx>();
            (sign.atlas, sign.spriteName, sign.scale) = (Atlas.Default, "framed", new(0.01f, 0.02f));
            return sign;
        }
        var (one, other) = (Sign(), Sign());
        Step();
        var mesh = one.GetComponent<MeshRenderer>()!.Mesh!;
        // Signs with the same picture share one mesh, so changing it through one sign would change
        // the other as well.
        Assert.Same(mesh, other.GetComponent<MeshRenderer>()!.Mesh);
        // The size is the picture's size times `scale`: 32 * 0.01 = 0.32 and 32 * 0.02 = 0.64. The
        // texture coordinates cover just the picture's quarter of the atlas.
        Assert.Equal((new Vector2(0.5f, 0.5f), new Vector2(1, 1), new Vector3(0.32f, 0.64f, 1)),
            (mesh.Vertices[0].UV, mesh.Vertices[3].UV, one.Transform.LocalScale));
        one.spriteName = "unknown";
        one.ReDraw();
        // A name that the atlas doesn't know leaves the last picture in place.
        Assert.Same(mesh, one.GetComponent<MeshRenderer>()!.Mesh);
        (one.spriteName, one.test) = ("any", true);
        // With `test` on, the step draws the new picture without a call of `ReDraw`.
        Step();
        Assert.NotSame(mesh, one.GetComponent<MeshRenderer>()!.Mesh);
    }

    [Fact]
    public void An_empty_list_has_something_to_say()
    {
        Show("""
            <Layout name="L"><EmptyLayerController Container="Grid,Table" EmptyLayer="Empty" NeedDisplayLayer="Full" />
              <Object name="Grid"><UIGrid /><Object name="Hidden" active="false" /></Object><Object name="Table"><Table /></Object>
              <Object name="Empty" /><Object name="Full" /></Layout>
            """);
        (bool, bool) Layers() => (Find("Empty").ActiveSelf, Find("Full").ActiveSelf);
        // The inactive child of "Grid" doesn't count as a row, so both containers are empty.
        Assert.Equal((true, false), Layers());
        new SceneObject("Row", Find("Table"));
        Get<Table>("Table").Reposition();
        Assert.Equal((false, true), Layers());
        Find("Table/Row").Destroy();
        // The row was removed from "Table", but repositioning "Grid" is enough, because the
        // controller looks at its containers together.
        Get<UIGrid>("Grid").Reposition();
        Assert.Equal((true, false), Layers());

        Show("""
            <Layout name="L"><EmptyLayerDataController><ConditionLayer>
              <CONDITION condition="AVAIL" onLayer="A" offLayer="B" /><CONDITION condition="UNAVAIL" onLayer="B,C" /></ConditionLayer></EmptyLayerDataController>
              <Object name="A" active="false" /><Object name="B" active="false" /><Object name="C" active="false" /></Layout>
            """);
        string On() => string.Concat(Shown.Children.Where(c => c.ActiveSelf).Select(c => c.Name));
        var words = Get<EmptyLayerDataController>();
        var seen = new List<string>();
        foreach (var word in new[] { "UNAVAIL", "AVAIL", "avail" })
        {
            words.setConditon(word);
            seen.Add(On());
        }
        // AVAIL turns A on and B off but doesn't mention C, which therefore stays on from UNAVAIL.
        // The lower-case word leaves the same layers showing.
        Assert.Equal(["BC", "AC", "AC"], seen);
        words.Enabled = false;
        // Disabling the controller also turns off the layers it had switched on.
        Assert.Equal("", On());
    }

    [Fact]
    public void A_model_turns_with_a_swipe_that_begins_on_it()
    {
        Show("<Layout name='L'><Object name='Hero'><BoxCollider size='150 300 100' /><SwipeRotateController /></Object></Layout>");
        var hero = Find("Hero");
        var middle = Place("Hero");
        // The box is 150 wide, so a point 300 from the middle is outside it. Dragging from there
        // to the middle must not turn the model.
        Press(middle + new Vector2(300, 0));
        Move(middle + new Vector2(300, 0), middle, 3);
        Assert.Equal(0, hero.Transform.LocalEuler.Y);
        Move(middle, middle - new Vector2(40, 0), 2);
        Release(middle - new Vector2(40, 0));
        // From the middle on, a movement of 40 to the left turns the model by 40 degrees, one for
        // each pixel.
        Assert.Equal(40, hero.Transform.LocalEuler.Y, 1e-3);
        Get<SwipeRotateController>("Hero").DisableSwipe();
        Press(middle);
        Move(middle, middle - new Vector2(40, 0), 2);
        Release(middle);
        Assert.Equal(40, hero.Transform.LocalEuler.Y, 1e-3);
        Get<SwipeRotateController>("Hero").RecoverySwipe();
        // Recovery sets the angle back to 0; the collider is disabled afterwards.
        Assert.Equal((0, false), (hero.Transform.LocalEuler.Y, hero.GetComponent<BoxCollider>()!.Enabled));
    }

    [Fact]
    public void A_touched_row_comes_to_the_middle()
    {
        // The rows are 50 apart going down, so R4 lies at -200 in the view.
        var rows = string.Concat(Enumerable.Range(0, 20)
            .Select(
                i => $"<Object name='R{i}' at='0 {-50 * i}'><Widget width='100' height='50' /><BoxCollider /><UICenterOnClick /></Object>"));
        Show($"<Layout name='L'><Object name='View' at='0 30'><Panel clipping='Hard' baseClipRegion='0 -100 200 300' /><ScrollView />{rows}</Object></Layout>");
        Click("View/R4");
        var done = 0;
        // Registered after the click, while the view is still moving; it must be called once when
        // the movement ends.
        Get<UICenterOnClick>("View/R4").onSpringFinish(() => done++);
        Step(200);
        var view = Get<Panel>("View");
        // The row keeps its place in the view. It is the clip region, with its centre at -100 to
        // begin with, that has to arrive at the row.
        Assert.Equal(view.FinalClipRegion.Y, Find("View/R4").Transform.LocalPosition.Y, 1);
        Assert.Equal(1, done);
    }

    [Fact]
    public void Names_lead_to_the_engines_numbers()
    {
        Assert.Equal(ShaderProperty.Id("_LimiteTime"), MotiveConst._LimiteTime);
        // Counts the read-only fields whose number leads back to their own name, so a field with
        // the number of another property lowers the count. Constants are not `IsInitOnly` and drop
        // out before the cast.
        Assert.Equal(77, typeof(MotiveConst).GetFields()
            .Count(f => f.IsInitOnly && ShaderProperty.Name((int)f.GetValue(null)!) == f.Name));
        Assert.Equal((true, false),
            (MotiveConst.isUILayer(Layers.Find("HUD")), MotiveConst.isUILayer(MotiveConst.LAYER_UI_UNIT)));
        // A stored 0 is a choice of the player and must survive `Initialize`, which may fill in
        // only what is missing.
        KeyValueStore.Set("CameraOptionAuto", 0);
        // An earlier test may have called `Initialize`, of which only the first call has an effect.
        MotiveConst.initialized = false;
        MotiveConst.Initialize();
        Assert.Equal((0, 72f, 1),
            (KeyValueStore.GetInt("CameraOptionAuto"), KeyValueStore.GetFloat("CameraOptionDistance"), KeyValueStore.GetInt(
                "CameraOptionBattle")));
    }

    [Fact]
    public void Places_in_templates_have_names()
    {
        Show("""
            <Layout name="L"><ShortCutAtPreset atName="Pivot" tr="A" />
              <ShortCutListPreset TurnOffOnEnable="true"><items><ShortCutAtItem atName="Left" tr="A" /><ShortCutAtItem atName="Right" /></items></ShortCutListPreset>
              <Object name="A" /></Layout>
            """);
        // `GetItems` lets a preset with one place and a preset with a list be read in the same
        // way.
        Assert.Equal(["Pivot", "Left", "Right"],
            Shown.GetComponents<ShortCutAtBase>().SelectMany(s => s.GetItems()).Select(i => i.atName));
        // `TurnOffOnEnable` switches off the objects that the list refers to as soon as the layout
        // appears.
        Assert.False(Find("A").ActiveSelf);
        var rect = new VLRect(10, 20, -4, 6);
        // A negative width is reported as 4, but the edges are not swapped: `xMax` is 10 - 4 = 6
        // and lies left of `xMin`.
        Assert.Equal((4, 6, 10, 6), (rect.width, rect.height, rect.xMin, rect.xMax));
        Assert.Equal("""{"scene":""}""", VLJson.ToJson(new Level()));
    }

    /// <summary>
    /// Wraps a `SceneName` so that the JSON shows how it is written as a field: as a plain string,
    /// not as an object.
    /// </summary>
    sealed class Level
    {
        public SceneName scene = new();
    }
}
