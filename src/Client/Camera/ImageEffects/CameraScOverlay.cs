using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Lays a colour over the picture's edges, and fades it in or out.</summary>
public class CameraScOverlay : ImageEffect
{
    public enum BlendOnOFF { OFF, ON }
    public enum OverlayBlendMode { Additive, ScreenBlend, Multiply, Overlay, AlphaBlend }

    public OverlayBlendMode blendMode = OverlayBlendMode.Overlay;
    public float intensity = 1;
    public Vector4 color = Vector4.One;

    /// <summary>Duration of a full fade in seconds.</summary>
    public float m_fSpeed = 3;

    readonly Material material = new(Shader.Find("Overlay")!);
    Routine? fade;

    public void BlendOnOff(BlendOnOFF state)
    {
        fade?.Stop();
        fade = StartRoutine(Fade(state == BlendOnOFF.ON ? 1 : 0));
    }

    public void SetInsensity(float value) => intensity = value;
    public void BlendType(int mode) => blendMode = (OverlayBlendMode)mode;

    /// <summary>Sets how long the overlay takes to fade in or out, in tenths of a second.</summary>
    public void BlendSpeed(float f) => m_fSpeed = f * 0.1f;

    public override void Render(RenderTexture source, RenderTexture target)
    {
        material.SetFloat(MotiveConst._Intensity, intensity);
        material.SetColor(MotiveConst._TintColor, color);
        ImagePass.Copy(source, target, material, (int)blendMode);
    }

    IEnumerator Fade(float to)
    {
        for (var share = Clock.GameDelta / m_fSpeed; share < 1; share += Clock.GameDelta / m_fSpeed)
        {
            intensity = float.Lerp(1 - to, to, share);
            yield return null;
        }
        intensity = to;
    }
}
