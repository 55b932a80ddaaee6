using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The settings for `PostProcessing` in a level: bloom and colour grading.</summary>
[LayoutData]
public sealed class PostProcessingProfile : EngineObject
{
    /// <summary>Bloom makes areas glow that are brighter than `bloomFrom`, from 0 to 1.</summary>
    public bool bloom;
    public float bloomFrom = 0.85f, bloomStrength = 0.6f;

    /// <summary>Whether to adjust the colours of the image by `saturation`, `contrast` and `tint`. The default values
    /// change nothing.</summary>
    public bool colorGrading;
    public float saturation = 1, contrast = 1;
    public Vector4 tint = Vector4.One;
}

/// <summary>Applies the bloom and colour grading of a profile to its camera's image. With a graphics card, it also smooths the
/// edges.</summary>
public sealed class PostProcessing : ImageEffect
{
    static readonly int parameter = ShaderProperty.Id("_Parameter"), offsetsA = ShaderProperty.Id("_OffsetsA"),
        offsetsB = ShaderProperty.Id("_OffsetsB"),
        bloomId = ShaderProperty.Id("_Bloom"), saturation = ShaderProperty.Id("_Saturation"),
        contrast = ShaderProperty.Id("_Contrast"), tint = ShaderProperty.Id("_TintColor");

    // The passes of the Bloom shader.
    const int LayOver = 0, KeepBright = 1, Spread = 2;

    readonly Material bloom = new(Shader.Find("Bloom")!), finish = new(Shader.Find("Finish")!);

    public PostProcessingProfile? profile;

    internal override bool HasWork => profile.Alive();

    public override void Render(RenderTexture source, RenderTexture target)
    {
        var grades = profile!.colorGrading;
        finish.SetFloat(saturation, grades ? profile.saturation : 1);
        finish.SetFloat(contrast, grades ? profile.contrast : 1);
        finish.SetColor(tint, grades ? profile.tint : Vector4.One);
        if (!profile.bloom)
        {
            ImagePass.Copy(source, target, finish);
            return;
        }
        var shining = RenderTexture.Temporary(source.Width, source.Height);
        ApplyBloom(source, shining);
        ImagePass.Copy(shining, target, finish);
        RenderTexture.GiveBack(shining);
    }

    void ApplyBloom(RenderTexture source, RenderTexture target)
    {
        var one = RenderTexture.Temporary(source.Width / 4, source.Height / 4);
        var other = RenderTexture.Temporary(source.Width / 4, source.Height / 4);
        bloom.SetVector(parameter, new(0, 0, profile!.bloomFrom, profile.bloomStrength / Math.Max(0.01f, 1 - profile.bloomFrom)));
        Copy(source, one, KeepBright, 1);
        for (var round = 0; round < 3; round++)
        {
            Copy(one, other, Spread, round + 0.5f);
            (one, other) = (other, one);
        }
        bloom.SetTexture(bloomId, one);
        ImagePass.Copy(source, target, bloom, LayOver);
        bloom.SetTexture(bloomId, null);
        RenderTexture.GiveBack(one);
        RenderTexture.GiveBack(other);
    }

    void Copy(RenderTexture source, RenderTexture target, int pass, float pixels)
    {
        var (x, y) = (pixels / source.Width, pixels / source.Height);
        bloom.SetVector(offsetsA, new(x, y, -x, y));
        bloom.SetVector(offsetsB, new(-x, -y, x, -y));
        ImagePass.Copy(source, target, bloom, pass);
    }
}
