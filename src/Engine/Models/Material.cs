using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The value of a shader property in a layout file: a number or a colour.</summary>
[LayoutData]
public sealed class MaterialValue
{
    public string name = "";
    public float number;
    public Vector4 color;
}

/// <summary>
/// A shader with values for its properties. Renderers share materials, so a change shows on all of them.
/// <code><![CDATA[
///     <Data name="Sparks">
///       <Material Shader="Particle" Texture="Spark">
///         <Values><MaterialValue name="_TintColor" color="#FFB05A" /></Values>
/// ]]></code>
/// </summary>
[LayoutData]
public sealed class Material : EngineObject
{
    static readonly int mainTexture = ShaderProperty.Id("_MainTex");

    readonly PropertyBlock values = new();
    HashSet<string>? keywords;
    int? ownQueue;
    Shader shader;
    int mask, maskVersion = -1;

    public Material() : this(Shader.Find("Scenery")!) { }

    public Material(Shader shader, string? name = null)
    {
        this.shader = shader;
        Name = name ?? shader.Name;
    }

    /// <summary>Copies a material.</summary>
    public Material(Material other) : this(other.shader, other.Name)
    {
        values.CopyFrom(other.values);
        keywords = other.keywords is { Count: > 0 } k ? new(k, StringComparer.Ordinal) : null;
        ownQueue = other.ownQueue;
    }

    /// <summary>The material's shader. When it changes, the material keeps its values, and the new shader uses those
    /// that it knows.</summary>
    public Shader Shader
    {
        get => shader;
        set => (shader, maskVersion) = (value, -1);
    }

    /// <summary>The material's position in the drawing order. By default, that of its shader.</summary>
    public int Queue
    {
        get => ownQueue ?? shader.Queue;
        set => ownQueue = value;
    }

    internal PropertyBlock Block => values;

    public MaterialValue[] Values
    {
        get => [.. values.Entries.ToArray().Where(e => ReferenceEquals(e.Texture, null))
            .Select(e => new MaterialValue { name = ShaderProperty.Name(e.Id), color = e.Value })];
        set
        {
            foreach (var v in value)
                SetVector(v.name, v.color == Vector4.Zero ? new(v.number) : v.color);
        }
    }

    /// <summary>The main texture of the surface.</summary>
    public Texture? Texture
    {
        get => GetTexture(mainTexture);
        set => SetTexture(mainTexture, value);
    }

    public string[] Keywords
    {
        get => [.. keywords ?? []];
        set => (keywords, maskVersion) = (new(value, StringComparer.Ordinal), -1);
    }

    /// <summary>The renderer for which this material was copied; null for a shared material.</summary>
    internal ModelRenderer? Owner;

    public bool Has(int property) => shader.Has(property);
    public bool Has(string property) => Has(ShaderProperty.Id(property));

    public void SetFloat(int id, float value) => values.SetFloat(id, value);
    public void SetColor(int id, Vector4 color) => values.SetColor(id, color);
    public void SetVector(int id, Vector4 value) => values.SetVector(id, value);
    public void SetTexture(int id, Texture? texture)
    {
        values.SetTexture(id, texture);
        if (id == mainTexture)
            SetKeyword("TEXTURED", texture.Alive());
    }

    public void SetFloat(string name, float value) => SetFloat(ShaderProperty.Id(name), value);
    public void SetColor(string name, Vector4 color) => SetColor(ShaderProperty.Id(name), color);
    public void SetVector(string name, Vector4 value) => SetVector(ShaderProperty.Id(name), value);
    public void SetTexture(string name, Texture? texture) => SetTexture(ShaderProperty.Id(name), texture);

    /// <summary>Returns the material's own value, or else the global one, or else the shader's default.</summary>
    public Vector4 GetColor(int id)
        => values.TryGet(id, out var value) || Shader.Globals.TryGet(id, out value) ? value : shader.DefaultOf(id);
    public Vector4 GetColor(string name) => GetColor(ShaderProperty.Id(name));
    public float GetFloat(int id) => GetColor(id).X;
    public float GetFloat(string name) => GetFloat(ShaderProperty.Id(name));
    public Texture? GetTexture(int id) => values.GetTexture(id).OrNull() ?? Shader.Globals.GetTexture(id);
    public Texture? GetTexture(string name) => GetTexture(ShaderProperty.Id(name));

    public void SetKeyword(string keyword, bool on)
    {
        if (on ? (keywords ??= new(StringComparer.Ordinal)).Add(keyword) : keywords?.Remove(keyword) == true)
            maskVersion = -1;
    }

    internal int KeywordMask
    {
        get
        {
            if (maskVersion != Shader.GlobalVersion)
                (mask, maskVersion) = (shader.MaskOf(keywords), Shader.GlobalVersion);
            return mask;
        }
    }
}
