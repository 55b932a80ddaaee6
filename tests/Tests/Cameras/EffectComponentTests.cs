using System.Numerics;
using Larkfield.Tests.Rendering;

namespace Larkfield.Tests.Cameras;

public sealed class EffectComponentTests : RenderTest
{
    [Fact]
    public void A_scrolling_mask_fades_in_and_out_within_its_times()
    {
        var mask = Shapes.Create(Shapes.Square).AddComponent<UvMaskAni>();
        (mask.m_Material, mask.m_Color) = (new(Shader.Find("Flow")!), Vector4.One);
        (mask.m_fStartTime, mask.m_fEndTime, mask.m_fFadeOutTime) = (1, 5, 1);
        mask.Transform.Position = new(0, 0, 1);
        new SceneObject("Camera").AddComponent<Camera>();
        float AlphaAfter(int tenths)
        {
            Step(tenths, 0.1);
            return mask.GetComponent<MeshRenderer>()!.Material!.GetFloat(MotiveConst._Alpha);
        }
        Assert.Equal(0, AlphaAfter(9));
        mask.strength = 0.4f;
        Assert.Equal(0.4f, AlphaAfter(25));
        mask.strength = 1;
        Assert.Contains(Renderer.Read().Where((_, i) => i % 4 == 0), red => red > 100);
        Assert.Equal(0.5f, AlphaAfter(10), 0.11f);
        Assert.Equal(0, AlphaAfter(20), 0.11f);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Pages_that_share_a_camera_show_it_in_turns()
    {
        var eye = new SceneObject("Eye").AddComponent<Camera>();
        var pages = Array.ConvertAll(new[] { "Duel", "Field" }, name =>
        {
            var page = new SceneObject(name, active: false);
            var widget = page.AddComponent<TextureWidget>();
            (widget.width, widget.height) = (64, 32);
            page.AddComponent<CameraView>().eye = eye;
            return page;
        });
        foreach (var page in (SceneObject[])[pages[0], pages[1], pages[0]])
        {
            page.SetActive(true);
            Assert.Same(page.GetComponent<TextureWidget>()!.mainTexture, eye.Target);
            page.SetActive(false);
        }
    }

    [Fact]
    public void Particles_fade_in_anew_each_time_they_are_shown()
    {
        var particles = new SceneObject("Smoke").AddComponent<ParticleSystem>();
        var fade = particles.Object.AddComponent<FadeEffectSt>();
        (fade.m_EndTime, fade.m_bCutOff, fade.m_fCutOutStartTime, fade.m_fCutOutEndTime) = (1, true, 2, 1);
        Step(5, 0.5);
        Assert.Equal((1, 0.5f), Values());
        particles.Object.SetActive(false);
        particles.Object.SetActive(true);
        Step(2, 0.5);
        Assert.Equal((0.5f, 0), Values());

        (float, float) Values() => (particles.Material!.GetFloat("_FadeAlphaPow"), particles.Material.GetFloat("_Cutoff"));
    }

    [Fact]
    public void The_switcher_makes_an_effect_once_and_keeps_one_that_loops()
    {
        var switcher = new SceneObject("Switcher").AddComponent<UIEffectController>();
        var shelf = new SceneObject("Templates", active: false);
        switcher.m_Effect = [new("Glow", shelf), new("Burst", shelf), new("Smoke", shelf)];
        switcher.m_bLoop = [true, false, true];
        string After(params int[] requests)
        {
            Array.ForEach(requests, switcher.MakeEffect);
            return string.Join(' ', World.FindComponents<Transform>().Select(made => made.Name[..5].Trim('(')).Skip(1).Order());
        }
        switcher.m_Effect[0]!.Name = "Glows";
        Assert.Equal("Glows", After(0, 0));
        Assert.Equal("Burst Glows", After(1, 9));
        Assert.Equal("Burst Smoke", After(2));
    }

    [Fact]
    public void Bloom_spreads_white_and_a_frozen_blur_keeps_its_first_picture()
    {
        var camera = new SceneObject("Main Camera") { Tag = "MainCamera" }.AddComponent<Camera>();
        var lamp = Shapes.Create(Shapes.Square).GetComponent<MeshRenderer>()!;
        lamp.Material = new(Shader.Find("VertexColor")!);
        // Place the bright square so that the pixel (370, 180) lies just beside it. Without bloom, this pixel is black.
        lamp.Transform.Position = new(0, 0, 4);
        Step();
        Assert.Equal("000000FF", PixelAt(370, 180));
        var bloom = camera.Object.AddComponent<MobileBloomGlow>();
        (bloom.m_Shader, bloom.supported) = (Shader.Find("Bloom"), true);
        Step();
        Assert.NotEqual("000000FF", PixelAt(370, 180));

        var popup = new SceneObject("Popup").AddComponent<UiRenderingOp>();
        popup.m_Blur_Shader = Shader.Find("Blur");
        Step(2);
        var frozen = PixelAt(320, 180);
        Assert.NotEqual("000000FF", frozen);
        lamp.Object.Destroy();
        popup.Object.Destroy();
        Step(2);
        // The picture must stay frozen, because the main UI doesn't exist yet.
        Assert.Equal(frozen, PixelAt(320, 180));

        new SceneObject("UI Root (Town)").AddComponent<UIRoot>();
        Step(2);
        Assert.Equal(("000000FF", -1), (PixelAt(320, 180), camera.CullingMask));
    }
}
