namespace Larkfield.Engine;

/// Shaders that will be needed, each with what it is needed for. Compiling them ahead spares the first frame that shows them.
[LayoutData]
public sealed class ShaderVariantCollection
{
    public ShaderVariant[] variants = [];

    /// Does nothing without a window.
    public void WarmUp()
    {
        if (Renderer.Current is not { } renderer)
            return;
        foreach (var variant in variants)
            if (variant.shader.Alive())
                Guard.Run(() => ModelShader.Find(renderer, variant.shader, new(Enum.Parse<ShaderNeeds>(variant.needs), 0)));
    }
}

[LayoutData]
public sealed class ShaderVariant
{
    public Shader? shader;

    /// Such as "Skinned, Shadows".
    public string needs = "None";
}
