namespace Larkfield.Engine;

/// <summary>A font that labels name.</summary>
public sealed class Font(string name, IDynamicFont face) : EngineObject
{
    public override string Name { get; set; } = name;
    public IDynamicFont Face { get; } = face;

    /// <summary>The font of labels that have none of their own. Without it their texts have no size and aren't
    /// drawn.</summary>
    public static Font? Default { get; set; }

    /// <summary>The texture that holds the glyphs now. It changes when the font needs a larger one.</summary>
    internal Texture? Texture => Face is DynamicFont font ? font.Texture : null;
}
