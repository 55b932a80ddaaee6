namespace Larkfield.Engine;

/// <summary>Shader variants to compile in advance, so that the first frame that uses them isn't delayed.</summary>
[LayoutData]
public sealed class ShaderVariantCollection
{
    public ShaderVariant[] variants = [];

    /// <summary>Compiles the shader variants of this collection.</summary>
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

    /// <summary>The shader features to compile into this variant, such as "Skinned, Shadows".</summary>
    public string needs = "None";
}
