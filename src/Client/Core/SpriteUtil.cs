using System.Globalization;

namespace Larkfield;

/// <summary>Sets sprites by a text: a picture's name and, after a comma, the atlas that is fetched when the sprite's
/// own lacks it.</summary>
public static class SpriteUtil
{
    const double KeptSeconds = 10;

    // A cached atlas. It may be dropped from the game time `lastHit` on, unless it is used before.
    record struct C(string name, Atlas atlas, double lastHit);

    static readonly List<C> s_atlasCache = [];

    public static void SetSprite(Sprite sprite, string spriteName, string format)
    {
        if (format.Length == 0 && ReferenceEquals(spriteName, sprite.spriteName) && sprite.atlas.Alive())
            return;   // lists set the same ones again and again
        if (format.Length > 0)
            spriteName = Format(spriteName, format);
        var comma = spriteName.IndexOf(',');
        var name = comma < 0 ? spriteName
            : spriteName.AsSpan(0, comma).SequenceEqual(sprite.spriteName) ? sprite.spriteName : spriteName[..comma];
        if (sprite.atlas is not { } atlas || comma >= 0 && atlas.Find(name) == null)
            if (GetAtlas(comma < 0 ? "" : spriteName[(comma + 1)..].Split(',')[0]) is { } found)
                sprite.atlas = found;
        if (sprite.atlas.Alive())
            sprite.spriteName = name;
    }

    /// <summary>Applies the format to the sprite's name only, not to what follows a comma.</summary>
    internal static string Format(string spriteName, string format)
    {
        var comma = spriteName.IndexOf(',');
        return comma < 0 ? string.Format(CultureInfo.InvariantCulture, format, spriteName)
            : string.Format(CultureInfo.InvariantCulture, format, spriteName[..comma]) + spriteName[comma..];
    }

    // Finds an atlas, and keeps it for some seconds after its last use. The maps of guards are large, so they are
    // dropped at the next search for another atlas.
    static Atlas? GetAtlas(string spriteAtlasName)
    {
        if (spriteAtlasName is "" or "None")
            return null;
        Atlas? hit = null;
        for (var i = s_atlasCache.Count - 1; i >= 0; i--)
        {
            var kept = s_atlasCache[i];
            if (kept.name == spriteAtlasName)
            {
                hit = kept.atlas;
                s_atlasCache[i] = kept with { lastHit = Clock.GameTime + KeptSeconds };
            }
            else if (Clock.GameTime >= kept.lastHit || kept.name.StartsWith("AL_Guardmap", StringComparison.Ordinal))
            {
                s_atlasCache.RemoveAt(i);
            }
        }
        if (hit.Alive())
            return hit;
        var atlas = VLAssetManager.Load<AtlasLinker>(VLAssetManager.PREFAB, spriteAtlasName) is { } linker ? linker.atlas : null;
        if (atlas.Alive())
            s_atlasCache.Add(new(spriteAtlasName, atlas, Clock.GameTime + KeptSeconds));
        return atlas.OrNull();
    }
}
