namespace Larkfield.Engine;

/// <summary>Shaders that will be needed, each with what it is needed for. Compiling them ahead spares the first frame
/// that shows them.</summary>
[LayoutData]
public sealed class ShaderVariantCollection
{
    public ShaderVariant[] variants = [];

    /// <summary>Does nothing without a window.</summary>
    public void WarmUp()
    {
        if (Renderer.Current is not { } renderer)
            return;
        foreach (var variant in variants)
            if (variant.shader.Alive())
                ModelShader.Find(renderer, variant.shader, new(Enum.Parse<ShaderNeeds>(variant.needs), 0));
    }
}

[LayoutData]
public sealed class ShaderVariant
{
    public Shader? shader;

    /// <summary>Such as "Skinned, Shadows".</summary>
    public string needs = "None";
}
