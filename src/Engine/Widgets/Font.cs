namespace Larkfield.Engine;

/// A font that labels name.
public sealed class Font(string name, IDynamicFont face) : EngineObject
{
    public override string Name { get; set; } = name;
    public IDynamicFont Face { get; } = face;

    /// For labels that have none of their own. Without it texts have neither size nor picture.
    public static Font? Default { get; set; }

    /// Where the glyphs are now: another one after the font has grown.
    internal Texture? Texture => Face is DynamicFont font ? font.Texture : null;
}
