namespace Larkfield;

/// <summary>Blurs the picture from its centre outward, to suggest speed.</summary>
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

            // The shader's parameter names are swapped: `_iHeight` takes the width and `_iWidth` the height.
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
