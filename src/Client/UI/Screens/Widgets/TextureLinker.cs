namespace Larkfield;

/// <summary>Shows one of several textures by name, on a model or a texture widget.</summary>
public class TextureLinker : Component
{
    static readonly int MainTexture = ShaderProperty.Id("_MainTex");

    public Texture[]? textureList;
    public MeshRenderer? meshRenderer;
    Dictionary<string, Texture>? textureDic;

    /// <summary>Returns the texture with this name from `textureList`, or null.</summary>
    public Texture? getTexture(string textureName)
    {
        if (textureDic == null)
        {
            textureDic = new(StringComparer.Ordinal);
            foreach (var texture in textureList ?? [])
                textureDic[texture.Name] = texture;
        }
        return textureDic.GetValueOrDefault(textureName);
    }

    /// <summary>Shows a texture by name. Returns false when there is no such texture, or no widget for it.</summary>
    public bool setTexture(string textureName)
    {
        if (getTexture(textureName) is not { } texture)
            return false;
        if (!meshRenderer.Alive())
            meshRenderer = Object.GetComponent<MeshRenderer>();
        if (meshRenderer.Alive() && meshRenderer.OwnMaterial() is { } material)
            material.SetTexture(MainTexture, texture);
        else if (Object.GetComponent<TextureWidget>() is { } widget)
            widget.mainTexture = texture;
        else
            return false;
        return true;
    }

    /// <summary>Resizes the widget to the texture's size.</summary>
    public void resize(string textureName)
    {
        if (getTexture(textureName) is not { } texture)
            return;
        if (Object.GetComponent<TextureWidget>() is { } widget)
            widget.SetSize(texture.Width, texture.Height);
        else
            Transform.LocalScale = new(texture.Width, texture.Height, 1);
    }
}

/// <summary>Refers to an atlas. `SpriteUtil` finds an atlas by loading a template that contains only this
/// component.</summary>
public class AtlasLinker : Component
{
    public Atlas? atlas;
}
