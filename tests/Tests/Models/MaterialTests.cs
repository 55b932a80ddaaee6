using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

public class MaterialTests : EngineTest, ILayoutSource
{
    static readonly int color = ShaderProperty.Id("_Color"), rim = ShaderProperty.Id("_RimPower");

    [Fact]
    public void Shaders_are_found_by_name_and_have_see_through_twins()
    {
        Assert.Null(Shader.Find("Nonsense"));
        var (solid, clear) = (Shader.Find("Unit")!, Shader.Find("Unit_Alpha")!);
        Assert.Equal((BlendMode.Solid, BlendMode.Alpha), (solid.Blend, clear.Blend));
        Assert.True(clear.Has(ShaderProperty.Id("_Alpha")) && !clear.Has(ShaderProperty.Id("_Nonsense")));
        Assert.Equal("_Alpha", ShaderProperty.Name(ShaderProperty.Id("_Alpha")));
    }

    [Theory]
    [InlineData("void main() { }")]
    [InlineData("//! shader A blend=Sideways")]
    [InlineData("//! shader A queue")]
    [InlineData("//! shader A\n//! colour _X")]
    public void A_shader_file_with_a_wrong_head_is_refused(string source)
        => Assert.Throws<InvalidDataException>(() => Shader.Read("a.glsl", source));

    [Fact]
    public void A_material_has_its_own_values_then_those_for_all_then_the_shaders()
    {
        var material = new Material(Shader.Find("Unit")!);
        Assert.Equal((Vector4.One, 3f), (material.GetColor(color), material.GetFloat(rim)));
        Shader.Globals.SetFloat(rim, 5);
        Assert.Equal(5, material.GetFloat(rim));
        material.SetFloat(rim, 7);
        var copy = new Material(material) { Shader = Shader.Find("Unit_Alpha")! };
        material.SetFloat(rim, 8);
        Assert.Equal((7f, 8f, 3150), (copy.GetFloat(rim), material.GetFloat(rim), copy.Queue));
        Shader.Globals.Clear();
    }

    SceneObject? ILayoutSource.FindTemplate(string name) => null;
    object? ILayoutSource.FindAsset(Type type, string name)
        => type == typeof(Shader) ? Shader.Find(name) : new Texture(name, 1, 1, TextureFormat.Color);

    [Fact]
    public void A_file_describes_a_material()
    {
        var material = (Material)LayoutBuilder.BuildData(new("Sparks.xml", """
            <Data name="Sparks">
              <Material Shader="Particle" Texture="Spark" Queue="3150">
                <Values><MaterialValue name="_TintColor" color="#FF0000" /><MaterialValue name="_Alpha" number="0.5" /></Values>
              </Material>
            </Data>
            """), this);
        Assert.Equal(("Sparks", "Particle", "Spark", 3150),
            (material.Name, material.Shader.Name, material.Texture!.Name, material.Queue));
        Assert.Equal((new Vector4(1, 0, 0, 1), 0.5f), (material.GetColor("_TintColor"), material.GetFloat("_Alpha")));
        Assert.NotEqual(0, material.KeywordMask);   // A material with a texture uses another variant of the shader.
        material.Texture = null;
        Assert.Equal(0, material.KeywordMask);
    }

    [Fact]
    public void Renderers_share_a_material_until_one_asks_for_its_own()
    {
        var shared = new Material(Shader.Find("Unit")!);
        var (a, b) = (new SceneObject("a").AddComponent<MeshRenderer>(), new SceneObject("b").AddComponent<MeshRenderer>());
        a.Material = b.Material = shared;
        var own = a.OwnMaterial()!;
        own.SetFloat(rim, 9);
        Assert.Equal((own, shared, 3f), (a.Material, b.Material, b.Material!.GetFloat(rim)));
        Assert.Same(own, a.OwnMaterial());
        var copy = a.Object.Instantiate().GetComponent<MeshRenderer>()!;
        Assert.NotSame(own, copy.OwnMaterial());
        Assert.Equal(9, copy.Material!.GetFloat(rim));
    }

    [Fact]
    public void A_renderers_block_is_copied_whole_and_taken_off_with_none()
    {
        var renderer = new SceneObject("a").AddComponent<MeshRenderer>();
        var block = new PropertyBlock();
        block.SetFloat(rim, 1);
        renderer.SetProperties(block);
        block.Clear();
        block.SetColor(color, Vector4.Zero);
        Assert.True(renderer.Properties!.TryGet(rim, out var value) && value.X == 1);
        renderer.SetProperties(block);
        Assert.False(renderer.Properties!.TryGet(rim, out _));
        renderer.SetProperties(null);
        Assert.Null(renderer.Properties);
    }

    [Fact]
    public void Levels_of_detail_follow_the_size_in_the_picture()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.FieldOfView = 90;
        var model = new SceneObject("Model");
        var renderers = Enumerable.Range(0, 3)
            .Select(i => Shapes.Create(Shapes.Cube, model).GetComponent<MeshRenderer>()!).ToArray();
        var group = model.AddComponent<LODGroup>();
        group.Levels = [.. renderers.Zip([0.5f, 0.23f, 0.07f], (r, h) => new LODLevel { height = h, renderers = [r] })];
        group.RecalculateBounds();
        // With this camera, an object of 1 m fills half the height of the image at a distance of 1 m.
        foreach (var (distance, level) in new[] { (0.9f, 0), (1.5f, 1), (5f, 2), (10f, 3) })
        {
            model.Transform.LocalPosition = new(0, 0, distance);
            Step();
            Assert.Equal(level, group.LevelFor(camera));
        }
        Assert.Equal(2, renderers[1].levels);
        group.Enabled = false;
        // Disabling the group must remove its renderers from it.
        Assert.All(renderers, r => Assert.False(r.group.Alive()));
    }

    // `Materials` must contain the default material if none was assigned, because effects change the materials there.
    [Fact]
    public void A_renderer_that_was_given_no_material_tells_its_usual_one()
    {
        var (skin, other) = (new SceneObject("a").AddComponent<SkinnedMeshRenderer>(), new SceneObject("b")
            .AddComponent<SkinnedMeshRenderer>());
        Assert.True(Assert.Single(skin.Materials)!.Has(rim));
        skin.OwnMaterial()!.SetFloat(rim, 9);
        Assert.Equal((9f, 3f), (skin.Material!.GetFloat(rim), other.Material!.GetFloat(rim)));
    }
}
