using System.Numerics;

namespace Larkfield;

/// <summary>A subtle bloom effect: only nearly white pixels glow.</summary>
public class MobileBloomGlow : BlurMain
{
    const float Threshold = 0.99f, FixedIntensity = 1.5f;
    const int Rounds = 8;

    // Indices of the shader's passes.
    const int LayOver = 0, KeepBright = 1, Spread = 2;

    static readonly int parameterId = ShaderProperty.Id("_Parameter"), bloomId = ShaderProperty.Id("_Bloom"),
        offsetsAId = ShaderProperty.Id("_OffsetsA"), offsetsBId = ShaderProperty.Id("_OffsetsB");

    /// <summary>Whether the strength of the glow is always `FixedIntensity`. Otherwise it is `intensity`.</summary>
    public bool Fixed = true;
    public float intensity, blurSize = 4;
    public bool supported;

    public bool Supported() => supported = supported && m_Shader.Alive();

    public void BloomOnOff() { }

    public override void Render(RenderTexture source, RenderTexture target)
    {
        if (!Supported())
        {
            Enabled = false;
            ImagePass.Copy(source, target);
            return;
        }
        var strength = Fixed ? FixedIntensity : intensity;
        var texel = new Vector4(1f / source.Width, 1f / source.Height, 1f / source.Width, 1f / source.Height);
        Material.SetVector(parameterId, new(strength, blurSize, Threshold, strength / (1 - Threshold)));
        SetOffsets(1.5f * texel * new Vector4(1, 1, -1, 1), 1.5f * texel * new Vector4(-1, -1, 1, -1));
        CreateBuffers(source, out var glow);
        ImagePass.Copy(source, glow, Material, KeepBright);
        for (var i = 0; i < Rounds; i++)
        {
            var reach = 0.5f * i * blurSize * texel;
            SetOffsets(reach * new Vector4(1, 1, -1, -1), reach * new Vector4(-1, 1, 1, -1));
            CreateBuffers(source, out var next);
            ImagePass.Copy(glow, next, Material, Spread);
            RenderTexture.GiveBack(glow);
            glow = next;
        }
        Material.SetTexture(bloomId, glow);
        ImagePass.Copy(source, target, Material, LayOver);
        Material.SetTexture(bloomId, null);
        RenderTexture.GiveBack(glow);
    }

    protected override void OnDisabled() => Release();

    void SetOffsets(Vector4 a, Vector4 b)
    {
        Material.SetVector(offsetsAId, a);
        Material.SetVector(offsetsBId, b);
    }
}

/// <summary>A button that turns the bloom of `MainCamera`, or the whole `EffectCamera`, on and off.</summary>
public class OptionMenu : Component
{
    public enum OPTIONTYPE { HDR, SCREENBLEND }

    public Transform? MainCamera, EffectCamera;
    public bool isMoblieBloomOn = true;

    public void PressButtonSwitch(OPTIONTYPE eOption)
    {
        isMoblieBloomOn = !isMoblieBloomOn;
        if (eOption == OPTIONTYPE.HDR)
            MainCamera.OrNull()?.GetComponent<MobileBloomGlow>().OrNull()?.Enabled = isMoblieBloomOn;
        else
            EffectCamera.OrNull()?.Object.SetActive(isMoblieBloomOn);
        GetComponentBelow<Label>().OrNull()?.color = isMoblieBloomOn ? Vector4.One : new(0.3f, 0.3f, 0.3f, 1);
    }

    void OnPress(bool isPressed)
    {
        if (isPressed && (MainCamera.Alive() || EffectCamera.Alive()))
            PressButtonSwitch(MainCamera.Alive() ? OPTIONTYPE.HDR : OPTIONTYPE.SCREENBLEND);
    }
}
