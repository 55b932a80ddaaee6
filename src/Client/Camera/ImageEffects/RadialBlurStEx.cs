namespace Larkfield;

/// <summary>Smears the picture from its middle outward, as a sign of speed.</summary>
public class RadialBlurStEx : ImageEffect
{
    public Shader? rbShader;
    public float blurStrength = 2.2f, blurWidth = 1, ImageWidth = 1, ImageHeight = 1;

    Material? rbMaterial;

    public override void Render(RenderTexture source, RenderTexture target)
    {
        if (rbShader.Alive())
        {
            rbMaterial = rbMaterial.OrNull() ?? new(rbShader);
            rbMaterial.SetFloat(MotiveConst._BlurStrength, blurStrength);
            rbMaterial.SetFloat(MotiveConst._BlurWidth, blurWidth);

            // The shader expects the width under the name of the height, and the other way round.
            rbMaterial.SetFloat(MotiveConst._iHeight, ImageWidth);
            rbMaterial.SetFloat(MotiveConst._iWidth, ImageHeight);
        }
        ImagePass.Copy(source, target, rbMaterial);
    }

    protected override void OnStarted()
    {
        if (!rbShader.Alive())
            Log.Error("shader missing!");
    }
}
