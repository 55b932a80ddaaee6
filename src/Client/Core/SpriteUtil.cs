using System.Globalization;

namespace Larkfield;

/// <summary>Sets sprites from a text such as "icon,Atlas": the sprite's name and, after a comma, the atlas to load when
/// the current one lacks it.</summary>
public static class SpriteUtil
{
    const double KeptSeconds = 10;

    // A cached atlas. `lastHit` is the game time in seconds at which it expires. Each use postpones it.
    record struct C(string name, Atlas atlas, double lastHit);

    static readonly List<C> s_atlasCache = [];

    public static void SetSprite(Sprite sprite, string spriteName, string format)
    {
        if (format.Length == 0 && ReferenceEquals(spriteName, sprite.spriteName) && sprite.atlas.Alive())
            return;   // The sprite is already shown. Lists often set the same one again.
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

    /// <summary>Inserts a sprite's name into a format such as "{0}_On". If the name is followed by a comma and an
    /// atlas, the atlas isn't changed.</summary>
    internal static string Format(string spriteName, string format)
    {
        var comma = spriteName.IndexOf(',');
        return comma < 0 ? string.Format(CultureInfo.InvariantCulture, format, spriteName)
            : string.Format(CultureInfo.InvariantCulture, format, spriteName[..comma]) + spriteName[comma..];
    }

    // Finds an atlas and caches it for some seconds after its last use. Atlases named "AL_Guardmap…" are large, so the
    // next search for another atlas removes them from the cache.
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
