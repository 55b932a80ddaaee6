using System.Numerics;

namespace Larkfield;

/// <summary>Lets effects override shader properties of one renderer without changing its shared materials. An effect
/// locks the properties that it writes; when the last lock on a property is removed, the material's own value applies
/// again. No other code may write the renderer's property block. Main thread only.</summary>
public sealed class RendererCache : Component
{
    static readonly Stack<Dictionary<int, Vector4>> s_cachedColors = [];
    static readonly Stack<Dictionary<int, float>> s_cachedFloats = [];
    static readonly Stack<Dictionary<int, int>> s_cachedLocked = [];

    // One block is enough for all renderers, because each copies the values that it receives.
    static readonly PropertyBlock mpb = new();

    // The values that effects have set, and the material's own values, by the property's id.
    Dictionary<int, Vector4>? colors, defaultColors;
    Dictionary<int, float>? floats, defaultFloats;
    Dictionary<int, int>? locks;
    ModelRenderer? _cachedRenderer;
    bool _set;

    public ModelRenderer? cachedRenderer
    {
        get
        {
            if (!_set)
                Log.Info("Not Set");
            return _cachedRenderer;
        }
        set => (_cachedRenderer, _set) = (value, true);
    }

    public static RendererCache? Get(ModelRenderer? renderer)
    {
        if (!renderer.Alive())
            return null;
        var cache = renderer.Object.GetOrAddComponent<RendererCache>();
        if (!cache._set)
            cache.cachedRenderer = renderer;
        return cache;
    }

    public static RendererCache? GetAndClear(ModelRenderer? renderer)
    {
        var cache = Get(renderer);
        cache.OrNull()?.Clear();
        return cache;
    }

    public static void SetCachableDict<T>(Stack<Dictionary<int, T>> cache, ref Dictionary<int, T>? dic, int id, T value)
        => (dic ??= cache.TryPop(out var idle) ? idle : [])[id] = value;

    static void Remove<T>(Stack<Dictionary<int, T>> cache, ref Dictionary<int, T>? dic, int id)
    {
        if (dic != null && dic.Remove(id) && dic.Count == 0)
            Free(cache, ref dic);
    }

    static void Free<T>(Stack<Dictionary<int, T>> cache, ref Dictionary<int, T>? dic)
    {
        if (dic == null)
            return;
        dic.Clear();
        cache.Push(dic);
        dic = null;
    }

    public void SetColor(int id, Vector4 color)
    {
        SetCachableDict(s_cachedColors, ref colors, id, color);
        Apply();
    }

    public void SetFloat(int id, float value)
    {
        SetCachableDict(s_cachedFloats, ref floats, id, value);
        Apply();
    }

    /// <summary>Returns the property's colour: the override, or else the material's value, or else white.</summary>
    public Vector4 GetColor(int id)
    {
        if (colors?.TryGetValue(id, out var color) == true || defaultColors?.TryGetValue(id, out color) == true)
            return color;
        color = MaterialWith(id).OrNull()?.GetColor(id) ?? Vector4.One;
        SetCachableDict(s_cachedColors, ref defaultColors, id, color);
        return color;
    }

    /// <summary>Returns the current value of a shader property, or 0 if no material has it.</summary>
    public float GetFloat(int id)
    {
        if (floats?.TryGetValue(id, out var value) == true || defaultFloats?.TryGetValue(id, out value) == true)
            return value;
        value = MaterialWith(id).OrNull()?.GetFloat(id) ?? 0;
        SetCachableDict(s_cachedFloats, ref defaultFloats, id, value);
        return value;
    }

    Material? MaterialWith(int id)
    {
        foreach (var material in _cachedRenderer.OrNull()?.Materials ?? [])
            if (material.Alive() && material.Has(id))
                return material;
        return null;
    }

    public void AddLock(int id) => SetCachableDict(s_cachedLocked, ref locks, id, (locks?.GetValueOrDefault(id) ?? 0) + 1);

    public void RemoveLock(int id)
    {
        if (locks == null || !locks.TryGetValue(id, out var count))
            return;
        if (count > 1)
        {
            locks[id] = count - 1;
            return;
        }
        Remove(s_cachedLocked, ref locks, id);
        Remove(s_cachedColors, ref colors, id);
        Remove(s_cachedFloats, ref floats, id);
        Apply();
    }

    /// <summary>Removes all values and locks that effects have set on the renderer's shader properties.</summary>
    public void Clear()
    {
        Free(s_cachedLocked, ref locks);
        Free(s_cachedColors, ref colors);
        Free(s_cachedFloats, ref floats);
        Apply();
    }

    void Apply()
    {
        if (!_cachedRenderer.Alive())
            return;
        mpb.Clear();
        if (colors != null)
            foreach (var (id, color) in colors)
                mpb.SetColor(id, color);
        if (floats != null)
            foreach (var (id, value) in floats)
                mpb.SetFloat(id, value);
        _cachedRenderer.SetProperties(mpb);
    }

    protected override void OnDestroyed()
    {
        _cachedRenderer = null;
        Clear();
        Free(s_cachedColors, ref defaultColors);
        Free(s_cachedFloats, ref defaultFloats);
    }
}
