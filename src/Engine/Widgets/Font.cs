namespace Larkfield.Engine;

/// <summary>A font that labels name.</summary>
public sealed class Font(string name, IDynamicFont face) : EngineObject
{
    public override string Name { get; set; } = name;
    public IDynamicFont Face { get; } = face;

    /// <summary>For labels that have none of their own. Without it texts have neither size nor picture.</summary>
    public static Font? Default { get; set; }

    /// <summary>Where the glyphs are now: another one after the font has grown.</summary>
    internal Texture? Texture => Face is DynamicFont font ? font.Texture : null;
}
